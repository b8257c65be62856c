/*
 * Plans, signs, sends and looks up payments of BELLS for the shared `Sender` interface. `plan`
 * checks both addresses, reads coins and fee rate from the explorer, and leaves the arithmetic to
 * `planBells`. `sign` turns that plan into a transaction and keeps the sender's address and coins
 * with it, because `isSpent` needs them later. All amounts are satoshis in bigint.
 */
import { Failure } from '#common/errors.ts'
import { fromUnits } from '../amounts.ts'
import type { BellsKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, payingItself, type Sender, type SendRequest } from '../send/sender.ts'
import { type BellsCoin, bellsCoins, bellsFeeRate, findBells, postBells } from './api.ts'
import { bellsOutputScript } from './script.ts'
import { compactSize, type SegwitOutput, type SignedBells, signBellsTransaction } from './transaction.ts'

/** The smallest amount to send, and the smallest change to keep. */
const BELLS_DUST = 100_000n

/** Coins of up to this value are never spent: other wallets that use the same address keep collectibles in them. */
const COLLECTIBLE_COIN_MAX = 10_000n

interface BellsPlan extends Plan {
  coins: readonly BellsCoin[]
  outputs: readonly SegwitOutput[]
}

interface BellsPayment extends SignedBells {
  from: string
  coins: readonly BellsCoin[]
}

interface Wallet {
  coins: readonly BellsCoin[]
  /** Satoshis for each virtual byte. */
  feeRate: bigint
  /** The output script for change. */
  own: Uint8Array
}

const bellsText = (satoshis: bigint): string => `${fromUnits(satoshis, 8)} BELLS`
const total = (coins: readonly BellsCoin[]): bigint => coins.reduce((sum, { value }) => sum + value, 0n)

/** The size that a transaction will have once it is signed, in virtual bytes. */
export function bellsVsize(inputs: number, scripts: readonly Uint8Array[]): number {
  // Each output takes 8 bytes for its value, then the script's length and the script: 31 bytes for
  // a script of 22.
  const outputs = scripts.reduce((sum, { length }) => sum + 8 + compactSize(length).length + length, 0)
  return Math.ceil(10.5 + inputs * 68.25 + outputs)
}

/** Chooses the coins that pay the receiver's script, and works out the fee and the change. */
export function planBells(
  { coins: held, feeRate, own }: Wallet,
  script: Uint8Array,
  request: SendRequest,
): Omit<BellsPlan, 'to'> {
  // This comes before the balance is added up, so "all" and the error texts leave those coins out
  // as well.
  const coins = held.filter(({ value }) => value > COLLECTIBLE_COIN_MAX)
  const feeOf = (inputs: number, ...scripts: Uint8Array[]) => BigInt(bellsVsize(inputs, scripts)) * feeRate
  const balance = total(coins)
  // Must come before the branch for "all", because this refuses a wallet without coins to spend.
  const asked = amountOf(request, balance, 'This wallet holds no BELLS to send.')

  if (request.amount === 'all') {
    // No change output here: coins of 1,700,000 in three inputs cost 2,470 at a rate of 10, so
    // 1,697,530 are sent.
    const fee = feeOf(coins.length, script)
    const amount = balance - fee
    if (amount < BELLS_DUST)
      throw new Failure(
        'short-of-coins',
        `That is too little to send: Bells's fee would take it all (at least ${bellsText(BELLS_DUST + fee)} is needed).`,
      )
    return { amount, fee, coins, outputs: [{ script, value: amount }] }
  }

  if (asked < BELLS_DUST) throw new Failure('invalid', `Send at least ${bellsText(BELLS_DUST)}.`)
  const largestFirst = coins.toSorted((a, b) => Number(b.value - a.value))
  // Adds one coin at a time and works out the fee anew, since each further input makes the
  // transaction larger.
  for (let count = 1; count <= largestFirst.length; count++) {
    const chosen = largestFirst.slice(0, count)
    const left = total(chosen) - asked
    const fee = feeOf(count, script, own)
    if (left < fee) continue
    const change = left - fee
    const payment = { script, value: asked }
    // The fee was worked out with a change output. If the change is too small, that output is
    // dropped and all of `left` becomes the fee, which therefore still covers the size.
    return change < BELLS_DUST
      ? { amount: asked, fee: left, coins: chosen, outputs: [payment] }
      : { amount: asked, fee, coins: chosen, outputs: [payment, { script: own, value: change }] }
  }
  const fee = feeOf(Math.max(1, coins.length), script, own)
  throw new Failure(
    'short-of-coins',
    `That is more BELLS than this wallet holds (it holds ${bellsText(balance)}, and Bells's fee is about ${bellsText(fee)}).`,
  )
}

export const bells: Sender<BellsKey, BellsPlan, BellsPayment> = {
  network: 'Bells',

  async plan({ address }, request) {
    const { to } = request
    const script = bellsOutputScript(to)
    const own = bellsOutputScript(address)
    if (!script || !own) throw new Failure('invalid', 'That is not a Bells address.')
    // The receiver's address may be typed in capitals; the wallet's own is compared as it is, so
    // it must be in lower case.
    if (to.toLowerCase() === address) throw payingItself('Bells')
    // A failed fee estimate falls back to the lowest rate, but a failed read of the coins ends the
    // plan.
    const [coins, feeRate] = await Promise.all([bellsCoins(address), bellsFeeRate()])
    return { to, ...planBells({ coins, feeRate, own }, script, request) }
  },

  sign: async (key, { coins, outputs }) => ({
    ...signBellsTransaction(key, coins, outputs),
    from: key.address,
    coins,
  }),
  takes: ({ coins }) => coins.map(({ txid, vout }) => `${txid}_${vout}`),
  post: postBells,
  find: findBells,
  traceOf: ({ txid }) => txid,
  // Takes the text that `traceOf` returned, so the two must change together.
  findMade: (txid) => findBells({ txid }),
  // True once the explorer lists none of the payment's coins as unspent; one coin still listed
  // gives false. The payment itself uses up its coins too, so true does not tell which transaction
  // spent them. A failed read throws.
  async isSpent({ from, coins }) {
    const listed = await bellsCoins(from)
    return !listed.some(({ txid, vout }) => coins.some((coin) => coin.txid === txid && coin.vout === vout))
  },
}
