/*
 * Sends SOL in two steps: `plan` settles the amount and the fee against what both addresses hold,
 * and `sign` turns that plan into a signed transaction. The blockhash is only fetched while
 * signing, because it soon expires. Balances are not read again at that point. Handing over and
 * finding again come from `handingOver`. Amounts are in lamports throughout.
 */
import { joinBytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { fromUnits } from '../amounts.ts'
import type { SolanaKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, type Sender } from '../send/sender.ts'
import { addressBytes } from './address.ts'
import { messageBytes, uint64 } from './message.ts'
import { heldByReceiver, isKeylessSolana, isUnusedSolana, solanaReceiver } from './receiver.ts'
import { type DatedSolana, handingOver, signSolana, solBalance } from './rpc.ts'

/** What a transaction with one signature costs, in lamports. */
export const SOL_FEE = 5_000n
/** The fewest lamports that an address may hold, unless it holds none. */
export const RENT_EXEMPT_MIN = 890_880n

export const SYSTEM_PROGRAM = new Uint8Array(32)

export const solText = (lamports: bigint): string => `${fromUnits(lamports, 9)} SOL`

export interface SolanaTransfer {
  from: string
  to: string
  amount: bigint
  blockhash: string
}

/** The message that moves SOL between two addresses. */
function solMessage({ from, to, amount, blockhash }: SolanaTransfer): Uint8Array {
  // `uint64` keeps only the lowest 64 bits, so without this check 2n ** 64n would be written as 0.
  if (amount <= 0n || amount >= 2n ** 64n) throw new Failure('invalid', 'That is not an amount Solana can send.')
  // The numbers in the instruction are positions in `accounts`: 0 pays, 1 receives, 2 is the
  // program that runs. `readOnly` counts from the end of the list, so the program must stay last.
  return messageBytes({
    accounts: [addressBytes(from, 'payer'), addressBytes(to, 'receiver'), SYSTEM_PROGRAM],
    readOnly: 1,
    blockhash: addressBytes(blockhash, 'blockhash'),
    instructions: [{ program: 2, accounts: [0, 1], data: joinBytes(Uint8Array.of(2, 0, 0, 0), uint64(amount)) }],
  })
}

export const sol: Sender<SolanaKey, Plan, DatedSolana> = {
  network: 'Solana',
  coin: 'SOL',

  async plan({ address }, request) {
    const { to } = request
    solanaReceiver(to, address)
    const balance = await solBalance(address)
    const amount = amountOf(request, balance - SOL_FEE, 'This wallet holds no SOL to send.')
    const left = balance - amount - SOL_FEE
    if (left < 0n)
      throw new Failure(
        'short-of-coins',
        `That is more SOL than this wallet holds (it holds ${solText(balance)}, and Solana's fee is ${solText(SOL_FEE)}).`,
      )
    // Sending 1_500_000 of 2_000_000 lamports would leave 495_000 after the fee, which is refused.
    // Leaving exactly 0 passes.
    if (left > 0n && left < RENT_EXEMPT_MIN)
      throw new Failure(
        'invalid',
        `Solana makes an address keep a little SOL while it holds any: leave at least ${solText(RENT_EXEMPT_MIN)} or send it all.`,
      )
    const theirs = await heldByReceiver(to)
    // An address that has no account yet counts as 0 here. One that holds 800_000 must get at
    // least 90_880 more.
    if (theirs + amount < RENT_EXEMPT_MIN)
      throw new Failure(
        'invalid',
        theirs === 0n
          ? `A new Solana address needs at least ${solText(RENT_EXEMPT_MIN)} to open, so send at least that much there.`
          : `That address needs at least ${solText(RENT_EXEMPT_MIN)} in all once this arrives, so send at least ${solText(RENT_EXEMPT_MIN - theirs)}.`,
      )
    return { to, amount, fee: SOL_FEE }
  },

  isDoubtful: isUnusedSolana,
  isKeyless: isKeylessSolana,

  sign: (key, { to, amount }) =>
    signSolana(key, (blockhash) => solMessage({ from: key.address, to, amount, blockhash })),

  ...handingOver,
}
