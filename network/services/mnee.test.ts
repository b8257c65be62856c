// The wallet's dollars against the ledger, whose scripts ask for the co-signer's signature.
import '../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { MNEE_TOKEN_ID, mneeToAtomic } from '#chains/catalogue/mnee-amounts.ts'
import { readMneeBalances } from '#chains/catalogue/mnee-reader.ts'
import { Mnee } from '#chains/mnee/mnee.ts'
import { HEARD_MS } from '#chains/send/taken.ts'
import type { Failure } from '#common/errors.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { type Network, openNetwork } from '../open.ts'
import { friendKey } from './friends.ts'

/**
 * The same name gives the same address, so the tests can name people instead of keeping keys.
 */
const addressAt = (name: string) => addressOf(publicKeyOf(friendKey(name)))
const bob = addressAt('bob')
const carol = addressAt('carol')

/**
 * Counts the tests' purses, so that each test pays from a new name whose coins no earlier test has
 * touched. Bob and Carol are shared and keep what they got, which is why most tests compare with a
 * balance read before.
 */
let purses = 0
let key: Uint8Array
let own = ''

let network: Network
let mnee: Mnee
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  // Waiting returns at once, so attempts that are spaced out take no real time.
  mnee = new Mnee(hosts.reader, { sleep: async () => {} })
})
beforeEach(() => {
  // Notes about transfers that were begun lie in this storage; one left by an earlier test could
  // change what the next transfer does.
  localStorage.clear()
  const name = `ann ${++purses}`
  key = friendKey(name)
  own = addressAt(name)
  // Three coins, 6 dollars together. The largest is in the middle, so taking coins in the order of
  // issue would not pass for taking the largest first.
  for (const dollars of [1, 3, 2]) network.mnee.issue(own, mneeToAtomic(dollars))
})
afterAll(() => network.close())
// Takes back a fault that has no `times`, which would otherwise last into the next test.
afterEach(() => network.fault('reader', null))

const dollarsOf = async (address: string) => (await readMneeBalances([address])).dollars

// A dollar is 100,000 units, and halves round up: 0.000004 is 0.4 units and gives 0, 0.000005 is
// 0.5 and gives 1, and 1.000015 is 100,001.5 and gives 100,002.
test.each([
  [0.000004, 0],
  [0.000005, 1],
  [1.000015, 100002],
  [12.5, 1_250_000],
])('%f dollars are %i units', (dollars, units) => expect(mneeToAtomic(dollars)).toBe(units))

test('a transfer of dollars uses the largest coin first, pays its fee on top, and gets the change back', async () => {
  expect(await dollarsOf(own)).toBe(6)
  // The blanks around the address are meant: the result must name it without them.
  const sent = await mnee.send(key, ` ${bob} `, 2.5)
  expect(sent).toMatchObject({ status: 'SUCCESS', amount: 250_000, fee: 100, to: bob })
  expect(network.main.tx(sent.txid ?? '')?.spends).toHaveLength(2)
  // The fee of 100 units is 0.001 dollars, so 6 - 2.5 - 0.001 = 3.499 are left. Bob's exact 2.5
  // holds because no earlier test has paid him.
  expect([await dollarsOf(bob), await dollarsOf(own)]).toEqual([2.5, 3.499])
})

test('a transfer whose answer is lost counts as sent, because its coins are gone', async () => {
  network.fault('reader', { loseAnswer: true, only: '/transfer', times: 1 })
  const dave = addressAt('dave')
  const sent = mnee.sendMany(key, [
    { address: carol, dollars: 0.5 },
    { address: dave, dollars: 0.25 },
  ])
  expect(await sent).toMatchObject({ status: 'BROADCASTING', txid: null, amount: 75_000 })
  // Two people are paid with one fee: 6 - 0.75 - 0.001 = 5.249. As with Bob above, Carol's exact
  // amount needs this to be the first test that pays her.
  expect([await dollarsOf(carol), await dollarsOf(dave), await dollarsOf(own)]).toEqual([0.5, 0.25, 5.249])
})

test('if nobody knows whether a transfer went, the user is told to look before sending again', async () => {
  // Without `times` the fault meets repeated attempts as well, so no answer comes at all.
  network.fault('reader', { drop: true, only: '/transfer' })
  await expect(mnee.send(key, bob, 0.1)).rejects.toThrow('look at your MNEE balance before sending again')
})

