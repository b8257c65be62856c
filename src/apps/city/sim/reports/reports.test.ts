/*
 * Checks the reports on cities that are put together by hand. Most tests open a sample city, set
 * its figures directly or stand buildings in it, and then read the texts that come out. No time
 * passes in them, so a figure such as stats.dark holds just what a test wrote there and need not
 * agree with the buildings. The expected texts are whole sentences in many places, so a change of
 * wording, of a threshold or of a building's name in some era shows up here.
 */
import { expect, test } from 'vitest'
import { newSampleCity, openCity, stand } from '../samples.testing.ts'
import type { CityState } from '../state.ts'
import { advisorNotes } from './advisors.ts'
import { approvalParts, approvalPercent } from './approval.ts'
import { knownFor, leisureGaps } from './culture.ts'
import { cityHeadlines } from './headlines.ts'
import { queryTile } from './tile.ts'

/**
 * The index of a tile in the layers of the map, which are 64 wide and stored row by row: 28, 28 is
 * 28 × 64 + 28 = 1,820.
 */
const at = (x: number, y: number) => y * 64 + x
/**
 * The population is set after opening, because many reports stay silent or return early while
 * nobody lives in the city.
 */
const withPeople = (pop: number, changes: Partial<CityState> = {}) => {
  const city = openCity(changes)
  city.stats.pop = pop
  return city
}
/**
 * Spread into a city to get the reports of the new charter, with a calm mood to start from.
 */
const newCharter = { rules: 'vivevizu-2', mood: { bore: 0, unrest: 0, shock: 0 } } as const

// One past the last column, a negative column and a fraction: each would give a wrong index or
// none if it were not refused.
test.each([
  [64, 0],
  [-1, 5],
  [1.5, 2],
])('there is no tile at %d, %d', (x, y) => expect(queryTile(newSampleCity(), x, y)).toBeNull())

// The house is asked for at 4, 4 though it was placed at 2, 2, so this also checks that a tile
// away from its corner finds the building.
test('the town hall is named after the present era, and other buildings after their own', () => {
  const city = openCity({ era: 2 })
  stand(city, 'R3', 2, 2, { era: 0 })
  stand(city, 'pump', 30, 35)
  expect(queryTile(city, 31, 31)?.building).toMatchObject({ name: 'Civic center', eraName: 'The 1950s', what: null })
  const house = { name: 'Grand hotel', eraName: 'The 1880s', what: 'residents', needsWater: true }
  expect(queryTile(city, 4, 4)).toMatchObject({ zoneName: 'Dense residential', building: house })
  expect(queryTile(city, 30, 35)?.building?.source).toEqual({ makes: 2_000, road: true })
})

// Each row spoils one thing on a tile that lacks nothing; the row that changes nothing proves that
// the start is sound. The rows with && go on to their later steps only if stand returns something
// truthy.
test.each<[string | null, (city: CityState) => void]>([
  ['no road within 3 tiles', (city) => city.road.fill(0)],
  ['no power', (city) => city.powered.fill(0)],
  ['too much crime', (city) => city.maps.crime.fill(160)],
  ['no demand', (city) => Object.assign(city.demand, { r: 0 })],
  ['needs water', (city) => city.watered.fill(0)],
  ['land value too low', (city) => city.maps.land.fill(99)],
  [null, () => {}],
  ['this landfill is full', (city) => [city.zone, city.fill].map((cells, n) => cells.fill(n ? 255 : 10))],
  ['not enough workers', (city) => stand(city, 'C3', 28, 28, { occ: 9 }) && Object.assign(city, { labor: 99 })],
  ['too much pollution', (city) => stand(city, 'R1', 28, 28, { lack: 5 })],
  ['needs water', (city) => stand(city, 'R1', 28, 28) && city.zone.fill(2) && city.watered.fill(0)],
  [null, (city) => stand(city, 'police', 28, 28, { state: 'rubble' })],
])('a tile says what holds it back: %s', (holding, changes) => {
  const city = openCity({ demand: { r: 5, c: 5, i: 5 } })
  city.zone[at(28, 28)] = 3
  for (const cells of [city.powered, city.watered]) cells.fill(1)
  city.maps.land.fill(100)
  // Must come after the layers are filled, or the filling would undo what the row spoils. Land
  // value is 100 here, so the row with 99 is just one short.
  changes(city)
  expect(queryTile(city, 28, 28)?.holding).toBe(holding)
})

