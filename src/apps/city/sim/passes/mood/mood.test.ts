/*
 * Checks how venues, taxes, jobs and disasters turn into fun, boredom, unrest, festivals and
 * riots, in small cities built for each test. leisurePass is tested by the seats it returns and
 * the figures it leaves in `stats`. The moodPass tests skip it: they set `stats` and `mood` by
 * hand and pass a ready-made leisure result. Fixed functions stand in for the random draws, so the
 * outcomes can be repeated.
 */
import { expect, test } from 'vitest'
import { openCity, stand } from '../../samples.testing.ts'
import type { CityState } from '../../state.ts'
import { leisurePass } from './leisure.ts'
import { easeToward, moodPass, visitorCount } from './mood.ts'
import { unrestCauses } from './unrest.ts'

const leisure = {
  halls: 0,
  total: 0,
  seats: { sport: 0, stage: 0, screen: 0, play: 0, night: 0, wonder: 0, outdoors: 0 },
}
const no = () => 1
/**
 * The population is set afterwards because `changes` covers whole fields of the state, and `stats`
 * should keep its other defaults.
 */
const town = (changes: Partial<CityState> = {}) => {
  const city = openCity(changes)
  city.stats.pop = 1_000
  return city
}

test('a mood moves a quarter of the way to its target, at least one point, and never past it', () => {
  // From 50 to 0, a quarter is 12.5, of which 12 is taken, leaving 38. From 3 to 0, a quarter is
  // less than 1, so the least step of 1 applies.
  expect([easeToward(10, 11), easeToward(50, 0), easeToward(3, 0), easeToward(7, 7)]).toEqual([11, 38, 2, 7])
})

test('venues give a town fun, variety and culture, but a dark arena has no seats to offer', () => {
  const city = town({ era: 1 })
  city.stats.pop = 15_000
  city.funding.parks = 50
  stand(city, 'theater', 2, 2)
  stand(city, 'arena', 10, 2, { power: 0 })
  stand(city, 'bigpark', 20, 2, { power: 0 })
  for (let n = 0; n < 10; n++) stand(city, 'R1', 2 * n, 40, { era: 0 })
  // 900 seats are wanted, but only the theater and the park offer any.
  expect(leisurePass(city)).toMatchObject({ halls: 0, total: 325, seats: { stage: 200, sport: 0, outdoors: 125 } })
  // 325 of 900 seats make 36 percent. Both kinds with seats pass the 45 that variety asks for.
  expect(city.stats).toMatchObject({ fun: 36, variety: 2, points: 9, culture: 20 })
})

test('the reasons for unrest name what makes people restless, and what calms them', () => {
  const city = town({ mood: { bore: 50, unrest: 0, shock: 3 }, tax: [10, 9, 9] })
  Object.assign(city.stats, { workers: 450, idle: 45, culture: 4, dark: 1 })
  stand(city, 'R3', 2, 2, { occ: 500 })
  stand(city, 'R1', 12, 2)
  // toEqual checks the order of the causes too, not just their amounts.
  expect(unrestCauses(city, 9).map(({ what, d }) => `${what} ${d}`)).toEqual([
    'boredom 15',
    'people out of work 5',
    'taxes over 9% 2',
    'crowded tenements and towers 6',
    'buildings without power or water 25',
    'a recent disaster or riot 3',
    'community halls -16',
    'content enough -8',
  ])
})

test('a town with much to do celebrates, and has visitors', () => {
  const city = town({ mood: { bore: 20, unrest: 0, shock: 10 } })
  Object.assign(city.stats, { fun: 100, variety: 3, points: 20, ways: 3 })
  stand(city, 'racetrack', 2, 2)
  // With race day as the last festival, the parade is the only other line, so whatever is drawn
  // must give the parade.
  city.events = [{ t: 0, kind: 'festival', text: 'Race day: the grandstand is full and so are the hotels.' }]
  moodPass(city, () => 12, { ...leisure, total: 100 })
  expect(city.mood).toEqual({ bore: 7, unrest: 1, shock: 8 })
  expect(city.stats).toMatchObject({ festivals: 1, visitors: 121 })
  expect(city.events.at(-1)?.text).toBe('A parade down Main Street, with a brass band and every child in town.')
  expect(visitorCount({ ...city, ordinances: ['tourism'] }, 100, false)).toBe(117)
})

test('an angry crowd protests, then riots where crime is worst', () => {
  const city = town({ mood: { bore: 100, unrest: 60, shock: 0 }, tax: [20, 20, 20] })
  Object.assign(city.stats, { fun: 0, avg: { land: 0, crime: 40, pollution: 0, traffic: 0 } })
  moodPass(city, no, leisure)
  expect(city.events.at(-1)?.text).toBe('Protests at the Town Hall: the crowd blames taxes over 9%.')
  const shop = stand(city, 'C1', 30, 20)
  const quiet = stand(city, 'C1', 2, 2)
  // The map is 64 cells wide, so this is the shop's tile at column 30, row 20. The other shop is
  // of the same kind but has no crime, which shows that crime picks the target.
  city.maps.crime[20 * 64 + 30] = 90
  // The first pass has already moved the mood, so it is set again to a known start.
  Object.assign(city, { mood: { bore: 100, unrest: 90, shock: 0 } })
  moodPass(city, () => 2, leisure)
  expect([shop.state, quiet.state, city.stats.riots, city.mood?.shock]).toEqual(['rubble', 'ok', 1, 5])
  expect(city.events.at(-1)?.text).toBe('Riot on the north side! A building was burned before it was over.')
})

test('police nearby prevent a riot', () => {
  const city = town({ mood: { bore: 100, unrest: 99, shock: 0 } })
  stand(city, 'C1', 30, 30)
  city.maps.police.fill(150)
  moodPass(city, () => 0, leisure)
  // The count is absent, not 0, until a first riot.
  expect(city.stats.riots).toBeUndefined()
  expect(city.events.at(-1)?.text).toBe('A riot nearly broke out downtown; the police kept the peace.')
})

test('an empty city calms down without any chance of a riot', () => {
  const city = openCity({ mood: { bore: 3, unrest: 99, shock: 9 } })
  moodPass(
    city,
    () => {
      // Throws on the first draw, so the test also proves that no random number is used up.
      throw new Error('A draw too many.')
    },
    leisure,
  )
  // Each mood loses a quarter, rounded down but at least 1: 3 loses 1, 99 loses 24 and 9 loses 2.
  expect(city.mood).toEqual({ bore: 2, unrest: 75, shock: 7 })
})
