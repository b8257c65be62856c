/*
 * Checks which tiles and notes the trays hold for sample cities, and under which category each
 * tool is filed. The cities come from openCity with a few fields overridden, so a test names just
 * what matters to it: era, marks, buildings or charter. Most expectations are exact texts, so a
 * change of wording, price or tile order fails here.
 */
import { expect, test } from 'vitest'
import type { CityTool } from '../../map/input/drag-actions.ts'
import { NEW_CHARTER_RULES } from '../../sim/rules/charters.ts'
import { openCity } from '../../sim/samples.testing.ts'
import type { CityState } from '../../sim/state.ts'
import { type CategoryId, sameTool, toolCategory } from './catalogue.ts'
import { trayGroups } from './trays.ts'

const titles = (category: CategoryId, state: CityState, phone = false) =>
  trayGroups(category, state, phone).map(({ title }) => title)

/**
 * Flattens the groups of a tray into one record from tile id to lock reason, where null means free
 * to build.
 */
const locks = (category: CategoryId, state: CityState) =>
  Object.fromEntries(
    trayGroups(category, state, false).flatMap(({ tools }) => tools.map((one) => [one.id, one.locked])),
  )

test('a tray shows what can be built in this era, and says what the next era brings', () => {
  const [power] = trayGroups('power', openCity(), false)
  expect(power?.tools.map(({ id, price }) => `${id} ${price}`)).toEqual(['wire $5 a tile', 'coal $4,000'])
  // The note names the nearest later era that has a power building.
  expect(power?.note).toBe('With the 1910s: oil power station.')
  // Era 3 is the last, so nothing is left to announce.
  expect(trayGroups('power', openCity({ era: 3 }), false)[0]?.note).toBeUndefined()
})

test('rewards and landmarks say what they wait for', () => {
  // The mayor's reward has its mark and is not built, so it is free; the statue has its mark too,
  // but already stands, and 'built' wins.
  const early = openCity({ marks: ['reward:mayor', 'reward:statue'], built: ['statue'] })
  expect(locks('rewards', early)).toEqual({
    depot: 'needs 2,000 people',
    mayor: null,
    statue: 'built',
    courthouse: 'at 8,000 people',
    stadium: 'comes with the 1910s',
    concert: 'comes with the 1910s',
  })
  const [landmark] = trayGroups('rewards', openCity({ era: 3 }), false)
  // The last era has no landmark, yet its group stays, without tiles, to carry the note.
  expect(landmark).toMatchObject({ tools: [], note: 'Today is the last era. Keep the city growing.' })
})

test('places to have fun come with the new charter, and are among the services on a phone', () => {
  const chartered = openCity({ rules: NEW_CHARTER_RULES })
  expect(titles('leisure', openCity({ rules: 'vivevizu-1' }))).toEqual(['Parks'])
  // This group is left out because none of its buildings is available yet in the sample city's
  // era.
  expect(titles('leisure', chartered)).not.toContain('Pictures and broadcasts')
  expect(titles('leisure', chartered)).toContain('Neighbors')
  expect(titles('services', chartered).some((title) => title?.startsWith('Fun'))).toBe(false)
  expect(titles('services', chartered, true)).toContain('Fun: parks and the open air')
})

// Each row gives a tool, its category on a wide screen and its category on a phone, where power
// and water share the utilities.
test.each<[CityTool, desk: CategoryId, phone: CategoryId]>([
  [{ k: 'road' }, 'transport', 'transport'],
  [{ k: 'wire' }, 'power', 'utilities'],
  [{ k: 'build', kind: 'pump' }, 'water', 'utilities'],
  [{ k: 'build', kind: 'park' }, 'leisure', 'services'],
  [{ k: 'build', kind: 'depot' }, 'rewards', 'rewards'],
  [{ k: 'build', kind: 'clinic' }, 'services', 'services'],
])('%o lies under %s, on a phone under %s', (tool, desk, phone) => {
  expect([toolCategory(tool, false), toolCategory(tool, true)]).toEqual([desk, phone])
})

test('two kinds of zones are different tools, and the same building is the same tool', () => {
  expect(sameTool({ k: 'zone', z: 1 }, { k: 'zone', z: 2 })).toBe(false)
  expect(sameTool({ k: 'build', kind: 'park' }, { k: 'build', kind: 'park' })).toBe(true)
})
