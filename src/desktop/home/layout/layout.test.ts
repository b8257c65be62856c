/*
 * Writes home layouts as short text, so that a case can show a layout before and after a change in
 * one string each. `home` parses the text, a function from `layout.ts` changes the layout, and
 * `asText` prints the result for the comparison. Text can show neither whether the same object
 * came back nor a broken stored entry, so the tests for these compare values directly.
 */
import { expect, test } from 'vitest'
import { groupIntoFolders } from './group-into-folders.ts'
import {
  addToHome,
  breakUpFolder,
  cleanFolderName,
  GAMES,
  type HomeLayout,
  moveIntoFolder,
  moveOnHome,
  newFolderWith,
  normalizeHomeLayout,
  renameFolder,
  takeOffHome,
  takeOutOfFolder,
} from './layout.ts'

/**
 * "mail talk[varnok twetch]" is an app, then a folder of two. A folder's id is "folder:" and its name, except for
 * "games". "-" hides the folder.
 */
function home(text: string): HomeLayout {
  // The alternative with brackets must come first. Otherwise "talk[varnok twetch]" would be split
  // at the space inside it.
  const words = text.match(/\S+\[[^\]]*\]|\S+/g) ?? []
  const folders = words.flatMap((word) => {
    // A plain word such as "mail" doesn't match, so it makes no folder. For "games[]" the split
    // gives one empty text, which the filter removes to leave an empty list.
    const [, name, apps] = /^-?(.+)\[(.*)\]$/.exec(word) ?? []
    return name === undefined ? [] : [{ id: idOf(name), name, apps: (apps ?? '').split(' ').filter(Boolean) }]
  })
  // A word with "-" is left out of `shown` only; its folder stays in `folders`. `idOf` also gets
  // the whole word, because the bracket that marks a folder has been cut from the name.
  return {
    shown: words.filter((word) => !word.startsWith('-')).map((word) => idOf(word.replace(/\[.*/, ''), word)),
    folders,
  }
}
/**
 * Without a second argument the default word has a bracket, so the name counts as that of a
 * folder: "b" gives "folder:b".
 */
const idOf = (name: string, word = `${name}[`) => (name === 'games' || !word.includes('[') ? name : `folder:${name}`)

/**
 * Prints ids, not names, so a rename would not show here. Hidden folders come last, wherever they
 * stand in `folders`.
 */
function asText({ shown, folders }: HomeLayout): string {
  const of = (id: string) => {
    const folder = folders.find((one) => one.id === id)
    return folder ? `${id.replace('folder:', '')}[${folder.apps.join(' ')}]` : id
  }
  const hidden = folders.filter(({ id }) => !shown.includes(id)).map(({ id }) => `-${of(id)}`)
  return [...shown.map(of), ...hidden].join(' ')
}

/**
 * The ids matter, because the functions look them up: "ski" and "maze" must be in `GAMES`, and
 * "tod:" or "chain:" marks an installed item. In the case of the skipped app, "a" starts at 0,
 * passes "x" at 1 and stops at 2. It is taken out first and then inserted at 2, which gives "x b a
 * c".
 */
