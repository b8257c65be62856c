/*
 * Checks that icon names and aliases lead to a drawn pictogram, and that unknown names fall back
 * to `services`.
 */
import { expect, test } from 'vitest'
import { CIVIC_BUILDINGS } from '../sim/rules/civic.ts'
import { ZONE_CODES } from '../sim/rules/zones.ts'
import { cityIconOf } from './city-icon.tsx'
import { CITY_ICON_ALIASES, CITY_ICONS } from './icons.ts'

/**
 * Plain objects inherit `constructor`, so that row fails if a lookup accepts inherited keys.
 */
const asked: [string | undefined, string][] = [
  ['R2', 'r2'],
  ['disaster', 'alert'],
  ['mood-bad', 'mood-bad'],
  ['no such icon', 'services'],
  ['constructor', 'services'],
  [undefined, 'services'],
]
test.each(asked)('%s is drawn as %s', (name, icon) => {
  expect(cityIconOf(name)).toBe(CITY_ICONS[icon])
})

test('everything that can be built has a pictogram', () => {
  const names = [...CIVIC_BUILDINGS.map(({ kind }) => kind), ...ZONE_CODES.slice(1, 10)]
  // Since `services` is the fallback, a name that gets it here has no pictogram of its own.
  expect(names.filter((name) => cityIconOf(name) === CITY_ICONS.services)).toEqual([])
  expect(Object.values(CITY_ICON_ALIASES).filter((name) => !CITY_ICONS[name])).toEqual([])
})
