// A payment goes out, but its answer is lost, and no service knows it yet. Then the network changes its prices, and who
// gets them. Users who press again must not pay a second time.
import '../../../test/killable-app.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { makeToken } from '../../../network/assets.ts'
import type { Faults } from '../../../network/service.ts'
import { carried } from '../../../network/services/ordinals/carried.ts'
import { person } from '../../../test/person.ts'
import { KINDS } from '../wishes/kinds.testing.ts'
import { purseOf } from '../wishes/purse.testing.ts'
import { MINT, type Town } from '../wishes/town.testing.ts'
import { MORE_KINDS } from './more-wishes.testing.ts'
import { closeTown, openRichTown, passTime, show } from './rich-town.testing.ts'

/**
 * The first press pays while every answer is lost, then `changePrices` alters what things cost and
 * who is paid, and a second press follows while the services claim not to know the payment. The
 * money spent must stay the same over both. The last test does this with listings, and also covers
 * the case where nothing had left the phone. The changes to the town are not undone, so they add
 * up from one test to the next.
 */
let town: Town
beforeAll(async () => {
  // Questions that the app puts to the user through `confirm` are all answered with yes, so a
  // changed payee doesn't stop a press.
  window.confirm = () => true
  town = await openRichTown()
}, 300_000)
afterAll(() => closeTown(town))

const LOST: Readonly<Record<string, Faults>> = {
  arc: { loseAnswer: true },
  'policy-arc': { loseAnswer: true },
  explorer: { loseAnswer: true },
  reader: { drop: true, only: '/api/relay' },
  'fallback-reader': { drop: true, only: '/api/relay' },
}
const unknown = { status: 404 }
/**
 * Lookups of a transaction end in a 404, and `junglebus` gives no answer at all. So the second
 * press can't learn from these services that the first payment exists.
 */
const LAGGING: Readonly<Record<string, Faults>> = {
  explorer: { refuse: unknown, only: '/tx/' },
  reader: { refuse: unknown, only: '/api/rawtx/' },
  'fallback-reader': { refuse: unknown, only: '/api/rawtx/' },
  junglebus: { drop: true },
}

/** Nothing that is sent reaches the miners. */
const OFFLINE = Object.fromEntries(
  Object.entries(LOST).map(([name, { only }]) => [name, { drop: true, ...(only && { only }) }]),
)

/** Presses while the services have these faults. The press may fail. */
async function pressDuring(faults: Readonly<Record<string, Faults>>, press: () => Promise<unknown>): Promise<void> {
  for (const [name, fault] of Object.entries(faults)) town.network.fault(name, fault)
  // The failure is swallowed so that the faults are cleared in any case. The tests judge by what
  // was spent or listed, not by how the press ended.
  await press().catch(() => {})
  for (const name of Object.keys(faults)) town.network.fault(name, null)
}

/**
 * This goes up by one for each wish. It serves as the id of the wish and as part of the new
 * payees' names, so each round pays other addresses than the one before.
 */
let round = 760_000

/** Lowers every price a little, because people only pay as much as they agreed to. */
function changePrices(): void {
  const { reader, apps, numbers, price } = town.network
  // A higher rate means fewer sats for the same amount in dollars. The prices in sats below are
  // lowered directly, so 1,000 becomes 990 in the reader's list.
  price.usd *= 1.1
  for (const [kind, sats] of reader.prices) reader.prices.set(kind, sats - 10)
  for (const [shape, sats] of Object.entries(apps.ads.prices)) apps.ads.prices[shape] = sats - 1
  const mint = apps.collections.all.get(MINT)
  if (mint) Object.assign(mint, { priceSats: mint.priceSats - 100, creator: person(`maker ${round}`).address })
  // The old holder of #2 has to go before the new one is set, or two addresses would hold the same
  // number. Deleting from a Map during its own loop is allowed.
  for (const [address, held] of numbers) if (held.includes(2)) numbers.delete(address)
  numbers.set(person(`two ${round}`).address, [2])
}

test.each([
  'mints',
  'funds a city',
  'buys a board',
  'books an ad',
  'registers a name',
  'pays another year of a name',
  'founds land',
  'paints',
  'tips a person',
  'pays a founder',
])('%s once, though its price and its payee changed before the next press', async (name) => {
  const wish = await { ...KINDS, ...MORE_KINDS }[name]?.(town, ++round)
  if (!wish) throw new Error(`Nobody ${name}.`)
  await show(town)
  await wish.look?.()
  const from = [...town.network.main.transactions()].length
  await pressDuring(LOST, wish.press)
  const paid = await purseOf(town).spentSince(from)
  // Without this check, a first press that paid nothing would let the last line pass with 0 = 0.
  expect(paid).toBeGreaterThan(0)
  passTime(5_000)
  changePrices()
  // The screen is loaded again, so the second press is made with the new prices and not with those
  // of the first.
  await wish.look?.()
  await pressDuring(LAGGING, wish.press)
  expect(await purseOf(town).spentSince(from)).toBe(paid)
})

test.each([
  ['went out are not listed again at another price', LOST, 'went out after all, for 5,000 sats', 5_000],
  ['never left can be listed at another price', OFFLINE, undefined, 5_100],
])('tokens whose first listing %s', async (_, faults, refusal, price) => {
  const { network, me } = town
  const id = makeToken(network.main, me.address, { sym: 'TEA', amt: 100 })
  await show(town)
  const { listForSale } = await import('#pieces/coins/list-for-sale.ts')
  const list = (price: number) => listForSale({ id, sym: 'TEA', amt: '30', dec: 0, price })
  await pressDuring(faults, () => list(5_000))
  // Success becomes undefined and a failure becomes its message, so one comparison serves both
  // rows of the table.
  const again = await list(5_100).then(
    () => undefined,
    (error: Error) => error.message,
  )
  // For the row without a refusal, `refusal && …` stays undefined, which demands that the second
  // listing succeeded.
  expect(again).toEqual(refusal && expect.stringContaining(refusal))
  const listings = [...network.main.transactions()].flatMap(({ outputs }) =>
    outputs.flatMap((output) => {
      const { token, price } = carried(output)
      return token?.id === id && price !== null ? price : []
    }),
  )
  // Exactly one listing may be on chain: the first at 5,000 if it went out, or the second at 5,100
  // if the first never left.
  expect(listings).toEqual([price])
})
