/*
 * Tests how a stored layout and a catalogue become the home's icons, and how a listing becomes an
 * entry. The made-up entries carry only an id and its upper-case name, so an expected note can be
 * read straight from the ids.
 */
import { expect, test } from 'vitest'
import type { AppEntry } from '#apps/app.ts'
import { catalogueOf, homeIcons } from './catalogue.ts'
import { directoryAppEntry } from './entries.ts'

const entry = (id: string): AppEntry => ({ id, name: id.toUpperCase(), glyph: '·', note: '', group: 'app' })
const TXID = 'ab'.repeat(32)

test('the home shows each app once, and leaves out apps that do not exist', () => {
  const catalogue = catalogueOf(
    ['mail', 'ski', 'a', 'b', 'c', 'd', 'e', 'f', 'g'].map(entry),
    ['tod:x', 'tod:y'].map(entry),
  )
  // `ski` is in a shown folder, so its own place stays empty. `folder:hidden` is not in `shown`,
  // so `tod:y` still gets an icon after the launcher.
  const layout = {
    shown: ['mail', 'folder:full', 'folder:later', 'not-yet', 'ski', 'folder:gone'],
    folders: [
      { id: 'folder:full', name: 'Full', apps: ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'tod:x', 'ski'] },
      { id: 'folder:later', name: 'Later', apps: ['not-yet'] },
      { id: 'folder:hidden', name: 'Hidden', apps: ['tod:y'] },
    ],
  }
  const icons = homeIcons(layout, catalogue)
  expect(icons.map(({ id }) => id)).toEqual(['mail', 'folder:full', 'launcher', 'tod:y'])
  // Nine known apps are in the folder: six are named, and 9 - 6 = 3 are counted.
  expect(icons[1]?.note).toBe('Full: A, B, C, D, E, F and 3 more')
})

// The empty listing takes every fallback, even an empty host after the dot.
test.each([
  [
    { kind: 'wallet', host: 'a.example' },
    { glyph: '👛', group: 'site', note: 'Wallet · a.example' },
  ],
  [{}, { glyph: '▣', group: 'app', note: 'an app · ' }],
  [
    { kind: 'game', picture: 'https://a.example/a.png', about: 'cards', host: 'a.example', verified: true },
    { glyph: 'img:https://a.example/a.png', group: 'app', note: 'cards · a.example · its site says it is theirs' },
  ],
] as const)('a listed app has the right icon and note: %o', (listing, shown) =>
  expect(directoryAppEntry({ txid: TXID, name: 'A', url: 'https://a.example', ...listing } as never)).toMatchObject(
    shown,
  ),
)
