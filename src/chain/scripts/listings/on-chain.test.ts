// Sells and takes back pieces, tokens and a step of a launch, on a chain that checks scripts as miners do.
import type { ScriptTemplateUnlock } from '@bsv/sdk'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { POT } from '../../../../network/services/reader/coins/house-locks.ts'
import { addressOf } from '../../keys/address.ts'
import { publicKeyOf } from '../../keys/curve.ts'
import { ladderStepScript } from '../../markets/launch/launch-scripts.ts'
import { payTo, spendLock } from '../../on-chain.testing.ts'
import { tokenListingScript, tokenListingScriptV1, transferScript } from '../../tokens/write-token.ts'
import { ordLockScript } from './ordlock-v1.ts'
import { lockV2Hex } from './ordlock-v2.ts'
import { ordLockCancel, ordLockPurchase, ordLockV2Cancel, ordLockV2Purchase } from './unlock.ts'

/**
 * Puts five kinds of listing through the same six spends: three purchases and three attempts to
 * take the listing back. The table supplies the lock, the outputs it expects and the matching
 * unlocking functions, and spendLock reports how the chain judged each spend. The tests share one
 * network. It is opened only after the table has been built, so nothing outside a test or hook may
 * use it.
 */
let network: Network
beforeAll(async () => {
  network = await openNetwork()
})
afterAll(() => network.close())

/**
 * Fixed keys give the same addresses in every run. They differ from each other, so a spend with
 * the wrong key cannot pass by coincidence.
 */
const keyOf = (n: number) => new Uint8Array(32).fill(n)
const cancelKey = keyOf(1)
const sellerKey = keyOf(2)
const buyerKey = keyOf(3)
const [cancel, seller, buyer] = [cancelKey, sellerKey, buyerKey].map((key) => addressOf(publicKeyOf(key))) as [
  string,
  string,
  string,
]
const PRICE = 7_000
const token = `${'ab'.repeat(32)}_0`
const tokens: ScriptOutput = { lockingScript: transferScript(buyer, token, '5'), satoshis: 1 }
const piece = payTo(buyer, 1)

/**
 * What differs between the two contracts, so that one set of tests serves both. The satoshis and
 * lock are those of the listing being spent.
 */
interface Form {
  readonly purchase: (satoshis: number, lock: string) => ScriptTemplateUnlock
  readonly back: (key: Uint8Array, satoshis: number, lock: string) => ScriptTemplateUnlock
  /**
   * The older lock wants the piece in the first output and its price in the second. The newer lock wants the price
   * first.
   */
  readonly order: (price: ScriptOutput, received: ScriptOutput) => ScriptOutput[]
}
const older: Form = { purchase: ordLockPurchase, back: ordLockCancel, order: (price, received) => [received, price] }
const newer: Form = {
  purchase: ordLockV2Purchase,
  back: ordLockV2Cancel,
  // The newer purchase signs only the output with the same index as its input, so the price at
  // index 0 belongs to a listing spent by input 0.
  order: (price, received) => [price, received],
}

const toSeller = payTo(seller, PRICE)
const toPot = { lockingScript: POT, satoshis: PRICE }

// Each row holds a title, the contract's form, the lock in hex, the payment it demands and what
// the buyer receives. The token amount '5' in a lock matches the '5' in the received output.
describe.each<[string, Form, string, ScriptOutput, ScriptOutput]>([
  ['a piece, older lock', older, toHex(ordLockScript(cancel, seller, PRICE)), toSeller, piece],
  ['a piece', newer, lockV2Hex(cancel, toSeller.lockingScript, PRICE), toSeller, piece],
  ['tokens, older lock', older, tokenListingScriptV1(token, '5', cancel, seller, PRICE), toSeller, tokens],
  ['tokens', newer, tokenListingScript(token, '5', cancel, seller, PRICE), toSeller, tokens],
  ['a step of a launch', newer, ladderStepScript(token, { amt: '5', price: PRICE }, cancel, POT), toPot, tokens],
])('%s', (_, { purchase, back, order }, lock, price, received) => {
  // The lock fixes both the amount and the script of the payment: 6,999 satoshis to the right
  // script fail, and so do 7,000 to the buyer.
  test.each([
    ['its price', price, 'taken'],
    ['one satoshi less', { ...price, satoshis: PRICE - 1 }, 'script'],
    ['its price to somebody else', payTo(buyer, PRICE), 'script'],
  ])('is sold for %s: $2', async (__, paid, outcome) => {
    // The 1 is the listing's own value, which the signed preimage includes; it is not the price.
    expect(await spendLock(network, lock, purchase(1, lock), order(paid, received))).toBe(outcome)
  })

  test.each([
    ['the key of the listing', cancelKey, 'taken'],
    ['the key that is paid', sellerKey, 'script'],
    ['the key of a stranger', buyerKey, 'script'],
  ])('is taken back with %s: $2', async (__, key, outcome) => {
    // No payment is among the outputs, because taking back depends on the key alone. The lock
    // names the hash of the cancel key, so the seller's key fails too.
    expect(await spendLock(network, lock, back(key, 1, lock), [received])).toBe(outcome)
  })
})
