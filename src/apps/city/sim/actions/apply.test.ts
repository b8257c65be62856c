/*
 * Runs player actions against sample cities and compares the answers, costs and state changes with
 * exact expected values. A table of single actions covers mostly refusals: each row goes through
 * checkAction and then applyAction on the same city, so it also shows that checking changes
 * nothing and that both give the same answer. The separate tests below follow effects that need
 * several steps or a closer look at the city, such as cleared terrain, used payments, treasury
 * limits and the log. Refusal texts are compared word for word, so rewording one in the rules
 * means changing it here too.
 */
import { expect, test } from 'vitest'
import { findBuilding } from '../buildings.ts'
import { TERRAIN_OPEN, TERRAIN_TREES, TERRAIN_WATER } from '../rules/map.ts'
import { newSampleCity, openCity } from '../samples.testing.ts'
import { cityStateHash } from '../saved/state-hash.ts'
import type { CityState } from '../state.ts'
import type { CityAction } from './action.ts'
import { applyAction, checkAction } from './apply.ts'

/**
 * The charter goes through applyAction like any other action, so a city made here starts with one
 * log entry and one charter event. Tests on it must compare with an earlier count or look at the
 * last entry, not expect an empty log.
 */
const underNewCharter = (changes: Partial<CityState> = {}) => {
  const city = openCity(changes)
  applyAction(city, { k: 'charter' })
  return city
}
const line = (x0: number, y0: number, x1: number, y1: number) => ({ x0, y0, x1, y1 })
const build = (kind: string, x = 5, y = 5): CityAction => ({ k: 'build', kind, x, y })
/**
 * The cost stays 0 unless the refusal is about money, where it is the price that the city could
 * not pay.
 */
const refused = (why: string, cost = 0) => ({ ok: false, why, cost })
const accepted = (cost = 0) => ({ ok: true, cost })
/**
 * The default of 64 digits fits a payment id. Raids pass 32, and the name test passes 41 to go one
 * over the limit.
 */
const id = (digit: string, length = 64) => digit.repeat(length)
/**
 * One person short of the 2,000 that the depot needs, so the row that uses it tests the exact edge
 * of that rule.
 */
const stats = { ...newSampleCity().stats, pop: 1_999 }
const noLoss = { militia: 0, archer: 0, brute: 0 }

/**
 * The action is typed as unknown so that rows can hold things no screen would send, such as null,
 * a number or a list in place of an id. Costs follow from the cells: zoning corners 0,0 to 2,2
 * covers 9 cells at 10 dollars, so 90 is just enough and 89 is not. The wire over the road covers
 * x 29 to 34, which is 6 cells at 5 dollars, or 30.
 */
