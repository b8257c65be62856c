import { expect, test } from 'vitest'
import { browserWindow, withBrowser, withoutTab, withTab, withTabFields } from './browser-tabs.ts'
import {
  type Area,
  closed,
  fitted,
  movedBy,
  opened,
  patched,
  raised,
  resizedBy,
  topWindow,
  type Wanted,
  type Windows,
} from './window-list.ts'

const WIDE: Area = { width: 1280, height: 766, phone: false }
const PHONE: Area = { width: 412, height: 881, phone: true }

/** Opens one window after the other; the first gets the id 1. */
const open = (wanted: readonly Wanted[], area = WIDE, windows: Windows = []): Windows =>
  wanted.reduce<Windows>((all, one, at) => opened(all, one, at + 1, area), windows)
const app = (kind: string, at?: string): Wanted => ({ kind, title: kind, at })
const ids = (windows: Windows) => windows.map(({ id }) => id)

test.each([
  ['an app that is opened twice has one window', [app('mail'), app('paint'), app('mail')], [1, 2], 1],
  ['two small apps have two windows', [app('tod', 'a'), app('tod', 'b'), app('tod', 'a')], [1, 2], 1],
  ['the pages of two apps have two windows', [app('apppage', 'a'), app('apppage', 'b')], [1, 2], 2],
  ['the map has one window, which goes to the new place', [app('sumaris', '#at=a'), app('sumaris', '#at=b')], [1], 1],
])('%s', (_, wanted, all, top) => {
  const windows = open(wanted)
  expect([ids(windows), topWindow(windows)?.id]).toEqual([all, top])
  expect(topWindow(windows)?.at?.place).toBe(wanted.at(-1)?.at)
})

test.each([
  ['a usual one', WIDE, 'mail', 0, { x: 120, y: 32, w: 760, h: 560, max: false }],
  ['a big one, kept inside', WIDE, 'paint', 5, { x: 260, y: 58, w: 980, h: 700, max: false }],
  ['the seventh where the first was', WIDE, 'mail', 6, { x: 120, y: 32, w: 760, h: 560, max: false }],
  ['the land fills the screen', WIDE, 'map', 0, { max: true }],
  ['on a phone each window fills the screen', PHONE, 'mail', 0, { max: true, w: 360 }],
])('the place of a new window: %s', (_, area, kind, others, place) => {
  const before = open(Array.from({ length: others }, (_none, at) => app(`other ${at}`)))
  expect(opened(before, app(kind), 99, area).at(-1)).toMatchObject(place)
})

test('an app stays where it is if it is opened again at the same place, or without any', () => {
  const [first, again, raisedOnly] = [1, 2, 3]
    .map((times) =>
      open([
        ...Array.from({ length: Math.min(times, 2) }, () => app('market', 'a')),
        ...(times > 2 ? [app('market')] : []),
      ]),
    )
    .map(([window]) => window?.at)
  expect([first, again, raisedOnly]).toEqual([{ place: 'a' }, { place: 'a' }, { place: 'a' }])
})

test('a minimised window is not in front, and comes back when it is raised', () => {
  const windows = patched(open([app('a'), app('b')]), 2, { min: true })
  expect(topWindow(windows)?.id).toBe(1)
  expect(topWindow(raised(windows, 2))).toMatchObject({ id: 2, min: false })
  expect(topWindow(closed(closed(windows, 1), 2))).toBeUndefined()
  // Nothing is drawn again for a press on the window in front.
  expect(raised(windows, 1)).toBe(windows)
})

test('a window stays in reach wherever it is dragged', () => {
  const [window] = open([app('mail')])
  if (!window) throw new Error('It did not open.')
  expect(movedBy(window, -5000, -5000, WIDE)).toEqual({ x: 80 - 760, y: 0 })
  expect(movedBy(window, 5000, 5000, WIDE)).toEqual({ x: 1200, y: 736 })
  expect(resizedBy(window, -5000, 10)).toEqual({ w: 360, h: 570 })
})

test('browser tabs share one window, which closes with the last of them', () => {
  const tab = (id: number) => ({ id, url: null, title: `tab ${id}`, icon: null })
  const three = [11, 12, 13].reduce((all, id) => withTab(all, tab(id), id + 100, WIDE), open([app('mail')]))
  const shown = (windows: Windows) => browserWindow(windows)?.browser.shown
  expect([ids(three), shown(three), topWindow(three)?.id]).toEqual([[1, 111], 13, 111])
  expect(shown(withoutTab(three, 13))).toBe(12)
  expect(shown(withoutTab(withBrowser(three, { shown: 11 }), 11))).toBe(12)
  expect(shown(withoutTab(three, 11))).toBe(13)
  expect(browserWindow(withTabFields(three, 12, { title: 'tea' }))?.browser.tabs[1]?.title).toBe('tea')
  expect(ids([11, 12, 13].reduce(withoutTab, three))).toEqual([1])
})

test("on a smaller screen all windows are moved back into reach, but the phone's layout moves none", () => {
  const windows = open([app('paint'), app('mail')])
  expect(fitted(windows, PHONE)).toBe(windows)
  expect(fitted(windows, WIDE)).toBe(windows)
  expect(fitted(windows, { width: 760, height: 666, phone: false })).toMatchObject([
    { x: 8, y: 8, w: 744, h: 700 },
    { x: 8, y: 60, w: 744, h: 560 },
  ])
})
