/*
 * Checks payments from the choice of coins to the broadcast. The first tests call selection, boost
 * and address checks directly, with made-up coins. The later ones need the local network that
 * `beforeAll` opens: `receive` has its faucet pay a real coin to the test's key, and `pay`
 * selects, builds, broadcasts and summarises. Some of them spend an output of a payment made just
 * before, so their steps must stay in order.
 */
import { PrivateKey } from '@bsv/sdk'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import type { Coin } from '#common/types/wallet.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { broadcastFast } from '../broadcast/routes.ts'
import { WhatsOnChain } from '../explorer/client.ts'
import { addressOf, addressOfHash, toBase58Check } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { writeScript } from '../scripts/write.ts'
import { assertMainnetAddress } from './address-check.ts'
import { buildTransaction, type PaymentOrder, summarise } from './build.ts'
import { planBoost } from './fee.ts'
import { selectCoins } from './select-coins.ts'
import { outpointOf } from './spendable.ts'

/**
 * The amount doubles as `vout`, so coins of different amounts get different outpoints. Coins of
 * the same amount share one unless `more` sets another `txid` or `vout`.
 */
const coin = (satoshis: number, more: Partial<Coin> = {}): Coin => ({
  txid: 'ab'.repeat(32),
  vout: satoshis,
  satoshis,
  address: 'a',
  path: 'm',
  sourceId: 's',
  ...more,
})
const amounts = (coins: readonly Coin[]) => coins.map(({ satoshis }) => satoshis)

const three = [5_000, 20_000, 100_000].map((satoshis) => coin(satoshis))

// The fees follow from the estimated sizes at 100 satoshis per 1,000 bytes. One input and two
// outputs take 226 bytes, plus 3 of reserve: 229 bytes cost 23. Two inputs make 378 bytes and cost
// 38. The sweep has three inputs, one output and no reserve: 488 bytes cost 49.
test.each([
  ['the smallest coin that pays alone', { target: 10_000 }, [20_000], 23],
  ['the largest together', { target: 110_000 }, [100_000, 20_000], 38],
  ['everything', { sweep: true }, [5_000, 20_000, 100_000], 49],
])('coins are chosen: %s', (_, options, chosen, fee) => {
  const selection = selectCoins(three, options)
  expect([amounts(selection.chosen), selection.estimatedFee]).toEqual([chosen, fee])
})

// Only the txid tells these coins apart, so the sort has to fall back on it. Without that, the
// order of the list would decide, and a repeated payment could spend another coin.
test('a payment that is made again takes the same one of several equal coins, however they are listed', () => {
  const equal = ['cd', 'ab', 'ef'].map((byte) => coin(5_000, { txid: byte.repeat(32) }))
  const chosen = (coins: readonly Coin[]) => selectCoins(coins, { target: 1_000 }).chosen
  expect(chosen(equal)).toEqual(chosen(equal.toReversed()))
})

// Three inputs make 527 bytes, which cost 53, hence 125053. The coin of 20 is worth more than its
// own input (14.8), but the whole sweep of 192 bytes costs 20, and the total must exceed the fee.
test.each([
  [three, { target: 125_000 }, 'You have 125000 satoshis available but need 125053 including the fee.'],
  [[coin(20)], { sweep: true }, 'Balance is too small to cover the network fee.'],
  [[coin(10)], { target: 1 }, 'No spendable coins. Every output is either dust or holds an ordinal.'],
])('a payment is refused if there is not enough money for it: $2', (coins, options, message) => {
  expect(() => selectCoins(coins, options)).toThrow(message)
})

test('a user who has no money yet is told so in plain words', async () => {
  // `selectCoins` throws at once instead of returning a promise. The async wrapper turns that into
  // a rejection, which `catch` can pass to `messageOf`.
  const why = await (async () => selectCoins([], { target: 1 }))().catch(messageOf)
  expect(plainErrorText(String(why))).toBe('This wallet has no BSV to spend right now.')
})