const cases: [string, CityState, unknown, object][] = [
  ['zoning for the last dollar', openCity({ funds: 90 }), { k: 'zone', ...line(0, 0, 2, 2), z: 2 }, accepted(90)],
  [
    'zoning for too much',
    openCity({ funds: 89 }),
    { k: 'zone', ...line(0, 0, 2, 2), z: 2 },
    refused('Not enough money.', 90),
  ],
  [
    'zoning roads and the seat',
    openCity(),
    { k: 'zone', ...line(29, 29, 34, 34), z: 1 },
    refused('Nothing there can be zoned.'),
  ],
  ['unzoning bare land', openCity(), { k: 'zone', ...line(0, 0, 3, 3), z: 0 }, refused('Nothing there is zoned.')],
  ['a corner off the map', openCity(), { k: 'doze', ...line(0, 0, 64, 0) }, refused('That is off the map.')],
  ['a crooked road', openCity(), { k: 'road', ...line(5, 5, 9, 6) }, refused('A run must be a straight line.')],
  ['a road over a road', openCity(), { k: 'road', ...line(29, 29, 34, 29) }, refused('There is a road there already.')],
  ['a line over a road', openCity(), { k: 'wire', ...line(29, 29, 34, 29) }, accepted(30)],
  ['a line through the seat', openCity(), { k: 'wire', ...line(29, 30, 34, 30) }, refused('A building is in the way.')],
  ['a school on a road', openCity(), build('school', 28, 28), refused('A road or power line is in the way.')],
  ['a building of a later era', openCity(), build('airport'), refused('Not until the 1910s.')],
  ['a building of today', openCity(), build('wind'), refused('Not until Today.')],
  ['a zoo under the first charter', openCity(), build('zoo'), refused('That comes with the new charter.')],
  ['a beach on dry land', underNewCharter(), build('beach'), refused('Its lower-left side must face open water.')],
  ['a reward too early', openCity(), build('mayor'), refused('Offered when the city has 1,200 people.')],
  ['a landmark too early', openCity({ stats }), build('depot'), refused('It needs 2,000 people; the city has 1,999.')],
  ['a name that every object has', openCity(), build('toString'), refused('There is no such building.')],
  [
    'bulldozing the seat',
    openCity(),
    { k: 'doze', ...line(0, 0, 30, 30) },
    refused("The Town Hall can't be bulldozed."),
  ],
  ['bulldozing nothing', openCity(), { k: 'doze', ...line(0, 0, 3, 3) }, refused('Nothing to bulldoze.')],
  ['the same taxes', openCity(), { k: 'tax', r: 9, c: 9, i: 9 }, refused('No change.')],
  ['taxes of 21%', openCity(), { k: 'tax', r: 9, c: 21, i: 9 }, refused('Taxes run from 0% to 20%.')],
  ['taxes in debt', openCity({ funds: -5 }), { k: 'tax', r: 9, c: 12, i: 9 }, accepted()],
  [
    'a curfew under the first charter',
    openCity(),
    { k: 'ord', id: 'curfew', on: true },
    refused('That comes with the new charter.'),
  ],
  ['a loan of $20,000', openCity(), { k: 'loan', amount: 20_000 }, refused('Loans come in $10,000, $25,000, $50,000.')],
  ['a payment in capitals', openCity(), { k: 'buy', amount: 1_000, txid: id('A') }, refused('That is not a payment.')],
  ['a payment in a list', openCity(), { k: 'buy', amount: 1_000, txid: [id('a')] }, refused('That is not a payment.')],
  [
    'more than a year allows',
    underNewCharter(),
    { k: 'buy', amount: 100_001, txid: id('a') },
    refused('This year the city can take in $100,000 more.'),
  ],
  [
    'troops without a base',
    openCity({ era: 1 }),
    { k: 'train', unit: 'archer', n: 3 },
    refused('Build a barracks first.'),
  ],
  ['troops that are not there', openCity(), { k: 'disband', unit: 'archer', n: 3 }, refused('There are only 0.')],
  ['a raid without losses told', openCity(), { k: 'loot', raid: id('a', 32), amount: 5 }, refused('How many fell?')],
  ['a name of 41 characters', openCity(), { k: 'name', name: id('x', 41) }, refused('A name is 1 to 40 characters.')],
  ['a name with a tab in it', openCity(), { k: 'name', name: 'New\ttown' }, refused('A name is 1 to 40 characters.')],
  [
    'a name that could never be read back',
    openCity(),
    { k: 'name', name: `x${' '.repeat(64)}` },
    refused('A name is 1 to 40 characters.'),
  ],
  ['flying', openCity(), { k: 'fly' }, refused('not an action')],
  ['a number', openCity(), 5, refused('not an action')],
  ['nothing', openCity(), null, refused('not an action')],
]

/**
 * The hash alone would not name what changed, so the version and the lengths of the log and the
 * event list are compared beside it.
 */
const everythingOf = (city: CityState) => [cityStateHash(city), city.version, city.log.length, city.events.length]

test.each(cases)('the city takes or refuses %s, as the rules say', (_, city, action, expected) => {
  // Cities under the new charter already have an entry in their log, so the length is taken first
  // and one more is expected after an accepted action.
  const logged = city.log.length
  const before = everythingOf(city)
  expect(checkAction(city, action as CityAction)).toEqual(expected)
  expect(everythingOf(city)).toEqual(before)
  expect(applyAction(city, action as CityAction)).toEqual(expected)
  // Only refusals carry a reason, so its presence in the expected answer decides which check
  // applies: nothing at all changed, or exactly one entry was logged.
  if ('why' in expected) expect(everythingOf(city)).toEqual(before)
  else expect(city.log).toHaveLength(logged + 1)
})

test('a road through woods costs more, and clears them', () => {
  const city = openCity()
  // The end of fill is exclusive, so only the two cells at x 5 and 6 of row 5 become trees. Cells
  // are numbered row by row, 64 to a row.
  city.terrain.fill(TERRAIN_TREES, 5 * 64 + 5, 5 * 64 + 7)
  // The run covers x 5 to 9. Two wooded cells cost 3 for clearing plus 25 for rough ground, or 56
  // together, and three open ones cost 10 each, which makes 86.
  expect(applyAction(city, { k: 'road', ...line(9, 5, 5, 5) })).toEqual(accepted(86))
  expect(city.funds).toBe(1_000_000 - 86)
  expect(city.terrain[5 * 64 + 5]).toBe(TERRAIN_OPEN)
  // The log keeps the corners in the order they were given, from 9 back to 5, although planning
  // sorts them.
  expect(city.log).toEqual([{ t: 0, k: 'road', ...line(9, 5, 5, 5) }])
})