// In the last case 5.999 and the fee of 0.001 use up all 6 dollars. An empty list of coins is then
// just what a transfer that went would leave behind, and still must not count as proof from a
// service that answers nonsense.
test.each([
  ['a transfer', 0.1, '<html>Back soon</html>'],
  ['a transfer', 0.1, '{}'],
  ['a transfer', 0.1, '[]'],
  ['a transfer of all that is held', 5.999, '[]'],
])('%s (%f) is not reported as sent if all that comes back is %s', async (_, dollars, nonsense) => {
  let isDown = false
  const fetcher = async (url: string, init?: RequestInit) => {
    // Switches over at the first transfer and stays so. That request never reaches the network,
    // and all later ones get the nonsense too.
    isDown ||= url.endsWith('/transfer')
    return isDown ? new Response(nonsense) : fetch(url, init)
  }
  const down = new Mnee(hosts.reader, { sleep: async () => {}, waitMs: 10, fetcher })
  await expect(down.send(key, bob, dollars)).rejects.toMatchObject({ code: 'outcome-unknown' })
})

// The fault decides whether the transfer reached the ledger; the sender sees the same silence in
// both cases.
test.each([
  ['went', 0, { loseAnswer: true }],
  ['never arrived', 0, { drop: true }],
  ['went', 23, { loseAnswer: true }],
  ['never arrived', 23, { drop: true }],
])(
  'a transfer that %s and got no answer is paid only once if it is repeated %i hours later',
  async (_, hours, fault) => {
    const before = await dollarsOf(bob)
    let line: 'breaks' | 'broken' | 'whole' = 'breaks'
    const flaky = new Mnee(hosts.reader, {
      sleep: async () => {},
      fetcher: async (url, init) => {
        // This check stands before the switch below, so the transfer itself still goes out and
        // meets the network's fault. What follows it fails, and the sender cannot look up what
        // happened.
        if (line === 'broken') throw new TypeError('Failed to fetch')
        if (line === 'breaks' && url.endsWith('/transfer')) line = 'broken'
        return fetch(url, init)
      },
    })
    network.fault('reader', { ...fault, only: '/transfer', times: 1 })
    await expect(flaky.send(key, bob, 0.1)).rejects.toMatchObject({ code: 'outcome-unknown' })
    line = 'whole'
    // Sets the clock to a fixed time: 23 hours are 82,800,000 milliseconds ahead.
    vi.spyOn(Date, 'now').mockReturnValue(Date.now() + hours * 3_600_000)
    // This repeat settles the open transfer, whether by finding it or by sending it, so Bob is 0.1
    // up in all four cases. The one after it is a new payment and adds another 0.1.
    await flaky.send(key, bob, 0.1)
    expect(await dollarsOf(bob)).toBeCloseTo(before + 0.1, 5)
    await flaky.send(key, bob, 0.1)
    expect(await dollarsOf(bob)).toBeCloseTo(before + 0.2, 5)
  },
)

test.each([
  ['went', [], 1],
  ['was not sent after all', ['FAILED'], 2],
])('repeating a transfer that MNEE is still sending pays only once: it %s', async (_, ends, transfers) => {
  // The clock moves only when the code sleeps, so a long wait for a ticket ends at once in real
  // time.
  let time = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => time)
  const handedIn = vi.spyOn(network.mnee, 'transfer')
  const statuses: string[] = []
  let isSlow = true
  const slow = new Mnee(hosts.reader, {
    sleep: async (ms) => {
      time += ms
    },
    fetcher: async (url, init) => {
      // While it is slow, a ticket is told as BROADCASTING. Later the listed statuses are used up
      // one by one, and when none is left the network's own answer comes through.
      const status = url.includes('/ticket/') && (isSlow ? 'BROADCASTING' : statuses.shift())
      return status ? Response.json({ status }) : fetch(url, init)
    },
  })
  expect(await slow.send(key, bob, 0.1)).toMatchObject({ txid: null })
  // The first transfer is still open, so the repeat must not hand in another: the count stays at
  // 1.
  await expect(slow.send(key, bob, 0.1)).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(handedIn).toHaveBeenCalledTimes(1)
  isSlow = false
  statuses.push(...ends)
  expect(await slow.send(key, bob, 0.1)).toMatchObject({ txid: expect.any(String) })
  // A ticket that FAILED allows a second transfer, which makes 2. Otherwise the first one is found
  // and it stays at 1. The send after that is a new payment, and so adds one in either case.
  expect(handedIn).toHaveBeenCalledTimes(transfers)
  await slow.send(key, bob, 0.1)
  expect(handedIn).toHaveBeenCalledTimes(transfers + 1)
})

