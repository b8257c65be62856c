// The phone ends the app in the middle of a page's payment. The page hears nothing of it, and asks for the same again.
import '../../../test/killable-app.ts'
import { Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { listen } from '#common/events.ts'
import type { Quenrix } from '#common/types/facade.ts'
import { paidTo, stranger } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../../network/open.ts'
import { firstApp, killedAt, lockedAt, openApp, PASSWORD } from '../../../test/killable-app.ts'
import { loseAnswers } from './app-wallet.testing.ts'

const SITE = 'shop.example'
let network: Network
let app: Quenrix
/**
 * The payee of the current test. A fresh address before each test means that the sums checked at
 * it count this test's payments alone.
 */
let to = ''

beforeAll(async () => {
  ;({ network, app } = await firstApp())
  const { address } = await app.wallet.identityAddress()
  // Eight separate coins rather than one big one, so that a payment can still find a coin while
  // others are set aside or tied up in a payment that was cut short.
  for (let coins = 0; coins < 8; coins++) network.main.pay(address, 200_000)
  await readChain()
  await app.brc100.trustApp(SITE, 1_000_000)
})
// Besides the new payee, a test starts with the payments of the one before it mined and the wallet
// up to date with them.
beforeEach(async () => {
  to = await stranger()
  await readChain()
})
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

/**
 * Mines first and refreshes second: the other way round, the wallet would not see what was just
 * mined.
 */
async function readChain() {
  network.main.mine()
  await app.wallet.refresh()
}

/** Makes every service miss the payments that the miners have, until the returned function is called. */
function missPayments(): () => void {
  // Maps each service to the part of its addresses that is refused, so its other requests still
  // get through. A 404 says that the payment is unknown there, which is harder to tell from a
  // payment never sent than a service that can't be reached.
  const services = { reader: '/api/rawtx/', 'fallback-reader': '/api/rawtx/', explorer: '/hex' }
  for (const [name, only] of Object.entries(services)) network.fault(name, { refuse: { status: 404 }, only })
  return () => {
    for (const name of Object.keys(services)) network.fault(name, null)
  }
}

// biome-ignore lint/suspicious/noExplicitAny: pages take what they get.
type Answer = any
/**
 * The calls that the page makes. Each call imports the wallet's code again, because a restart of the app replaces it.
 */
const asks = {
  // The payee is read at the time of the call, so within one test repeated calls ask for exactly
  // the same payment. This is what makes a second call look like a page that asks again. The
  // optional function tells whether the page is still there to hear the answer.
  async createAction(isThere?: () => boolean): Promise<Answer> {
    const { callAppWallet } = await import('./calls.ts')
    const outputs = [{ lockingScript: toHex(p2pkhScript(to)), satoshis: 5_000 }]
    return callAppWallet('createAction', { description: 'Tea', outputs }, SITE, isThere)
  },
  async sendBsv(isThere?: () => boolean, payee: object = { address: to }): Promise<Answer> {
    const { callYours } = await import('./calls.ts')
    return callYours('sendBsv', [{ ...payee, satoshis: 5_000 }], SITE, isThere)
  },
}

/** Sets coins aside until the app restarts, so that payments before and after that take different coins. */
async function holdBackCoins() {
  const { callAppWallet } = await import('./calls.ts')
  // The action is built but not sent. It pays nothing to the test's payee, so the sums checked
  // there stay unaffected.
  const outputs = [{ lockingScript: '006a0168', satoshis: 0 }]
  await callAppWallet('createAction', { outputs, options: { noSend: true } }, SITE)
}

// Both ways for a page to pay have to keep the same promises, so the whole group runs once for
// each of them.
describe.each(['createAction', 'sendBsv'] as const)('%s', (method) => {
  test.each([
    ['before the miners hear of it', 'asking', 0],
    ['while the miners answer', 'answered', 5_000],
  ] as const)('a payment cut short %s is made once, and its page hears of it', async (_, when, paidBefore) => {
    // Killed at "asking", the payee has 0 and the repeated call has to make the payment. Killed at
    // "answered", the payee has 5,000 already and the repeated call may only report it. Either
    // way, the sum after it is 5,000.
    await killedAt('arc/v1/tx', when, () => asks[method]())
    expect(paidTo(network, to)).toBe(paidBefore)
    app = await openApp(network)
    await readChain()
    const { txid } = await asks[method]()
    expect([paidTo(network, to), network.main.tx(txid)?.txid]).toEqual([5_000, txid])
    // The page has its answer by now, so asking again makes a second payment.
    expect((await asks[method]()).txid).not.toBe(txid)
    expect(paidTo(network, to)).toBe(10_000)
  })

  test.each([
    ['', async () => {}],
    [', and its coins are known to be spent', readChain],
  ])('a payment that was cut short is made once while the services lag behind the miners%s', async (_, look) => {
    await killedAt('arc/v1/tx', 'answered', () => asks[method]())
    app = await openApp(network)
    await look()
    const found = missPayments()
    // If the payment is made again, it may be the very same transaction, which pays only once.
    const isAnswered = await asks[method]().then(
      () => true,
      () => false,
    )
    found()
    expect(paidTo(network, to)).toBe(5_000)
    await readChain()
    // Asks again only if the page was refused before. Once it has an answer, another call would
    // rightly count as a new payment and bring the sum to 10,000.
    if (!isAnswered) await asks[method]()
    expect(paidTo(network, to)).toBe(5_000)
  })

  test('a payment that was cut short is made once, even if other coins could pay for it by then', async () => {
    // This has to come before the crash. The first payment must then take other coins, and the
    // restart frees those set aside here. A second payment from the freed coins would not conflict
    // with the first, so the miners would accept both.
    await holdBackCoins()
    await killedAt('arc/v1/tx', 'answered', () => asks[method]())
    app = await openApp(network)
    const found = missPayments()
    await asks[method]().catch(() => {})
    found()
    expect(paidTo(network, to)).toBe(5_000)
  })

  test('a payment is made once, though its user locked the wallet before the answer came', async () => {
    // A placeholder until the promise below puts its own resolve function here. That happens at
    // once, while the promise is being created, so the later call releases the answer.
    let answer = () => {}
    const late = new Promise<void>((resolve) => {
      answer = resolve
    })
    await lockedAt('arc/v1/tx', () => asks[method]().catch(() => {}), late)
    await app.vault.unlock(PASSWORD)
    // The page asks again before the late answer is let go, so the new call has to cope with a
    // first payment whose outcome is still open. Releasing the answer first would test a simpler
    // case.
    const again = asks[method]()
    answer()
    const { txid } = await again
    expect([paidTo(network, to), network.main.tx(txid)?.txid]).toEqual([5_000, txid])
  })

  test('a payment that was cut short before it left is shown at the next start, and only leaves if its site may pay again', async () => {
    await killedAt('arc/v1/tx', 'asking', () => asks[method]())
    app = await openApp(network)
    expect((await app.wallet.state()).cutShort).toMatchObject([{ sent: 5_000 }])
    // Imported after the restart, because the session loaded before it belongs to the app that
    // ended. A spy on that one would see none of the new calls.
    const { session } = await import('../session.ts')
    const ask = vi.spyOn(session.permissions as NonNullable<typeof session.permissions>, 'require')
    // Declines one request. The payment must then stay where it is, with 0 at the payee, and still
    // be there for the next call to send once the spy is gone.
    ask.mockRejectedValueOnce(new Error('declined'))
    await expect(asks[method]()).rejects.toThrow('declined')
    expect(paidTo(network, to)).toBe(0)
    ask.mockRestore()
    await asks[method]()
    expect(paidTo(network, to)).toBe(5_000)
    expect((await app.wallet.state()).cutShort).toBeUndefined()
  })

  test('if a page asks twice at once after a crash, each answer names a payment of its own', async () => {
    await killedAt('arc/v1/tx', 'asking', () => asks[method]())
    app = await openApp(network)
    const answers = await Promise.allSettled([asks[method](), asks[method]()])
    // Keeps the transaction ids of the calls that succeeded, as one of the two may be refused.
    // With two answers, there must be two different ids and 10,000 at the payee; with one answer,
    // one id and 5,000.
    const told = answers.flatMap((one) => (one.status === 'fulfilled' ? one.value.txid : []))
    expect([told.length, paidTo(network, to)]).toEqual([new Set(told).size, 5_000 * told.length])
  })

  test('a payment that is cut short when it is sent again is still made only once', async () => {
    // The miners get the payment but their answer is lost, and the readers can't be asked about it
    // either. So the wallet can't find out whether the payment went out, and has to say so to the
    // page.
    for (const name of ['arc', 'explorer']) network.fault(name, { loseAnswer: true })
    for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
    await expect(asks[method]()).rejects.toThrow('you only pay once')
    for (const name of ['arc', 'explorer', 'reader', 'fallback-reader']) network.fault(name, null)
    // The second call sends the payment again and is cut short in turn. The third call, after the
    // restart, must still end with 5,000 at the payee.
    await killedAt('arc/v1/tx', 'answered', () => asks[method]())
    app = await openApp(network)
    await readChain()
    await asks[method]()
    expect(paidTo(network, to)).toBe(5_000)
  })

  test('if a page is reloaded while its payment is on the way, asking again returns that payment', async () => {
    network.fault('arc', { delay: 50 })
    // The page counts as gone from the moment the payee is paid. As the answer takes a while
    // longer, it arrives when nobody is there to hear it.
    const first = asks[method](() => paidTo(network, to) === 0)
    await vi.waitFor(() => expect(paidTo(network, to)).toBe(5_000))
    // Now the page asks for two payments.
    const [one, other] = await Promise.all([asks[method](), asks[method]()])
    network.fault('arc', null)
    // Either of the two calls may pick up the first payment, so the order is left open. The other
    // one makes a new payment: 5,000 and 5,000 give the 10,000 below.
    expect([one.txid, other.txid]).toContain((await first).txid)
    expect([one.txid === other.txid, paidTo(network, to)]).toEqual([false, 10_000])
  })

  test('no payment is made while the device has no room to note it', async () => {
    const before = (await app.wallet.state()).totalSatoshis
    // Writing fails as it does when the browser's storage is full. A payment that can't be noted
    // could not be recognized after a crash, so it has to be refused before it is sent.
    const isFull = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
      throw new Error('QuotaExceededError')
    })
    await expect(asks[method]()).rejects.toThrow('no room left')
    isFull.mockRestore()
    const { requireWallet } = await import('../session.ts')
    // A refused payment must leave nothing behind: nothing paid, nothing prepared, and by the next
    // check no coins missing from the total. Otherwise the last call of this test might lack
    // coins.
    expect([paidTo(network, to), requireWallet().prepared.size]).toEqual([0, 0])
    expect((await app.wallet.state()).totalSatoshis).toBe(before)
    await asks[method]()
    expect(paidTo(network, to)).toBe(5_000)
  })
})