test('a beach needs two tiles of water out of three', () => {
  const city = underNewCharter()
  // The beach stands on rows 5 to 7, so row 8 is the one just below it. Water at x 5 and 6 but not
  // at 7 is exactly two thirds, the least that is accepted.
  city.terrain.fill(TERRAIN_WATER, 8 * 64 + 5, 8 * 64 + 7)
  expect(applyAction(city, build('beach'))).toEqual(accepted(500))
})

test('bulldozing one corner removes the whole building, and a ruin costs less than a building', () => {
  // The mark is what makes the reward available, so no population has to be set up.
  const city = openCity({ marks: ['reward:courthouse'] })
  applyAction(city, build('courthouse'))
  // The second site is free, so the refusal can only come from the list of kinds already built.
  expect(applyAction(city, build('courthouse', 10, 10))).toEqual(refused('There is one already.'))
  // The courthouse covers 5,5 to 7,7, so this single cell is its far corner. All 9 cells are
  // charged: 45 dollars at 5 each while it stands, 9 at 1 each once it is rubble.
  const corner: CityAction = { k: 'doze', ...line(7, 7, 7, 7) }
  expect(checkAction(city, corner)).toEqual(accepted(45))
  const standing = findBuilding(city, 2)
  if (standing) standing.state = 'rubble'
  expect(applyAction(city, corner)).toEqual(accepted(9))
  expect(city.buildings).toHaveLength(1)
  // No cell may still point to the removed building. The one building left is the seat, which was
  // there from the start.
  expect(city.bld.some((one) => one > 1)).toBe(false)
  // Bulldozing also takes the kind off the built list while the mark stays, so the reward can be
  // built again at its full price.
  expect(checkAction(city, build('courthouse'))).toEqual(accepted(1_500))
})

test('each payment and each raid counts once', () => {
  const city = underNewCharter({ funds: 3_000, army: { militia: 2, archer: 0, brute: 0 } })
  const buy: CityAction = { k: 'buy', amount: 60_000, txid: id('a') }
  expect(applyAction(city, buy).ok).toBe(true)
  expect(applyAction(city, buy)).toEqual(refused('That payment has been used already.'))
  // A fresh id is needed here, because a used one would be refused before the yearly limit is
  // looked at. Of the 100,000 allowed in the first year, 60,000 is spent, which leaves 40,000.
  expect(checkAction(city, { ...buy, amount: 50_000, txid: id('b') })).toEqual(
    refused('This year the city can take in $40,000 more.'),
  )
  // The raid asks for more than there is: 70,000 from a treasury of 3,000 plus 60,000, and 5
  // militia from an army of 2. Both stop at zero, and the event tells what was really lost.
  const raid: CityAction = { k: 'raided', raid: id('c', 32), amount: 70_000, lost: { ...noLoss, militia: 5 } }
  expect(applyAction(city, raid).ok).toBe(true)
  expect(city).toMatchObject({ funds: 0, army: noLoss })
  expect(city.events.at(-1)?.text).toBe("Raiders took $63,000 from the treasury, and 2 of the city's troops fell.")
  expect(applyAction(city, raid)).toEqual(refused('That raid is in the city already.'))
  // The treasury is empty by now, so even 5 dollars can't be taken and the event has its own
  // wording. The new id keeps it from being refused as a repeat.
  applyAction(city, { k: 'raided', raid: id('d', 32), amount: 5, lost: noLoss })
  expect(city.events.at(-1)?.text).toBe('A raid took nothing from the treasury.')
})

test('a loan is paid back in whole dollars', () => {
  const city = openCity()
  for (const amount of [10_000, 25_000, 50_000]) applyAction(city, { k: 'loan', amount })
  // Three loans are also the most a city may have at once, so the same city serves for the refusal
  // of a fourth.
  expect(city.loans.map(({ pay }) => pay)).toEqual([111, 278, 555])
  expect(checkAction(city, { k: 'loan', amount: 10_000 })).toEqual(
    refused('The bank will not lend on more than 3 loans at once.'),
  )
})

test('the log keeps a name as it was typed', () => {
  const city = openCity()
  applyAction(city, { k: 'name', name: '  Testburg  ' })
  // Only the city's own name is trimmed. Replaying the logged text trims it again and gives the
  // same name.
  expect(city.name).toBe('Testburg')
  expect(city.log.at(-1)).toEqual({ t: 0, k: 'name', name: '  Testburg  ' })
})
