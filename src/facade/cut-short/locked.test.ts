// Somebody locks the wallet while they pay, or brings another one to the front, and then presses again. That must be
// one payment, made by the wallet that was asked.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { Network } from '../../../network/open.ts'
import { genuineRecords } from '../../../network/services/reader/records/index.ts'
import { killedAt, lockedAt, metAt, openApp, PASSWORD } from '../../../test/killable-app.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import type { Town, Wish } from '../wishes/town.testing.ts'
import { addAnother, pressBesideAnother } from './another.testing.ts'
import { MORE_KINDS } from './more-wishes.testing.ts'
import { closeTown, openRichTown, passTime, show } from './rich-town.testing.ts'

/**
 * These tests press for one payment several times, disturb it in between by a lock, a lost answer,
 * a crash or another wallet, and then count what arrived. `wishFor` or the tables of wishes supply
 * `press` and `came`. The helpers set the disturbance up around a single press and undo it before
 * they return. All tests share one town and one network, so a fault or a lock that is left behind
 * would reach the next press and the next test.
 */
let town: Town
let network: Network

beforeAll(async () => {
  town = await openRichTown()
  network = town.network
}, 300_000)
afterAll(() => closeTown(town))

/**
 * An unknown name gives undefined here, and the error then ends the test. Without it, a misspelt
 * name would only show up later, as a confusing failure.
 */
const wishFor = async (name: string, id: number): Promise<Wish> => {
  const wish = await KINDS[name]?.(town, id)
  if (!wish) throw new Error(`Nobody ${name}.`)
  await show(town)
  return wish
}

const MINERS = ['arc', 'explorer', 'policy-arc']
const RELAYS = ['reader', 'fallback-reader']

/** Presses while the miners take the payment, but every answer about it gets lost. */
async function pressUnanswered({ press }: Wish): Promise<void> {
  for (const name of MINERS) network.fault(name, { loseAnswer: true })
  // Only the relay route is dropped. The readers still answer everything else, so the wish can do
  // its other lookups and fails for no other reason than the payment.
  for (const name of RELAYS) network.fault(name, { drop: true, only: '/api/relay' })
  // The press must report an unknown outcome. Were it to report a refusal, users would believe
  // that nothing was paid.
  await expect(press()).rejects.toMatchObject({ code: 'outcome-unknown' })
  for (const name of [...MINERS, ...RELAYS]) network.fault(name, null)
}

/** Presses, and the wallet is locked just as it is asked to pay. */
async function pressAndLock({ press }: Wish): Promise<void> {
  const { Failure } = await import('#common/errors.ts')
  const { wallet } = window.quenrix
  const { send, payScripts } = wallet
  const refuse = () => Promise.reject(new Failure('locked', 'The wallet is locked.'))
  // The methods are replaced on the wallet object itself, so code that already holds this object
  // gets the refusal too.
  Object.assign(wallet, { send: refuse, payScripts: refuse })
  await expect(press()).rejects.toMatchObject({ code: 'locked' })
  // Without this, the third press would be refused as well, and nothing would show whether the app
  // still finds the first payment.
  Object.assign(wallet, { send, payScripts })
}

test.each(['tips a person', 'books an ad', 'bets'])(
  '%s once, though the first answer was lost and a lock ended the second try',
  async (name) => {
    const wish = await wishFor(name, 810_000)
    await pressUnanswered(wish)
    passTime(5_000)
    await pressAndLock(wish)
    passTime(5_000)
    await wish.press()
    await show(town)
    // Of three presses, the first reached the miners and the second was refused. A count of 2
    // would mean that the third paid anew, and 0 that the first payment was forgotten.
    expect(await wish.came()).toBe(1)
  },
)

test.each([
  ['buys in escrow', 'morvik-order', '/api/chat/dm'],
  ['pays another year of a name', 'morvik-renew', '/api/index'],
])(
  '%s once, though the wallet is locked after the payment left and before others were told of it',
  async (name, record, told) => {
    const wish = await wishFor(name, 820_000)
    const paid = () => genuineRecords(network.main, record).length
    const before = paid()
    // The delay holds up the step in which others are told of the payment. That leaves time to
    // lock the wallet before this step is answered.
    for (const name of RELAYS) network.fault(name, { delay: 1_500, only: told })
    // This is not awaited yet, because the lock has to come while the press is still running.
    const first = wish.press()
    await vi.waitFor(() => expect(paid()).toBe(before + 1), 20_000)
    // The record on chain is not enough. The list of leaving payments must be empty again too, or
    // the lock would hit the payment itself and not what follows it.
    await vi.waitFor(() => expect(localStorage.getItem('quenrix.wallet.leaving.v1')).toBe('[]'), 20_000)
    await window.quenrix.vault.lock()
    await window.quenrix.vault.unlock(PASSWORD)
    // The first press may end either way. It must have ended before the faults are cleared, or its
    // late requests would mix with those of the second press.
    await first.catch(() => {})
    for (const name of RELAYS) network.fault(name, null)
    passTime(5_000)
    // Some wishes fail here, and say that the payment went out.
    await wish.press().catch(() => {})
    expect(paid()).toBe(before + 1)
  },
)