/** The dollars of an app that was just opened. */
async function openApp(options: ConstructorParameters<typeof Mnee>[1]): Promise<Mnee> {
  // Importing again after this gives modules without memory of earlier transfers, while the local
  // storage stays, as when an app is closed and opened.
  vi.resetModules()
  const [{ Mnee: Next }, { setHosts: setNextHosts }] = await Promise.all([
    import('#chains/mnee/mnee.ts'),
    import('#common/hosts.ts'),
  ])
  // The fresh copy of the hosts module knows nothing of the first call to setHosts, so it has to
  // be told again.
  setNextHosts(network.hosts)
  return new Next(hosts.reader, { sleep: async () => {}, ...options })
}

/** An app that closes once its transfer has gone out, or before. */
const openClosingApp = (isHandedIn: boolean, closed: () => void) =>
  openApp({
    fetcher: async (url, init) => {
      if (!url.endsWith('/transfer')) return fetch(url, init)
      // With `isHandedIn` the network has taken the transfer before the app closes; without it the
      // request is never made.
      if (isHandedIn) await fetch(url, init)
      closed()
      // Never settles, so the send that waits for it neither returns nor fails, and code after it
      // does not run, as in an app that is gone.
      return new Promise(() => {})
    },
  })

test.each([
  ['went', 0.35, true],
  ['went, and took all there was', 5.999, true],
  ['never arrived', 0.35, false],
])('repeating a transfer during which the app closed pays only once: it %s', async (_, dollars, went) => {
  const before = await dollarsOf(bob)
  const closed = vi.fn()
  // Not awaited, since this send never ends. The test goes on when `closed` has been called.
  void (await openClosingApp(went, closed)).send(key, bob, dollars)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled())
  const next = await openApp({})
  const sent = await next.send(key, bob, dollars)
  // The result has `before` when the transfer was found to have gone earlier, and lacks it when it
  // was sent just now.
  expect('before' in sent).toBe(went)
  expect(await dollarsOf(bob)).toBeCloseTo(before + dollars, 5)
  // After 5.999 and the fee the purse is empty, so there is nothing for a second payment.
  if (dollars > 1) return
  await next.send(key, bob, dollars)
  expect(await dollarsOf(bob)).toBeCloseTo(before + 2 * dollars, 5)
})

test('repeating a transfer pays only once if the app closed while MNEE was still sending it', async () => {
  const handedIn = vi.spyOn(network.mnee, 'transfer')
  // With no time to wait, the app gives up on the ticket at once: the transfer is handed in, but
  // its txid is not known yet.
  expect(await (await openApp({ waitMs: 0 })).send(key, bob, 0.35)).toMatchObject({ txid: null })
  const next = await openApp({})
  expect(await next.send(key, bob, 0.35)).toMatchObject({ txid: expect.any(String), before: expect.any(Number) })
  expect(handedIn).toHaveBeenCalledTimes(1)
  await next.send(key, bob, 0.35)
  expect(handedIn).toHaveBeenCalledTimes(2)
})

test('a transfer that never arrived before the app closed is not called sent because later ones took its coins', async () => {
  const before = await dollarsOf(bob)
  const closed = vi.fn()
  void (await openClosingApp(false, closed)).send(key, bob, 0.45)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled())
  // The first of these needs 5.001, more than the coins of 3 and 2 hold, so it takes all three and
  // with them those of the lost transfer. It leaves 0.999, the second leaves 0.498, and that is
  // enough for the 0.451 of the repeat.
  for (const dollars of [5, 0.5]) await (await openApp({})).send(key, carol, dollars)
  expect(await (await openApp({})).send(key, bob, 0.45)).not.toHaveProperty('before')
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.45, 5)
})

