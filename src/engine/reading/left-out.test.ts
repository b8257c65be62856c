// An explorer and an indexer leave outputs out of their lists, while a stranger and the user's other phone go on
// paying.
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { outpointOf } from '#chain/payments/spendable.ts'
import { listIn, pick } from '#common/json.ts'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../network/open.ts'
import { chance, coin, phraseWallet } from '../holdings.testing.ts'
import { inWallet, onLedger, openChain, paidTo, stranger, twinOf, walletWith } from '../payments/on-chain.testing.ts'
import { trulyGone } from './left-out.ts'

const MINUTE = 60_000

let network: Network
/**
 * The no-op covers a test that ends before it has replaced the request function.
 */
let putBack = () => {}
beforeAll(async () => {
  network = await openChain()
  // Only the date is faked, so real timers still run while the loop below moves the clock by hand.
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => putBack())
afterAll(() => {
  vi.useRealTimers()
  return network.close()
})

/** Returns a service's answer without these outputs. */
function withoutRows(answer: unknown, leftOut: ReadonlySet<string>): unknown {
  // Rows come in two shapes. Both are brought to the `txid_vout` form that `leftOut` holds.
  const nameOf = (row: unknown) => pick(row, 'outpoint') ?? `${pick(row, 'tx_hash')}_${pick(row, 'tx_pos')}`
  const isListed = (row: unknown) => !leftOut.has(String(nameOf(row)))
  // An entry that wraps its own `result` has no outpoint, so it passes the filter, and the
  // recursion then thins out its rows.
  if (Array.isArray(answer)) return answer.filter(isListed).map((row) => withoutRows(row, leftOut))
  const rows = pick(answer, 'result')
  return rows ? { ...(answer as object), result: listIn(rows).filter(isListed) } : answer
}

/**
 * Setting `SEED` replays a single run.
 */
const seeds = process.env.SEED ? [Number(process.env.SEED)] : [1, 2]

test.each(seeds)(
  'whatever the lists leave out, the wallet keeps every coin it knows, and can spend all it shows: seed %i',
  async (seed) => {
    const next = chance(seed)
    const wallet = await walletWith(network, 40_000, 30_000, 20_000, 10_000)
    const { address } = await wallet.receiveAddress()
    let leftOut = new Set<string>()
    putBack = useRequest(async (url, init) => {
      const answer = await fetch(url, init)
      // `leftOut` is looked up at each request, so a set assigned later in the loop takes effect.
      return url.includes('/unspent') && answer.ok ? Response.json(withoutRows(await answer.json(), leftOut)) : answer
    })

    for (let step = 0; step < 25; step++) {
      const known = inWallet(wallet)
      if (next(3) > 0) network.main.pay(address, 1_000 + next(50_000))
      // The twin pays without this wallet's doing, so coins in `known` may be gone from the ledger
      // by the next read.
      if (next(5) === 0) await twinOf(wallet).send({ to: await stranger(), satoshis: 5_000 + next(5_000) })
      if (next(2) === 0) network.main.mine()
      vi.setSystemTime(Date.now() + next(4) * MINUTE)
      const there = onLedger(network, wallet)
      // Otherwise the old gaps stay, so a coin can be missing from several reads in a row.
      if (next(3) === 0) leftOut = new Set(Object.keys(there).filter(() => next(2) === 0))
      await wallet.refresh(undefined, undefined, { full: next(2) === 0 })
      const shown = inWallet(wallet)
      // If the lists hide a known coin and a new one, only the known one is due: the wallet can't
      // have learned of the other.
      const due = Object.keys(there).filter((outpoint) => outpoint in known || !leftOut.has(outpoint))
      expect(due.filter((outpoint) => !(outpoint in shown))).toEqual([])
      expect(Object.keys(shown).filter((outpoint) => !(outpoint in there))).toEqual([])
    }
    const { spendableSatoshis } = wallet.state()
    const to = await stranger()
    const { fee } = await wallet.send({ to, sweep: true })
    expect(paidTo(network, to)).toBe(spendableSatoshis - fee)
  },
)

test('to see which of many coins are gone, only a few are asked about, and coins that are still there stay', async () => {
  const { wallet } = await phraseWallet()
  const spent = new Set(['1'.padStart(64, '0')])
  let questions = 0
  // Without the indexer's answer no output can count as lost, so only `spentBy` decides.
  wallet.indexSaid = async () => Promise.reject(new Error('no answer'))
  wallet.woc.txKnown = async () => true
  wallet.woc.spentBy = async (txid) => {
    questions++
    return spent.has(txid) ? { txid, vin: 0, status: 'confirmed' } : null
  }
  const [first, second, ...others] = Array.from({ length: 60 }, (_, i) => coin(i + 1))
  if (!first || !second) throw new Error('no coins')
  expect(await trulyGone(wallet, [first, second])).toEqual(new Set([`${first.txid}_0`]))
  for (const { txid } of others) spent.add(txid)
  // The first call noted `second` as still there. It is therefore asked about last, and doesn't
  // follow the other 58 when those asked about turn out spent.
  expect((await trulyGone(wallet, [second, ...others])).size).toBe(others.length)
  // The first call takes two questions, which leaves at most seven for the 59 outputs of the
  // second.
  expect(questions).toBeLessThan(10)
})

test('if the network has lost a payment, only the coins of that payment leave the wallet', async () => {
  const { wallet } = await phraseWallet()
  const lost = Array.from({ length: 20 }, (_, vout) => coin(1, { vout }))
  // An empty answer differs from a failed one: it says that the indexer lacks these outputs, which
  // `lost` requires.
  wallet.indexSaid = async () => new Map()
  wallet.woc.spentBy = async () => null
  wallet.woc.txKnown = async (txid) => txid !== lost[0]?.txid
  // Nothing was spent, so outputs that weren't asked about can only follow through the lost txid,
  // which coins 2 and 3 don't share.
  expect(await trulyGone(wallet, [...lost, coin(2), coin(3)])).toEqual(new Set(lost.map(outpointOf)))
})