test.each([
  ['adds to a pool', '/api/pool'],
  ['asks a question', '/api/arbiters'],
  ['takes a name in a board', '/api/records/prepare'],
  ['puts up a new version of a site', 'quenrix.sites.signed.v1'],
  ['locks deeds', '/party/locks'],
])('%s with the wallet that was asked, though the user switches to another one meanwhile', async (name, place) => {
  const wish = await { ...KINDS, ...MORE_KINDS }[name]?.(town, 830_000)
  if (!wish) throw new Error(`Nobody ${name}.`)
  await show(town)
  const before = await wish.came()
  const { heard, parts } = await pressBesideAnother(network, wish, place)
  // If the press never got to this place, the other wallet was not brought in where the test wants
  // it, and a count of 1 would prove nothing.
  expect(heard).toContain(place)
  expect([parts, (await wish.came()) - before]).toEqual([[], 1])
})

/** Locks the wallet at a step of the work. The service only answers that step once the wallet is locked. */
async function lockAt(place: string, work: () => Promise<unknown>): Promise<void> {
  const isLocked = async () => expect((await window.quenrix.vault.status()).unlocked).toBe(false)
  // `begin` stores the promise of the work here, so that `lockAt` can wait for the work even after
  // `lockedAt` has returned.
  let ended: Promise<unknown> = Promise.resolve()
  const begin = () => {
    ended = work()
    return ended
  }
  // `vi.waitFor` starts to poll as soon as the arguments are evaluated, so its 20 seconds include
  // the time that the work takes to get to this step.
  expect(await lockedAt(place, begin, vi.waitFor(isLocked, 20_000))).toContain(place)
  // The unlock has to wait for the work to end. Otherwise the rest of the work would run with an
  // open wallet, and the lock would have disturbed only one step.
  await ended
  await window.quenrix.vault.unlock(PASSWORD)
}

/**
 * This takes the same arguments as `lockAt`, so the table below can pass either as `disturb`.
 */
async function comeBetween(place: string, work: () => Promise<unknown>): Promise<void> {
  const another = await addAnother(network)
  expect(await metAt(place, another.comes, work)).toContain(place)
  await another.goes()
}

test.each([
  ['a lock ended the next press', lockAt, '/hex'],
  ['a lock hid the answer to the next press', lockAt, 'arc/v1/tx'],
  ['another wallet came to the front at the next press', comeBetween, '/hex'],
])('puts up a site once and keeps it, though the app ended and %s', async (_, disturb, place) => {
  const wish = await MORE_KINDS['puts up a site']?.(town, 0)
  if (!wish) throw new Error('Nobody puts up a site.')
  await show(town)
  const kept = async () => {
    const { listOwnSites } = await import('#people/sites/store/own-sites.ts')
    // Only sites with an `entry` count as kept.
    return (await listOwnSites('site')).filter(({ entry }) => entry).length
  }
  const before = [await wish.came(), await kept()]
  await killedAt('arc/v1/tx', 'answered', wish.press)
  await openApp(network)
  // The services don't know the payment yet.
  const lagging = { reader: '/api/rawtx/', 'fallback-reader': '/api/rawtx/', explorer: '/hex' }
  for (const [name, only] of Object.entries(lagging)) network.fault(name, { refuse: { status: 404 }, only })
  // The second press may fail, and that is swallowed here. `lockAt` awaits the work, so a
  // rejection would end the test before the third press.
  await disturb(place, () => wish.press().catch(() => {}))
  for (const name of Object.keys(lagging)) network.fault(name, null)
  passTime(5_000)
  await expect(wish.press()).rejects.toThrow('Nothing was paid now')
  // Both counts go up by exactly one over three presses: from [2, 1], say, to [3, 2]. This catches
  // a second payment as well as a site that is paid for but missing from the user's own list.
  expect([await wish.came(), await kept()]).toEqual(before.map((count) => count + 1))
})