test('the app shows that a page is being paid, and tells users who have left the page that it was paid', async () => {
  const told: string[] = []
  const ends = [
    listen('quenrix:paying', () => told.push('paying')),
    listen('quenrix:told', ({ text }) => told.push(text)),
  ]
  await asks.createAction(() => paidTo(network, to) === 0)
  for (const end of ends) end()
  // The order matters too: both signals come before the text, which is meant for a user whose page
  // was gone by the time the payment had arrived.
  expect(told).toEqual(['paying', 'paying', expect.stringContaining('The site you left was paid.')])
})

describe('a payment that its page signs in two steps', () => {
  // The first call only prepares the payment and returns a reference, and the second one signs and
  // sends it. Running this again starts over with a new preparation, as a reloaded page would.
  const make = async () => {
    const { callAppWallet } = await import('./calls.ts')
    const outputs = [{ lockingScript: toHex(p2pkhScript(to)), satoshis: 5_000 }]
    const wish = { description: 'Tea', outputs, options: { signAndProcess: false } }
    const made = (await callAppWallet('createAction', wish, SITE)) as Answer
    return callAppWallet('signAction', { reference: made.signableTransaction.reference, spends: {} }, SITE)
  }

  test('is not made again before the page has heard that the first one went out', async () => {
    await killedAt('arc/v1/tx', 'answered', make)
    app = await openApp(network)
    await readChain()
    // The refusal is how the page hears of the first payment, so nothing more is paid here. After
    // that, the same wish counts as a new one and brings the sum to 10,000.
    await expect(make()).rejects.toThrow('went out after all')
    expect(paidTo(network, to)).toBe(5_000)
    await make()
    expect(paidTo(network, to)).toBe(10_000)
  })

  const killed = async () => {
    await killedAt('arc/v1/tx', 'answered', make)
    app = await openApp(network)
    await readChain()
  }
  // Unlike the case above, the app keeps running, so the wallet still has its own memory of the
  // payment but doesn't know its outcome.
  const unanswered = async () => {
    const found = loseAnswers(network, (await import('../session.ts')).requireWallet())
    await expect(make()).rejects.toMatchObject({ code: 'outcome-unknown' })
    found()
  }
  test.each([
    ['the app ended', killed],
    ['the answer was lost', unanswered],
  ])('is paid once, though %s and the services lag behind', async (_, begin) => {
    // Leaves the first payment to take other coins than these. In the case with the restart, they
    // are free again afterwards and could pay a second time without a conflict.
    await holdBackCoins()
    await begin()
    const found = missPayments()
    await make().catch(() => {})
    found()
    expect(paidTo(network, to)).toBe(5_000)
  })
})