test('the advisors of a new town know where to begin', () => {
  const notes = advisorNotes(newSampleCity())
  expect(notes.map(({ level, text }) => `${level}: ${text}`)).toEqual([
    'alarm: The treasury is empty. Add funds to start building.',
    'info: Zone some homes near the roads, then build a power plant and run lines to them.',
  ])
})

// The last two cases have taken in 100,000 this year, which uses up the allowance, so the advice
// must turn from adding funds to other ways.
test('nobody is told to add funds that the city may not take in', () => {
  const told = (changes: Partial<CityState>) =>
    advisorNotes(openCity({ ...newCharter, ...changes })).find(({ who }) => who === 'finance')?.text
  expect(told({ funds: 110 })).toBe('Only $110 is left in the treasury. Add funds to keep building.')
  const allow = { year: 0, bought: 100_000 }
  expect(told({ funds: 110, allow })).toMatch(/^Only \$110 is left, and we have taken in .* In January/)
  expect(told({ funds: -5, allow })).not.toContain('Add funds')
})

test('the notes of the advisors list alarms first, then warnings, then hints', () => {
  const city = withPeople(2_500, { ...newCharter, funds: -5, era: 1, tick: 96, marks: ['reward:mayor'] })
  Object.assign(city.mood ?? {}, { bore: 60, unrest: 72 })
  // The figures lie just past their thresholds: 95 of 100 is over nine tenths of the power, and a
  // backlog of 130 is more than twice the 60 tons made.
  Object.assign(city.stats, {
    fun: 30,
    dark: 1_200,
    power: [95, 100],
    fires: 2,
    ways: 3,
    garbage: [60, 0],
    backlog: 130,
  })
  city.funding.police = 40
  stand(city, 'police', 2, 2)
  const notes = advisorNotes(city)
  const levels = notes.map(({ level }) => level)
  // The first letters of alarm, warn and info are looked up in "awi". This check is needed because
  // arrayContaining below accepts any order and further notes.
  expect(levels).toEqual(levels.toSorted((one, other) => 'awi'.indexOf(one.charAt(0)) - 'awi'.indexOf(other.charAt(0))))
  const said = notes.map(({ who, text }) => `${who}: ${text}`)
  expect(said).toEqual(
    expect.arrayContaining([
      'finance: We are $5 in the red, and nothing can be built until that is paid off. Add funds, raise taxes a point or two, or take a loan.',
      'utilities: 1,200 buildings are dark. The plants are at capacity: build another.',
      'safety: 2 fires this year. No neighborhood is near a fire station.',
      'safety: Police is funded at 40%. It shows.',
      'transport: Only 3 of the 4 roads out of town still reach the Town Hall.',
      "planning: On offer: a mayor's house. It costs little and lifts the neighborhood.",
      'environment: Garbage is piling up in the streets: 130 tons and growing. Zone a landfill near a road or build an incinerator.',
      'culture: People have little to do, and it shows: fewer want to move here. Give them games to watch (ball grounds), music and shows (a bandshell) and the pictures and the radio (a picture house).',
      'safety: Unrest is at 72. A riot could break out any month. The crowd blames boredom. More to do would help, and a community hall calms things down. A curfew would keep the worst of it down.',
    ]),
  )
})

test('the advisors name a public building that has no power', () => {
  const city = withPeople(300)
  // Use is far below what is made, so the advice must be to run lines and not to build another
  // plant.
  city.stats.power = [10, 2_000]
  const told = () => advisorNotes(city).find(({ who }) => who === 'utilities')?.text
  // A park has no use of power, so it must not be reported even when it has none.
  stand(city, 'park', 2, 2, { power: 0 })
  expect(told()).toBeUndefined()
  stand(city, 'fire', 5, 2, { power: 0 })
  expect(told()).toBe('The firehouse is dark. Run power lines to what is not connected.')
  city.stats.dark = 1
  expect(told()).toMatch(/^The firehouse and 1 other building are dark\./)
})

