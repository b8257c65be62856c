// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import { GAMES, takeOffHome } from './layout.ts'
import { groupGames, loadHomeLayout, saveHomeLayout } from './stored-layout.ts'

// Loading a home also stores flags. Left over from another test, they would make `loadHomeLayout`
// skip steps.
beforeEach(() => localStorage.clear())

/**
 * Reads the storage directly, because `loadHomeLayout` could change the list while reading it.
 */
const shownIds = () => JSON.parse(localStorage.getItem('quenrix.desktop.shown') ?? 'null')
const flags = (...names: string[]) => {
  for (const name of names) localStorage.setItem(`quenrix.desktop.${name}.v1`, '1')
}
/** The names of all steps that bring an older home up to date. A test names those that have not been done yet. */
const ALL =
  'clean market ads vyksites coins sites personalize crask sumaris netmap conquest player zevizo halls twetch clicker kit pet-game oasis games brevhold folders'
/**
 * "clean" should stay out of `open`: without that flag the home counts as new, and the default
 * list overwrites `ids`. Steps without a flag run in any case.
 */
function oldHome(ids: string[], ...open: string[]) {
  flags(...ALL.split(' ').filter((name) => !open.includes(name)))
  localStorage.setItem('quenrix.desktop.shown', JSON.stringify(ids))
}

test('a fresh device gets eight icons, and the same ones at its second start', () => {
  const first = loadHomeLayout()
  const folders = ['talk', 'games', 'make', 'you', 'play', 'money'].map((id) => (id === 'games' ? id : `folder:${id}`))
  // Both sides are sorted, so this checks which icons there are, not their order.
  expect([...first.shown].sort()).toEqual(['directory', 'wallet', ...folders].sort())
  expect(first.folders.find(({ id }) => id === 'games')?.apps).toEqual(GAMES)
  expect(first.folders.find(({ id }) => id === 'folder:money')?.apps).toContain(ZORTA_APP_ID)
  // The second start adds the pet game to the list, although it is already in Games.
  expect(loadHomeLayout()).toEqual({ ...first, shown: [...first.shown, 'pet-game'] })
})

// The starts differ in the state of the pet game. After the first its step is still to come, and
// at the second it is added beside the folder. `takeOffHome` must remove it there too, and the
// step must not add it later.
test.each([1, 2, 3])('if a user takes Games off the home at start %i, no single games appear instead', (start) => {
  for (let at = 1; at < start; at++) loadHomeLayout()
  const without = takeOffHome(loadHomeLayout(), 'games')
  // The save is needed before the next load, because the steps find the apps of a hidden folder in
  // the stored folders.
  saveHomeLayout(without)
  expect(without.shown.filter((id) => GAMES.includes(id))).toEqual([])
  expect(loadHomeLayout()).toEqual(without)
})

/**
 * The first two cases open no flag, because their steps have none. In the last one the first game
 * stood at 1, so the folder goes between "mail" and "ads".
 */
const olds: [what: string, before: string[], open: string[], after: string[]][] = [
  ['an app that was renamed is there once, under its new name', ['chat', 'mail', 'varnok'], [], ['varnok', 'mail']],
  ['the old launchpad is replaced by coins', ['launchpad', 'mail', 'swap'], [], ['mail', 'coins']],
  ['an app that is newer than the stored home is added', ['mail'], ['kit'], ['mail', 'kit']],
  ['single games are gathered in one folder', ['mail', 'ski', 'maze', 'ads'], ['games'], ['mail', 'games', 'ads']],
]
test.each(olds)('%s', (_what, before, open, after) => {
  oldHome(before, ...open)
  expect(loadHomeLayout().shown).toEqual(after)
  expect(shownIds()).toEqual(after)
})

test('if a user takes coins off the home, they come back only once', () => {
  // The flag is open, but coins are there already. The first load changes nothing and so leaves
  // the flag unset; the second adds coins and sets it; the third skips the step.
  oldHome(['mail', 'coins'], 'coins')
  loadHomeLayout()
  localStorage.setItem('quenrix.desktop.shown', '["mail"]')
  expect(loadHomeLayout().shown).toEqual(['mail', 'coins'])
  localStorage.setItem('quenrix.desktop.shown', '["mail"]')
  expect(loadHomeLayout().shown).toEqual(['mail'])
})

test('the first folders stand where the first of their apps stood', () => {
  oldHome(['coins', 'market', 'ads', 'mail'], 'folders')
  localStorage.setItem('quenrix.desktop', '{"coins":{"x":8,"y":30},"ads":{"x":8,"y":126},"mail":{"x":104,"y":30}}')
  loadHomeLayout()
  // The folder takes over the place of coins, its first app by rank. The places of apps now inside
  // it are deleted, while mail keeps its own.
  expect(JSON.parse(localStorage.getItem('quenrix.desktop') ?? '')).toEqual({
    mail: { x: 104, y: 30 },
    'folder:money': { x: 8, y: 30 },
  })
})

test('a stored home that makes no sense is left as it is, and the default one is shown', () => {
  oldHome([])
  localStorage.setItem('quenrix.desktop.shown', '{"a":1}')
  // This is the length of `DEFAULT_SHOWN_APPS`, so it changes with that list. The steps are not
  // run on it, and nothing is written, because the flags for the town game and the folders are
  // set.
  expect(loadHomeLayout().shown).toHaveLength(18)
  expect(shownIds()).toEqual({ a: 1 })
})

// `findIndex` gives -1 here. Used directly as the position, it would put the folder before "ads".
test('the Games folder comes last if there was no game on the home', () =>
  expect(groupGames(['mail', 'ads'])).toEqual(['mail', 'ads', 'games']))