test('if the app ends while it sends a payment that a page held back, the page still learns that it went out and how to spend it', async () => {
  const { callAppWallet } = await import('./calls.ts')
  // Notes that the page stores with its output. They are checked after the restart, because
  // without them the page could no longer tell how to spend it.
  const kept = { basket: 'notes', customInstructions: 'key 7' }
  const outputs = [{ lockingScript: toHex(p2pkhScript(to)), satoshis: 5_000, ...kept }]
  const held = (await callAppWallet('createAction', { outputs, options: { noSend: true } }, SITE)) as Answer
  const { txid } = held
  const sending = { options: { sendWith: [txid] } }
  await killedAt('arc/v1/tx', 'answered', () => callAppWallet('createAction', sending, SITE))
  app = await openApp(network)
  await readChain()
  // The function imported at the top of this test belongs to the app that ended, so the calls from
  // here on need the new one.
  const anew = (await import('./calls.ts')).callAppWallet
  // The answer "failed" would make the page pay again.
  expect(await anew('createAction', sending, SITE)).toMatchObject({ sendWithResults: [{ txid, status: 'unproven' }] })
  const { actions } = (await anew('listActions', {}, SITE)) as Answer
  expect(actions).toContainEqual(expect.objectContaining({ txid, status: 'unproven' }))
  const listing = { basket: 'notes', includeCustomInstructions: true }
  expect(await anew('listOutputs', listing, SITE)).toMatchObject({ outputs: [{ customInstructions: 'key 7' }] })
  // One id has the right form but was never made, the other isn't an id at all. Each gets its own
  // "failed" instead of making the whole call fail.
  const never = { options: { sendWith: ['ab'.repeat(32), 'x'] } }
  expect(await anew('createAction', never, SITE)).toMatchObject({
    sendWithResults: [{ status: 'failed' }, { status: 'failed' }],
  })
})