test('a transfer that went before the app closed is not paid again, even if a later one wanted to use its coins', async () => {
  const before = await dollarsOf(bob)
  const coins = network.mnee.heldBy(own)
  const closed = vi.fn()
  void (await openClosingApp(true, closed)).send(key, bob, 0.45)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled())
  const next = await openApp({})
  // The service goes on listing the coins as they were before the transfer, as one that lags
  // behind would.
  const lagging = vi.spyOn(network.mnee, 'heldBy').mockReturnValue(coins)
  await expect(next.send(key, carol, 0.5)).rejects.toMatchObject({ code: 'outcome-unknown' })
  // Nobody can say yet whose coins they are.
  await expect(next.send(key, bob, 0.45)).rejects.toMatchObject({ code: 'outcome-unknown' })
  lagging.mockRestore()
  // With the true list back, the transfer is found, and Bob is paid once.
  expect(await next.send(key, bob, 0.45)).toHaveProperty('before')
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.45, 5)
})

test('while nobody knows what became of a transfer, repeating it pays nothing, and it is found once MNEE answers', async () => {
  const start = Date.now()
  const clock = vi.spyOn(Date, 'now')
  const closed = vi.fn()
  const before = await dollarsOf(bob)
  void (await openClosingApp(true, closed)).send(key, bob, 0.15)
  await vi.waitFor(() => expect(closed).toHaveBeenCalled())
  // Only the list of coins and the transfer fail; the rest of the service answers, so the app is
  // not simply without a connection.
  const isAbout = (url: string) => url.endsWith('/utxos') || url.endsWith('/transfer')
  let isDown = true
  const next = await openApp({
    fetcher: async (url, init) => (isDown && isAbout(url) ? Promise.reject(new TypeError()) : fetch(url, init)),
  })
  const pressAt = (minutes: number) => {
    clock.mockReturnValue(start + minutes * 60_000)
    // Turns a failure into its code, so that failures and results can be compared in the same way.
    return next.send(key, bob, 0.15).catch(({ code }: Failure) => code)
  }
  // Even 20 minutes without word must not turn the open transfer into one that may be sent again.
  expect([await pressAt(1), await pressAt(20)]).toEqual(['outcome-unknown', 'outcome-unknown'])
  isDown = false
  expect(await pressAt(21)).toHaveProperty('before')
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.15, 5)
})

test('a transfer that is refused because it was handed in twice is not called failed, and is paid only once', async () => {
  const before = await dollarsOf(bob)
  // Kept before the spy takes its place, so that both calls below reach the real method.
  const transfer = network.mnee.transfer.bind(network.mnee)
  vi.spyOn(network.mnee, 'transfer').mockImplementationOnce((raw) => {
    transfer(raw)
    // The first call has gone through, yet the caller hears the outcome of this second one, a
    // refusal.
    return transfer(raw)
  })
  await expect(mnee.send(key, bob, 0.15)).rejects.toMatchObject({ code: 'outcome-unknown' })
  await mnee.send(key, bob, 0.15)
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.15, 5)
})

test('a transfer that MNEE refuses at once, because it already has it, is paid only once', async () => {
  const before = await dollarsOf(bob)
  let isFirst = true
  const twice = new Mnee(hosts.reader, {
    sleep: async () => {},
    fetcher: async (url, init) => {
      // The transfer really arrives; its answer is then swapped for a refusal. Only the first is
      // treated so, and the repeat gets true answers.
      const answer = await fetch(url, init)
      if (!url.endsWith('/transfer') || !isFirst) return answer
      isFirst = false
      return Response.json({ error: 'txn-mempool-conflict' }, { status: 400 })
    },
  })
  await expect(twice.send(key, bob, 0.15)).rejects.toMatchObject({ code: 'outcome-unknown' })
  await twice.send(key, bob, 0.15)
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.15, 5)
})

test('a transfer that never arrived is not called sent because a later one took its coins', async () => {
  const before = await dollarsOf(bob)
  network.fault('reader', { drop: true, only: '/transfer', times: 1 })
  await expect(mnee.send(key, bob, 0.25)).rejects.toMatchObject({ code: 'outcome-unknown' })
  // Until HEARD_MS has passed, the lost transfer might still arrive, so another one that wants its
  // coins is held off.
  await expect(mnee.send(key, bob, 0.3)).rejects.toMatchObject({ code: 'busy' })
  vi.spyOn(Date, 'now').mockReturnValue(Date.now() + HEARD_MS)
  await mnee.send(key, bob, 0.3)
  network.fault('reader', { loseAnswer: true, only: '/transfer', times: 1 })
  // Its answer is lost as well, and the old coins are gone through the payment of 0.3. Even so it
  // must be sent, not taken for the earlier one: 0.3 + 0.25 = 0.55.
  await mnee.send(key, bob, 0.25)
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.55, 5)
})