test('when everything is sent, coins that cost more than they bring are left out, even thousands of them', () => {
  // An input costs 14.8 satoshis at the default rate, so coins of 11 and 14 lose money and those
  // of 15 just pay. The first 4,000 entries are the losing ones; the slices below rely on this
  // order.
  const dust = [11, 14, 15].flatMap((satoshis) => Array.from({ length: 2_000 }, () => coin(satoshis)))
  expect(amounts(selectCoins([coin(100_000), ...dust.slice(0, 4_000)], { sweep: true }).chosen)).toEqual([100_000])
  expect(selectCoins([coin(100_000), ...dust], { sweep: true }).chosen).toHaveLength(2_001)
  // At 500 per 1,000 bytes an input costs 74, so the coins of 15 are left out as well.
  expect(selectCoins([coin(100_000), ...dust], { sweep: true, feePerKb: 500 }).chosen).toHaveLength(1)
  expect(() => selectCoins(dust.slice(0, 4_000), { sweep: true })).toThrow('Balance is too small')
})

test('coins that carry an asset are not spent as money', () => {
  const protectedCoin = coin(101)
  const standard = coin(102, { standard: true })
  const coins = [coin(10), coin(11), coin(100, { protected: true }), coin(103, { holds: 'token', standard: true })]
  // The low rate brings the cost of an input down to 7.4. At the default rate the coin of 11 would
  // be dropped for its cost, and the test would not show that it passes the dust limit while 10
  // does not. Of the two listed outpoints, 102 stays because it is marked `standard`.
  const { chosen } = selectCoins([...coins, protectedCoin, standard], {
    sweep: true,
    feePerKb: 50,
    protectedOutpoints: new Set([protectedCoin, standard].map(outpointOf)),
  })
  expect(amounts(chosen)).toEqual([11, 102])
})

test('the chosen coins always cover the payment and its fee, and no coin is chosen twice', () => {
  const coins = fc.array(fc.record({ satoshis: fc.integer({ min: 11, max: 1e7 }), compressed: fc.boolean() }))
  fc.assert(
    fc.property(coins, fc.integer({ min: 1, max: 2e7 }), fc.integer({ min: 100, max: 5000 }), (list, target, rate) => {
      // The index as `vout` gives every coin its own outpoint, even if amounts repeat. The check
      // for duplicates below depends on it.
      const held = list.map((more, vout) => coin(more.satoshis, { ...more, vout }))
      try {
        const { chosen, total, estimatedFee } = selectCoins(held, { target, feePerKb: rate })
        expect(total).toBe(amounts(chosen).reduce((a, b) => a + b, 0))
        expect(total).toBeGreaterThanOrEqual(target + estimatedFee)
        expect(new Set(chosen.map(outpointOf)).size).toBe(chosen.length)
      } catch (error) {
        // A failed expectation in the `try` block lands here, too. It does not have this code, so
        // the property still fails.
        expect(error).toMatchObject({ code: 'short-of-coins' })
      }
    }),
  )
})

// The child has 192 bytes and would cost 20 alone. Both together have 392 bytes and cost 40, of
// which the parent paid 10, so the child pays 30. 40 satoshis for 392 bytes make a rate of 102.
test('a payment that speeds up another one pays the missing fee of both', () => {
  const plan = { parentBytes: 200, parentFee: 10, childInputs: 1, targetFeePerKb: 100 }
  expect(planBoost(plan)).toEqual({ totalBytes: 392, parentFee: 10, childFee: 30, effectiveRate: 102 })
})

test.each([
  ['1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMj', 'That is not a valid Bitcoin SV address. Check it and try again.'],
  [addressOfHash(new Uint8Array(20), 111), 'That is a testnet address. Quenrix only sends on mainnet.'],
  [addressOfHash(new Uint8Array(20), 5), 'That is not a standard Bitcoin SV address.'],
  [toBase58Check(new Uint8Array(20)), 'That address is malformed.'],
])('%s cannot be paid', (address, message) => expect(() => assertMainnetAddress(address)).toThrow(message))

// From here on the local network checks every signature, amount and fee.

const before = { ...hosts }
let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(async () => {
  setHosts(before)
  await network.close()
})

const key = new Uint8Array(32).fill(9)
const own = addressOf(publicKeyOf(key))
const other = addressOf(publicKeyOf(new Uint8Array(32).fill(8)))

/** A coin of the test's key, paid by the faucet. */
function receive(satoshis: number, more: Partial<Coin> = {}): Coin {
  // The two forms of a public key hash to different addresses. An uncompressed coin must be paid
  // to its own one, or the key that unlocks it would not match.
  const address = addressOf(publicKeyOf(key, more.compressed !== false))
  const { txid, outputs } = network.main.pay(address, satoshis)
  const vout = outputs.findIndex((output) => output.satoshis === satoshis)
  return coin(satoshis, { txid, vout, address, ...more })
}