test('the advisors tell of zones by a road that no power line reaches', () => {
  const city = withPeople(300)
  city.stats.power = [10, 2_000]
  const told = () => advisorNotes(city).find(({ who }) => who === 'utilities')?.text
  // Six columns in two rows make 12 tiles, just over the 10 from which the note is given.
  for (let x = 28; x < 34; x++) city.zone[at(x, 27)] = city.zone[at(x, 28)] = 1
  expect(told()).toMatch(/^12 zoned tiles have no power/)
  // The plant stands right beside the last zoned column, at 33, which joins the zones to power and
  // ends the note.
  stand(city, 'coal', 34, 27)
  expect(told()).toBeUndefined()
})

test('the advisors say when the city can pay for the landmark that opens the next era', () => {
  // One dollar short of the cost, so that adding a single dollar below switches the text.
  const city = withPeople(10_000, { era: 1, funds: 39_999 })
  const landmark = () => advisorNotes(city).find(({ text }) => text.toLowerCase().includes('an airfield'))?.text
  expect(landmark()).toBe('An airfield is in reach once we save $40,000.')
  city.funds++
  expect(landmark()).toBe('The city can build an airfield now. It will move us on to the 1950s.')
})

test('a city is known for its special venues, and its reports say what kinds of fun it lacks', () => {
  const city = withPeople(1_000, newCharter)
  // The hall is too common to be named, the second zoo counts once, and the bandstand scores below
  // the museum and the zoo, so two names remain.
  for (const [n, kind] of ['hall', 'bandstand', 'museum', 'zoo', 'zoo'].entries()) stand(city, kind, 5 * n, 2)
  expect(knownFor(city)).toBe('known for its menagerie and museum')
  // Two kinds have 0 seats, but one of them has no offer yet and drops out. That leaves room for
  // the kinds with 4 and 5 seats.
  city.stats.seats = { sport: 5, stage: 4, screen: 0, play: 9, night: 0, wonder: 9, outdoors: 9 }
  expect(leisureGaps(city).map(({ example }) => example)).toEqual(['a bowling saloon', 'a bandstand', 'a boxing hall'])
})

test('the reasons for the approval of a mayor are sorted by weight', () => {
  const city = withPeople(1_000, { funds: -1, tax: [9, 9, 12] })
  // Crime of 3 gives -0.5, which is just kept and rounds to 0; the expected 0 would not match a
  // -0.
  Object.assign(city.stats, { fires: 1, avg: { land: 0, crime: 3, pollution: 0, traffic: 0 } })
  expect(approvalParts(city)).toEqual([
    { what: 'too few police, fire, doctors, schools and parks', d: -10 },
    { what: 'a treasury in the red', d: -10 },
    { what: 'taxes at 10%', d: -3 },
    { what: 'fires this year', d: -3 },
    { what: 'crime', d: 0 },
  ])
  expect([approvalPercent(city), approvalPercent(newSampleCity())]).toEqual([34, 50])
})

test('the headlines of a city tell its newest events first, and then its troubles', () => {
  const city = withPeople(1_234, { name: 'Testburg', era: 1 })
  const quiet = cityHeadlines(city)
  expect([quiet.length, quiet.at(-1)]).toEqual([5, 'Testburg: population 1,234, the 1910s.'])
  expect(cityHeadlines({ ...city, tick: 3 })).toEqual(quiet)
  // At tick 97 the event of tick 0 is too old. The other eight hold seven different texts, and the
  // newest six, g to b, are told.
  const events = ['old', 'a', 'b', 'b', 'c', 'd', 'e', 'f', 'g'].map((text, t) => ({ t, kind: 'fire', text }) as const)
  const busy = cityHeadlines({ ...city, tick: 97, events, funds: -5 })
  const red = 'City hall in the red by $5; the mayor checks under the cushions.'
  // Six events and one trouble get three lines of small news, which makes 10, so the line about
  // the population has no room.
  expect([busy.length, ...busy.slice(0, 7)]).toEqual([10, 'g', 'f', 'e', 'd', 'c', 'b', red])
})