test('a transfer whose coins another phone took is not called sent, and goes when the user repeats it', async () => {
  const before = await dollarsOf(bob)
  vi.resetModules()
  // A module of its own shares no memory with the first, and so plays the other phone on the same
  // key.
  const other = new (await import('#chains/mnee/mnee.ts')).Mnee(hosts.reader, { sleep: async () => {} })
  let isFirst = true
  const slower = new Mnee(hosts.reader, {
    sleep: async () => {},
    fetcher: async (url, init) => {
      if (url.endsWith('/transfer') && isFirst) {
        isFirst = false
        // The other payment goes through just before this transfer leaves, so the coins that it
        // was built with are already spent when it arrives.
        await other.send(key, carol, 0.5)
      }
      return fetch(url, init)
    },
  })
  await expect(slower.send(key, bob, 0.25)).rejects.toMatchObject({ code: 'outcome-unknown' })
  expect(await slower.send(key, bob, 0.25)).toMatchObject({ txid: expect.any(String) })
  expect(await dollarsOf(bob)).toBeCloseTo(before + 0.25, 5)
})

test('after a lost answer, only a few of the coins in a full purse are read', async () => {
  // With the three from the start this makes 23 coins, far above the 4 reads that the test allows.
  for (let n = 0; n < 20; n++) network.mnee.issue(own, mneeToAtomic(0.1))
  const read = vi.fn()
  const watched = new Mnee(hosts.reader, {
    sleep: async () => {},
    fetcher: (url, init) => {
      if (url.includes('/tx/')) read(url)
      return fetch(url, init)
    },
  })
  network.fault('reader', { loseAnswer: true, only: '/transfer', times: 1 })
  await watched.send(key, bob, 2.5)
  expect(read.mock.calls.length).toBeLessThan(5)
})

test('thousands of tiny amounts from a stranger neither stop a payment of dollars, nor make the note about it long', async () => {
  // Each crumb is 1 unit, 0.00001 dollars. Their numbers follow from page and position, so no two
  // are the same coin.
  const CRUMB_PAGES = 50
  const crumb = (vout: number) => ({
    txid: 'ab'.repeat(32),
    vout,
    data: { bsv21: { id: MNEE_TOKEN_ID, op: 'transfer', amt: 1 } },
  })
  const flooded = new Mnee(hosts.reader, {
    sleep: async () => {},
    fetcher: async (url, init) => {
      if (!url.endsWith('/utxos')) return fetch(url, init)
      const { page, size, ...asked } = JSON.parse(String(init?.body))
      if (page <= CRUMB_PAGES) return Response.json(Array.from({ length: size }, (_, at) => crumb(page * size + at)))
      // The true coins come after the crumbs: page 51 is asked of the network as page 1.
      return fetch(url, { ...init, body: JSON.stringify({ ...asked, size, page: page - CRUMB_PAGES }) })
    },
  })
  expect(await flooded.send(key, bob, 2.5)).toMatchObject({ status: 'SUCCESS', amount: 250_000 })
  // Not all the pages may have been read, so the refusal must not claim that these are all the
  // dollars there are.
  await expect(flooded.send(key, bob, 100)).rejects.toThrow('You may hold more')
  network.fault('reader', { drop: true, only: '/transfer' })
  await expect(flooded.send(key, bob, 0.1)).rejects.toMatchObject({ code: 'outcome-unknown' })
  // A txid has 64 characters, so a note that listed thousands of coins could not stay below 5,000.
  expect(localStorage.getItem('quenrix.chains.begun.v1')?.length).toBeLessThan(5_000)
})

test('without a connection a transfer counts as not sent, and the user need not look first', async () => {
  // The fault is not limited to the transfer, so the attempt fails before anything could have gone
  // out, and `busy` is enough.
  network.fault('reader', { drop: true })
  await expect(mnee.send(key, bob, 0.2)).rejects.toMatchObject({ code: 'busy' })
})