async function pay(coins: readonly Coin[], more: Partial<PaymentOrder>) {
  const woc = new WhatsOnChain()
  const { satoshis, sweep } = more
  // An amount of 0 passes no `target`, which `selectCoins` then takes as 0.
  const selection = selectCoins(coins, { ...(satoshis && { target: satoshis }), ...(sweep && { sweep }) })
  const order = { selection, woc, to: other, changeAddress: own, keyFor: () => key, ...more }
  const payment = await buildTransaction(order)
  expect(await broadcastFast(payment, woc)).toBe(payment.id('hex'))
  return { payment, summary: summarise(payment, selection, satoshis ?? 0, ['s']) }
}

test('the miners take a payment from compressed and uncompressed keys, with its change in pieces', async () => {
  const coins = [receive(30_000), receive(40_000, { compressed: false })]
  const steps: string[] = []
  const lockingScriptHex = toHex(writeScript(0, 0x6a, 'note'))
  const { payment, summary } = await pay(coins, {
    satoshis: 50_000,
    extraOutputs: [
      { lockingScriptHex, satoshis: 0 },
      { to: own, satoshis: 20 },
    ],
    changePieces: 2,
    changePieceSatoshis: 5_000,
    onStep: (step) => steps.push(step),
  })
  const paid = payment.outputs.map(({ satoshis }) => satoshis)
  // The inputs bring 70,000. The payment, the 20 satoshis and two change pieces of 5,000 use
  // 60,020, and the last output takes the rest after the fee.
  expect(paid).toEqual([50_000, 0, 20, 5_000, 5_000, 70_000 - 60_020 - summary.fee])
  expect(summary).toMatchObject({ inputsUsed: 2, satoshisSent: 50_000, rawTx: payment.toHex() })
  expect(steps).toEqual(['reading the 2 coins it spends', 'signing'])
})

test('a sweep sends everything except for the fee', async () => {
  const { payment, summary } = await pay([receive(300), receive(300)], { sweep: true })
  expect([payment.outputs.map(({ satoshis }) => satoshis), summary.fee]).toEqual([[565], 35])
})

test('a coin locked to a bare public key can be spent, too', async () => {
  const funding = receive(9_000)
  const toLockingScriptHex = toHex(writeScript(publicKeyOf(key, false), 0xac))
  const { payment } = await pay([funding], { satoshis: 5_000, toLockingScriptHex })
  // Built by hand, since the faucet did not pay this coin: it is the first output of the payment
  // above. `form` tells that its script holds the key itself, not a hash.
  const bare = coin(5_000, { txid: payment.id('hex'), vout: 0, form: 'p2pk' })
  await pay([bare], { sweep: true })
})

test('a payment makes no change output if too little is left for one', async () => {
  // A coin of 1,023 is the smallest that is accepted here: 1,000 plus the estimated fee of 23. One
  // satoshi less would be refused as too little money.
  const { payment } = await pay([receive(1_023)], { satoshis: 1_000 })
  expect(payment.outputs).toHaveLength(1)
})

test('a token that no indexer noticed is not spent as money', async () => {
  const marker = toHex(writeScript(0, 0x6a, 'run', Uint8Array.of(5), 'app', JSON.stringify({ out: ['x'], exec: [] })))
  const { payment } = await pay([receive(9_000)], {
    satoshis: 0,
    toLockingScriptHex: marker,
    extraOutputs: [{ to: own, satoshis: 500 }],
  })
  // The coin carries neither `protected` nor `holds`, so nothing in its own fields warns of the
  // token. Only the transaction it comes from does, through the marker in output 0.
  const jig = coin(500, { txid: payment.id('hex'), vout: 1 })
  await expect(pay([jig], { satoshis: 100 })).rejects.toMatchObject({ outpoints: [outpointOf(jig)] })
})

test('a payment is signed as by the BSV library', async () => {
  const { payment } = await pay([receive(5_000)], { satoshis: 1_000 })
  const { P2PKH } = await import('@bsv/sdk')
  // Comparing whole scripts works because both sides derive the signature's nonce from the key and
  // the message, not at random.
  const unlocked = await new P2PKH().unlock(new PrivateKey([...key])).sign(payment, 0)
  expect(payment.inputs[0]?.unlockingScript?.toHex()).toBe(unlocked.toHex())
})
