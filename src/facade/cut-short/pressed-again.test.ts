// Somebody presses, leaves while the miners take their time, comes back to a fresh button and presses again: that is
// one payment.
import '../../../test/killable-app.ts'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import type { Network } from '../../../network/open.ts'
import { fillDevice } from '../../../test/full-device.ts'
import { killedAt, metAt, openApp } from '../../../test/killable-app.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import { purseOf } from '../wishes/purse.testing.ts'
import type { Town, Wish } from '../wishes/town.testing.ts'
import { MORE_KINDS } from './more-wishes.testing.ts'
import { closeTown, openRichTown, passTime, show } from './rich-town.testing.ts'

/**
 * Every test presses twice for the same wish and expects `came` to rise by exactly one. They
 * differ in what lies between the two presses: a slow answer, the end of the app, services that
 * lag behind, a full device or a refusal after the payment. The town and the chain are shared, so
 * each test takes its count before the first press and compares with that. Faults are cleared
 * before the test ends, because they would otherwise slow or break the wishes that follow.
 */
let town: Town
let network: Network

beforeAll(async () => {
  town = await openRichTown()
  network = town.network
}, 300_000)
// Some wishes make the house pay for everything that the user writes afterwards. Undo that, or the next wish costs
// nothing.
afterEach(() => void network.reader.free.delete(town.me.address))
afterAll(() => closeTown(town))

async function pressTwice({ press, later, came }: Pick<Wish, 'press' | 'later' | 'came'>): Promise<void> {
  await show(town)
  const before = await came()
  // The answers take 600 ms and the second press comes after 300 ms, so it falls into the time in
  // which the first still waits for the miners.
  for (const name of ['arc', 'solana']) network.fault(name, { delay: 600 })
  const first = press()
  await new Promise((done) => setTimeout(done, 300))
  passTime(5_000)
  // Some wishes fail here, and say that the payment is already on its way.
  const again = press().catch(() => {})
  // A failure of the second press is already caught, but one of the first is not: the press that
  // pays has to succeed.
  await Promise.all([first, again])
  for (const name of ['arc', 'solana']) network.fault(name, null)
  // Some wishes have a part that comes after the press. It must be done before the count, or their
  // result would still be missing.
  await later?.()
  expect((await came()) - before).toBe(1)
  await show(town)
}

test.each(Object.keys(KINDS))('%s once, though the user presses again during the payment', async (name) => {
  // The position in the table makes the id different for each kind, so that no two of them share a
  // text or a place on the chain.
  const wish = await KINDS[name]?.(town, 700_000 + Object.keys(KINDS).indexOf(name))
  if (wish) await pressTwice(wish)
})

test.each(Object.entries(MORE_KINDS))('%s once, though the user presses again during the payment', async (_, kind) =>
  pressTwice(await kind(town, 720_000)),
)

test.each([
  ['mints', KINDS.mints],
  ['puts up a site', MORE_KINDS['puts up a site']],
  ['puts tokens up for sale', MORE_KINDS['puts tokens up for sale']],
  ['buys off the ladder of a coin', MORE_KINDS['buys off the ladder of a coin']],
  ['takes a name in a board', MORE_KINDS['takes a name in a board']],
  ['gives a server its picture', MORE_KINDS['gives a server its picture']],
  ['asks a question', MORE_KINDS['asks a question']],
  ['settles a question', MORE_KINDS['settles a question']],
  // The app ends here once the video is paid for and announced, but before it hears that.
  ['puts up a video', MORE_KINDS['puts up a video'], '/api/sponsor'],
])(
  '%s once, though the app ended during the payment and the user pressed again before the screen had looked',
  async (_, kind, part = 'arc/v1/tx') => {
    const wish = await kind?.(town, 0)
    if (!wish) return
    const before = await wish.came()
    await show(town)
    await wish.look?.()
    // Rows without a third value use the default, `arc/v1/tx`, and end the app once the miners
    // have answered.
    await killedAt(part, 'answered', wish.press)
    await openApp(network)
    passTime(5_000)
    // Some wishes fail here, and say that the payment went out.
    await wish.press().catch(() => {})
    // A mint may still be unfinished after the second press. This completes it before the count.
    // It runs for every row, though only mints can need it.
    await (await import('#apps/mint/collections/minting.ts')).finishPendingMints()
    expect((await wish.came()) - before).toBe(1)
    await show(town)
  },
)