const changes: [what: string, before: string, change: (layout: HomeLayout) => HomeLayout, after: string][] = [
  [
    'the Games folder comes back with the games that are not elsewhere',
    'mail maze -games[maze ski]',
    (l) => addToHome(l, 'games'),
    'mail maze games[ski]',
  ],
  ['a game is added to the Games folder', 'mail games[ski]', (l) => addToHome(l, 'maze'), 'mail games[ski maze]'],
  ['an app without a folder comes last', 'mail games[ski]', (l) => addToHome(l, 'coins'), 'mail games[ski] coins'],
  ['an installed app need not be added, because it is always shown', 'mail', (l) => addToHome(l, 'tod:dice'), 'mail'],
  ['Games is hidden together with its games', 'games[ski] mail', (l) => takeOffHome(l, 'games'), 'mail -games[ski]'],
  [
    'Games is hidden together with a game that is also beside it',
    'games[ski] mail ski',
    (l) => takeOffHome(l, 'games'),
    'mail -games[ski]',
  ],
  ["a user's own folder is deleted when it is taken off", 'a[ski] mail', (l) => takeOffHome(l, 'folder:a'), 'mail'],
  ['a folder disappears when its last app is taken off', 'a[coins] mail', (l) => takeOffHome(l, 'coins'), 'mail'],
  ['Games may be empty', 'games[ski] mail', (l) => takeOffHome(l, 'ski'), 'games[] mail'],
  [
    'a folder disappears when its last app is moved to another one',
    'a[coins] b[mail]',
    (l) => moveIntoFolder(l, 'coins', 'folder:b'),
    'b[mail coins]',
  ],
  [
    'the wallet cannot be moved into a folder',
    'wallet b[mail]',
    (l) => moveIntoFolder(l, 'wallet', 'folder:b'),
    'wallet b[mail]',
  ],
  ['an app comes out beside its folder', 'b[mail coins] ski', (l) => takeOutOfFolder(l, 'mail'), 'b[coins] mail ski'],
  ['an installed app only leaves its folder', 'b[mail tod:x] ski', (l) => takeOutOfFolder(l, 'tod:x'), 'b[mail] ski'],
  [
    'when a folder is broken up, each of its apps is there once',
    'mail b[mail coins chain:x] ski',
    (l) => breakUpFolder(l, 'folder:b'),
    'mail coins ski',
  ],
  ['a move skips apps that are not shown', 'a x b c', (l) => moveOnHome(l, 'a', 1, (id) => id !== 'x'), 'x b a c'],
  [
    'a new folder stands where its first app stood',
    'a b c d',
    (l) => newFolderWith(l, ['d', 'b'], 'n', 'folder:n').home,
    'a n[d b] c',
  ],
  [
    'a new folder stands after the folder that its app came from',
    'o[a b] c',
    (l) => newFolderWith(l, ['a'], 'n', 'folder:n').home,
    'o[b] n[a] c',
  ],
  [
    'a new folder comes last if the folder that its app came from is gone',
    'o[a] c',
    (l) => newFolderWith(l, ['a'], 'n', 'folder:n').home,
    'c n[a]',
  ],
]
test.each(changes)('%s', (_what, before, change, after) => expect(asText(change(home(before)))).toBe(after))

test('a change without any effect returns the same layout, so that nothing is stored', () => {
  const layout = home('mail b[coins ski] wallet')
  // Each of these ends in an early return: the app is in that folder already, the move would leave
  // the list at 0 or at the end, the cleaned name is still "b", none of the three ids may go into
  // a folder, or the app is found in a shown folder.
  const nothing: ((layout: HomeLayout) => HomeLayout)[] = [
    (l) => moveIntoFolder(l, 'coins', 'folder:b'),
    (l) => moveOnHome(l, 'mail', -1),
    (l) => moveOnHome(l, 'wallet', 1),
    (l) => renameFolder(l, 'folder:b', '  b '),
    (l) => newFolderWith(l, ['wallet', 'games', 'folder:b'], 'n', 'folder:n').home,
    (l) => addToHome(l, 'ski'),
  ]
  // `toBe` compares identity here. An equal copy would fail, as it should, because callers could
  // take it for a real change.
  for (const change of nothing) expect(change(layout)).toBe(layout)
})

test('broken and repeated entries are left out of a stored layout', () => {
  const folders = [
    { id: 'folder:a', name: '   ', apps: ['mail', 'wallet', 'games', 'folder:b', 'mail', 7] },
    { id: 'folder:a', name: 'again', apps: [] },
    { id: 'apps', name: 'no folder', apps: [] },
    { id: 'games', apps: null },
    null,
  ]
  // The first entry with an id wins, so "again" is lost. "wallet", "games" and "folder:b" may not
  // be in a folder, and 7 is not text. Games survives without a valid name or list, and gets its
  // default name and no apps.
  expect(normalizeHomeLayout(['mail', '', 'mail', 3, 'ski'], folders)).toEqual({
    shown: ['mail', 'ski'],
    folders: [
      { id: 'folder:a', name: 'New folder', apps: ['mail'] },
      { id: 'games', name: 'Games', apps: [] },
    ],
  })
  // The cut at 40 characters leaves 39 letters and a space, which only the second trim removes.
  expect(cleanFolderName(`${'x'.repeat(39)} yz`, '')).toBe('x'.repeat(39))
})

test('the first folders hold all games, and three or more apps of one district', () => {
  // Without an `order` all ids rank equal, and the stable sort keeps them as written.
  const { home: layout, at } = groupIntoFolders(home('maze coins mail ski market ads morvik'))
  // No Games folder is stored, so the new one starts with all of `GAMES`, not just the two on the
  // home. Coins, market and ads just reach the minimum of three.
  expect(asText(layout)).toBe(`games[${GAMES.join(' ')}] money[coins market ads] mail morvik`)
  expect(at).toEqual({ games: 'maze', 'folder:money': 'coins' })
})
