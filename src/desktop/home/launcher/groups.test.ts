import { expect, test } from 'vitest'
import { APPS } from '#apps/apps.ts'
import { catalogueOf } from '../catalogue/catalogue.ts'
import type { HomeLayout } from '../layout/layout.ts'
import { launcherGroups, meantBy } from './groups.ts'

const group = (...names: string[]) => ({
  id: names.join(),
  name: '',
  about: '',
  items: names.map((name) => ({ id: name, name, glyph: '', note: '', group: 'app' as const })),
})

test.each([
  ['velmora', 'Velmora'],
  ['velmora d', 'Velmora Downhill'],
  ['land', 'Velmora Maze'],
])('Enter after "%s" opens %s', (query, name) => {
  expect(meantBy(query, [group('Velmora Maze', 'Velmora Downhill'), group('Velmora')])?.name).toBe(name)
})

test.each([
  ['vote', 'Pravel'],
  ['chat', 'Varnok'],
  ['music', 'Player'],
  ['website', 'Sites'],
  ['sell', 'Market'],
  ['backup', 'Wallet'],
])('a search for "%s" finds the app %s', (query, name) => {
  const found = launcherGroups(catalogueOf(APPS, []), { shown: [], folders: [] }, query).flatMap(({ items }) => items)
  expect(found.map((entry) => entry.name)).toContain(name)
})

test('the search finds an app from the network only while it is on the home or in a folder there', () => {
  const app = { id: 'app:tea', name: 'Tea house', glyph: '', note: '', group: 'app' as const }
  const folder = { id: 'folder:mine', name: 'Mine', apps: [app.id] }
  const isFound = (home: HomeLayout) =>
    launcherGroups(catalogueOf([app], []), home, 'tea').some(({ items }) => items.includes(app))
  expect(isFound({ shown: [app.id], folders: [] })).toBe(true)
  expect(isFound({ shown: [folder.id], folders: [folder] })).toBe(true)
  expect(isFound({ shown: [], folders: [folder] })).toBe(false)
})
