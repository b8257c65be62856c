/*
 * Sends USDC on Solana, where two balances matter: the USDC that moves, and the SOL that pays the
 * fee and, if needed, the opening of the receiver's token account. `plan` reads both and refuses a
 * send that either cannot cover. `sign` then derives the token accounts from the wallets'
 * addresses and builds one message that opens and pays. In a plan, `amount` is in millionths of a
 * USDC, but `fee` is in lamports.
 */
import { joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { fromUnits } from '../amounts.ts'
import type { SolanaKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, type Sender } from '../send/sender.ts'
import { USDC_SOL } from '../usdc-addresses.ts'
import { addressBytes, onCurve } from './address.ts'
import { messageBytes, uint64 } from './message.ts'
import { heldByReceiver, isUnusedSolana, solanaReceiver } from './receiver.ts'
import { type DatedSolana, handingOver, signSolana, solBalance } from './rpc.ts'
import { RENT_EXEMPT_MIN, SOL_FEE, type SolanaTransfer, SYSTEM_PROGRAM, solText } from './sol.ts'
import { ATA_PROGRAM, associatedTokenAccount, TOKEN_PROGRAM, usdcOf } from './token-account.ts'

/**
 * This also goes into the signed message, so it does more than shape the text shown to the user.
 */
const DECIMALS = 6

/** What opening a token account costs, in lamports. */
const TOKEN_ACCOUNT_RENT = 2_039_280n

const usdcText = (units: bigint): string => `${fromUnits(units, DECIMALS)} USDC`

/**
 * The USDC of an owner. Asks only for the owner's USDC account, because public hosts refuse to list all accounts of an
 * owner.
 */
export const usdcSolBalance = async (owner: string): Promise<bigint> => (await usdcOf(owner)) ?? 0n

/** The message that moves USDC, and opens the receiver's token account if there is none. */
function usdcSolMessage({ from, to, amount, blockhash }: SolanaTransfer): Uint8Array {
  if (amount <= 0n || amount >= 2n ** 64n) throw new Failure('invalid', 'That is not an amount USDC can send.')
  // Instructions name accounts by position, so a new entry shifts the numbers after it. The first
  // three accounts change and the last five are only read, which `readOnly` must match. The
  // opening comes first, because the second instruction pays into the account at position 1.
  return messageBytes({
    accounts: [
      addressBytes(from, 'payer'),
      addressBytes(associatedTokenAccount(to), 'account'),
      addressBytes(associatedTokenAccount(from), 'account'),
      addressBytes(ATA_PROGRAM, 'program'),
      addressBytes(to, 'receiver'),
      addressBytes(USDC_SOL, 'mint'),
      SYSTEM_PROGRAM,
      addressBytes(TOKEN_PROGRAM, 'program'),
    ],
    readOnly: 5,
    blockhash: addressBytes(blockhash, 'blockhash'),
    instructions: [
      { program: 3, accounts: [0, 1, 4, 5, 6, 7], data: Uint8Array.of(1) },
      {
        program: 7,
        accounts: [2, 5, 1, 0],
        data: joinBytes(Uint8Array.of(12), uint64(amount), Uint8Array.of(DECIMALS)),
      },
    ],
  })
}

/** Tells the user why this wallet's SOL is not enough for the send; null if it is enough. */
function feeProblem(fee: bigint, balance: bigint, opens: boolean): string | null {
  const left = balance - fee
  if (left < 0n)
    return opens
      ? `They have no USDC account yet, so this send opens one: that costs ${solText(fee)} with the fee, and this wallet holds ${solText(balance)}. Add a little SOL first.`
      : `Sending USDC on Solana costs ${solText(fee)} for the fee, and this wallet holds ${solText(balance)}. Add a little SOL first.`
  // With 2_500_000 lamports, a send that opens an account costs 2_044_280 and would leave 455_720,
  // which is too little. A balance of exactly 2_044_280 passes, because nothing is left.
  if (left > 0n && left < RENT_EXEMPT_MIN)
    return `Solana makes an address keep a little SOL while it holds any: this send would leave ${solText(left)}, under ${solText(RENT_EXEMPT_MIN)}. Add a little SOL first.`
  return null
}

export const usdcSol: Sender<SolanaKey, Plan, DatedSolana> = {
  network: 'Solana',
  coin: 'USDC',

  async plan({ address }, request) {
    const { to } = request
    // The message pays into a token account derived from this address. If the address were itself
    // a token account, the coins would go to an account owned by that account.
    if (!onCurve(solanaReceiver(to, address)))
      throw new Failure(
        'invalid',
        'That address is a token account or a program, not a wallet. Ask for their Solana wallet address.',
      )
    // The fourth answer is dropped on purpose: `heldByReceiver` is asked only because it throws
    // for addresses of tokens, which may lie on the curve and so pass the check above.
    const [mine, theirs, balance] = await Promise.all([
      usdcOf(address),
      usdcOf(to),
      solBalance(address),
      heldByReceiver(to),
    ])
    const held = mine ?? 0n
    const amount = amountOf(request, held, 'This wallet holds no USDC on Solana to send.')
    if (amount > held)
      throw new Failure(
        'short-of-coins',
        `That is more USDC than this wallet holds on Solana (it holds ${usdcText(held)}).`,
      )
    // Null and 0n differ here: an account that exists but is empty needs no opening, so only the
    // plain fee is due.
    const opens = theirs === null
    const fee = opens ? SOL_FEE + TOKEN_ACCOUNT_RENT : SOL_FEE
    const problem = feeProblem(fee, balance, opens)
    if (problem) throw new Failure('short-of-coins', problem)
    return { to, amount, fee }
  },

  isDoubtful: isUnusedSolana,

  sign: (key, { to, amount }) =>
    signSolana(key, (blockhash) => usdcSolMessage({ from: key.address, to, amount, blockhash })),

  ...handingOver,
}