test.each([
  ['sends tokens', KINDS['sends tokens']],
  ['buys from a pool', KINDS['buys from a pool']],
  ['puts tokens up for sale', MORE_KINDS['puts tokens up for sale']],
])('%s once, though the app ended during the payment and the services lag behind the miners', async (_, kind) => {
  const wish = await kind?.(town, 0)
  if (!wish) return
  const before = await wish.came()
  await show(town)
  await killedAt('arc/v1/tx', 'answered', wish.press)
  await openApp(network)
  const lagging = { reader: '/api/rawtx/', 'fallback-reader': '/api/rawtx/', explorer: '/hex' }
  // These are the routes that look up a single transaction. With a 404 from all of them, only what
  // the app noted itself can tell it that the payment went out.
  for (const [name, only] of Object.entries(lagging)) network.fault(name, { refuse: { status: 404 }, only })
  // The second press has to fail with this message. If it succeeded, it would have to have paid
  // again or to have hidden from the user that the first payment was made.
  await expect(wish.press()).rejects.toThrow('went out after all')
  for (const name of Object.keys(lagging)) network.fault(name, null)
  await show(town)
  expect((await wish.came()) - before).toBe(1)
})

test.each([
  ['pays an address', KINDS['pays an address']],
  ['sends tokens', KINDS['sends tokens']],
  ['buys from a pool', KINDS['buys from a pool']],
  ['asks a question', MORE_KINDS['asks a question']],
  ['buys in escrow', KINDS['buys in escrow']],
  ['swaps BSV into SOL', KINDS['swaps BSV into SOL']],
  ['sells coins back', MORE_KINDS['sells coins back']],
])('%s once, though the app ended during the payment on a full device', async (_, kind) => {
  const wish = await kind?.(town, 730_000)
  if (!wish) return
  const before = await wish.came()
  await show(town)
  // The device is full before the first press, so the app can't rely on room for its notes. It
  // stays full during the restart and the second press, and room is made only for the final check.
  const makeRoom = fillDevice()
  await killedAt('arc/v1/tx', 'answered', wish.press)
  await openApp(network)
  passTime(5_000)
  await show(town)
  await wish.press().catch(() => {})
  makeRoom()
  await show(town)
  expect((await wish.came()) - before).toBe(1)
})

/** These wishes report a failure although they are paid. So their button stays, and is pressed again. */
test.each([
  ['buys a board', KINDS['buys a board']],
  ['puts up a video', MORE_KINDS['puts up a video']],
  ['gives a server its picture', MORE_KINDS['gives a server its picture']],
  ['locks deeds', MORE_KINDS['locks deeds']],
])('%s once, though the network refused it after it was paid for', async (_, kind) => {
  const wish = await kind?.(town, 740_000)
  if (!wish) return
  const before = await wish.came()
  await show(town)
  // The number of transactions so far marks the place from which `spentSince` adds up.
  const from = [...network.main.transactions()].length
  const refuse = { status: 400, text: JSON.stringify({ error: 'Not today.' }) }
  const refuseAll = async () => {
    for (const name of ['reader', 'fallback-reader']) network.fault(name, { refuse })
  }
  // The readers start to refuse only when the press gets to the miners, so everything before the
  // payment still works. From then on they answer 400 to all requests, and the press must report
  // that.
  await expect(metAt('arc/v1/tx', refuseAll, wish.press)).rejects.toThrow()
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  // This is taken between the two presses, so that it holds the cost of the first one alone.
  const paid = await purseOf(town).spentSince(from)
  passTime(10_000)
  // Unlike in the tests above, a failure isn't caught here: the second press must complete the
  // wish.
  await wish.press()
  await show(town)
  // The amount must be the same as after the first press, and the result must be there once. So
  // the second press finishes what was paid for and spends nothing more.
  expect([await purseOf(town).spentSince(from), (await wish.came()) - before]).toEqual([paid, 1])
})