test('if a page pays a paymail, its host is told as soon as it can be reached', async () => {
  // The spy only records: requests still go through, so their real answers can be read below.
  const told = vi.spyOn(globalThis, 'fetch')
  // Collects the status of each request that brought a payment to the host, in the order they were
  // made. Calls and results share their index, which is how an address finds its answer.
  const answers = () =>
    Promise.all(
      told.mock.calls.flatMap(([asked], call) =>
        String(asked).endsWith('/raw') ? told.mock.results[call]?.value.then(({ status }: Response) => status) : [],
      ),
    )
  // Refuses just the delivery of the payment. The host's other answers still work, so the paymail
  // can be looked up and paid.
  network.fault('friends', { refuse: { status: 503 }, only: '/raw' })
  await asks.sendBsv(undefined, { paymail: 'dave@friends.example' })
  await vi.waitFor(async () => expect(await answers()).toEqual([503]))
  network.fault('friends', null)
  app = await openApp(network)
  const { paymailFor } = await import('../services/payment-clients.ts')
  // The first round delivers what was kept across the restart, and the second must find nothing
  // left to tell. A repeated delivery would show up as a third status after 503 and 200.
  for (let times = 0; times < 2; times++) await paymailFor().tellKept()
  expect(await answers()).toEqual([503, 200])
})

// This test comes last, because its payments are dated tomorrow.
test.each(['createAction', 'sendBsv'] as const)('a day after a crash, %s makes a new payment', async (method) => {
  await killedAt('arc/v1/tx', 'answered', () => asks[method]())
  const tomorrow = Date.now() + 25 * 3_600_000
  // The time is worked out before the clock is replaced and then stands still. It is set before
  // the app opens, so the restarted app sees a payment that is 25 hours old and pays anew: 5,000
  // and 5,000 make 10,000.
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => tomorrow)
  app = await openApp(network)
  await asks[method]()
  clock.mockRestore()
  expect(paidTo(network, to)).toBe(10_000)
})

test('a site is not told that its payment was taken if the wallet was locked in the meantime', async () => {
  const { callAppWallet } = await import('./calls.ts')
  const { address } = await app.wallet.identityAddress()
  const tx = Transaction.fromBinary([...network.main.pay(address, 2_000).raw]).toAtomicBEEF(true)
  const outputs = [{ outputIndex: 0, protocol: 'basket insertion', insertionRemittance: { basket: 'tea' } }]
  // Holds the page's call outside the function that starts it, so that its outcome can be checked
  // after the wallet was locked. An error is turned into a plain value, since a rejection that
  // nobody handles yet would fail the run.
  let heard: Promise<unknown> = Promise.resolve()
  const bring = () => {
    heard = callAppWallet('internalizeAction', { tx, outputs, description: 'Tea' }, SITE).catch((error) => error)
    return heard
  }
  const isLocked = async () => expect((await app.vault.status()).unlocked).toBe(false)
  // The answer about the transaction is held back until the vault reports that it is locked, for
  // at most 20 seconds. So the call goes on in a locked wallet, and must end with "locked" rather
  // than tell the site that its payment was taken.
  await lockedAt('/tx/hash/', bring, vi.waitFor(isLocked, 20_000))
  expect(await heard).toMatchObject({ code: 'locked' })
  await app.vault.unlock(PASSWORD)
})