test('a balance that cannot be read is not shown as nothing', async () => {
  // The status is 200, so only the text shows that this is no list of coins.
  network.fault('reader', { refuse: { status: 200, text: '<html>Back soon</html>' }, times: 1 })
  await expect(readMneeBalances([own])).rejects.toMatchObject({ code: 'busy' })
})

test('a transfer does not count as sent because a list of coins breaks off', async () => {
  let lost = false
  const flaky = new Mnee(hosts.reader, {
    sleep: async () => {},
    fetcher: async (url, init) => {
      if (lost) return new Response('[{"txid":"')
      // The transfer sets the flag and fails in the same call. Requests after it get a list that
      // stops in the middle, which must not be read as a list without the coins.
      lost = url.endsWith('/transfer')
      if (lost) throw new TypeError('Failed to fetch')
      return fetch(url, init)
    },
  })
  await expect(flaky.send(key, bob, 0.1)).rejects.toMatchObject({ code: 'outcome-unknown' })
})

// For 900 dollars the fee is 0.01, not the 0.001 of small amounts. The second amount rounds to 0
// units.
test.each([
  [bob, 900, "Not enough MNEE: 6 here, 900.01 needed with MNEE's fee."],
  [bob, 0.000004, 'Choose an amount: at least 0.00001 MNEE.'],
  ['0xabc', 1, 'Send MNEE to a Bitcoin SV address (it starts with a 1).'],
])('sending %s %f dollars is refused', async (to, dollars, why) =>
  expect(mnee.send(key, to, dollars)).rejects.toThrow(why),
)

test('a transfer that MNEE refuses says why, and costs nothing', async () => {
  const { config } = network.mnee
  const { feeAddress } = config
  const before = await dollarsOf(own)
  Object.assign(config, { feeAddress: bob })
  await expect(new Mnee(hosts.reader).send(key, carol, 0.1)).rejects.toThrow(
    'MNEE did not send it: The fee is missing.',
  )
  // The network's config is changed in place and shared by all the tests, so it is put back.
  Object.assign(config, { feeAddress })
  expect(await dollarsOf(own)).toBe(before)
})

// What the service claims about a coin is checked against its transaction: one pays BSV and no
// dollars, the other holds at least 100,000 units where 201 are claimed.
test.each([
  ['a coin of BSV', () => ({ ...network.main.pay(own, 50_000), vout: 0 }), 900_000],
  ['a coin of more dollars', () => network.mnee.heldBy(own)[0], 1],
] as const)('a coin that is not what the service says is not signed: %s', async (_, coin, units) => {
  const { txid = '', vout = 0 } = coin() ?? {}
  // The 200 units on top leave room for the fee, so the send does not stop for want of dollars
  // before it looks at the coin.
  const held = vi.spyOn(network.mnee, 'heldBy').mockReturnValue([{ txid, vout, address: own, units: units + 200 }])
  await expect(mnee.send(key, bob, units / 100_000)).rejects.toThrow("a coin's transaction that is not it")
  held.mockRestore()
})

test("a transfer with a fee far above MNEE's own is not signed", async () => {
  const { config } = network.mnee
  const { fees } = config
  // This fee applies to all usual amounts. With 0.5 it makes 5.5 of the 6 dollars held, so it is
  // the size of the fee that stops the transfer and not an empty purse.
  Object.assign(config, { fees: [{ min: 0, max: 9e15, fee: mneeToAtomic(5) }] })
  await expect(new Mnee(hosts.reader).send(key, bob, 0.5)).rejects.toThrow('a fee of 5 MNEE')
  Object.assign(config, { fees })
  expect(await dollarsOf(own)).toBe(6)
})

test('a config of another token is refused', async () => {
  const { config } = network.mnee
  const { tokenId } = config
  // Has the shape of a token id, 64 hex digits and an output number, so it is refused for being
  // another token and not for being malformed.
  Object.assign(config, { tokenId: `${'ab'.repeat(32)}_0` })
  await expect(new Mnee(hosts.reader).send(key, bob, 0.1)).rejects.toThrow("a config that is not MNEE's")
  Object.assign(config, { tokenId })
})
