/*
 * Checks the wording of holders, counts and capitals, and which district the map opens at, using a
 * made-up realm with one city.
 */
import { expect, test } from 'vitest'
import type { RealmView } from '#games/nations/realm.ts'
import { capitalName, realmCounts, realmOnMap, realmWho } from './realm-words.ts'

/**
 * The name is empty, so a capital's name has to come from the lookup passed as the third argument.
 */
const city = { parcel: '170.1', name: '', pop: 1, year: 1880 }
const nation = (capital: string | null) => ({ capital }) as RealmView['nation']
const view = { realm: { deeds: 1, seats: [170], people: 1, cities: [city] } } as unknown as RealmView

test('people, cities and places are named by what is known', () => {
  expect(realmWho({ number: 7, name: null, addr: '' })).toBe('#7')
  // The address wins over the name when there is no number, cut to its first 6 and last 4
  // characters.
  expect(realmWho({ number: null, name: 'Ann', addr: '1AnnLongAddress' })).toBe('1AnnLo…ress')
  expect(realmCounts(view)).toBe('1 city · 1 person · 1 district')
  expect(capitalName('170.1', view, () => ({ name: 'Kept here' }))).toBe('Kept here')
  expect(capitalName('170.1', view, () => null)).toBeNull()
})

// The capital's district comes first, so "9.0" gives 9 although the Seat is in 170. Without a
// capital the Seat decides, and without Seats there is no district, even if a capital is set.
test.each([
  ['9.0', [170], 9],
  [null, [170], 170],
  ['9.0', [], null],
] as const)('with capital %s and Seats in %o the map opens at %s', (capital, seats, district) => {
  expect(realmOnMap({ nation: nation(capital), realm: { ...view.realm, seats: [...seats] } })).toBe(district)
})
