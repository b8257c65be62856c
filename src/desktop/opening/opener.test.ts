// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AppEntry } from '#apps/app.ts'
import { announce, listen } from '#common/events.ts'
import { setHosts } from '#common/hosts.ts'
import { openApp } from '#common/open-app.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { forgetHome, homeNow } from '../home/home.ts'
import { browserWindow, withTabFields } from '../windows/browser-tabs.ts'
import { changeWindows, windowsNow } from '../windows/open-windows.ts'
import { listenToOpenings } from './listen-to-openings.ts'
import { createOpener } from './opener.ts'

/**
 * 64 hex digits, as an address on chain needs. They are in capitals so that the tests show where
 * the case changes: an `ord:` address that is opened directly is put in lower case, while the
 * target of a name keeps its capitals.
 */
const TXID = 'AB'.repeat(32)
const CHAT = `${'cd'.repeat(32)}_0`

/**
 * What the faked lookup answers for each name. "best.vyk" writes its app with a capital, yet has
 * to open the entry `declare`. "dice.vyk" points to a small app that is not among the entries
 * below.
 */
const TARGETS: Readonly<Record<string, string>> = {
  'tea.vyk': `ord:${TXID}.3`,
  'best.vyk': 'app:Declare',
  'timer.vyk': 'tod:timer',
  'dice.vyk': 'tod:dice',
}

const onOpen = vi.fn()
const onWallet = vi.fn()
const onShow = vi.fn()
/**
 * One entry for each way to open something. The last one has no window that could open, so
 * launching it must leave the desktop as it is.
 */
const ENTRIES: AppEntry[] = [
  { id: 'declare', name: 'ZEZ', glyph: '', note: '', group: 'app' },
  { id: 'wallet', name: 'Wallet', glyph: '', note: '', group: 'app' },
  { id: 'folder:a', name: 'A', glyph: '', note: '', group: 'app', folder: ['declare'] },
  { id: 'shop', name: 'Shop', glyph: '', note: '', group: 'app', window: 'frame', url: 'https://shop.example/' },
  { id: 'varnok', name: 'Varnok', glyph: '', note: '', group: 'app', window: 'chainsite', site: 'varnok' },
  { id: 'tod:timer', name: 'Timer', glyph: '', note: '', group: 'app', window: 'tod', url: 'timer' },
  { id: 'later', name: 'Not there yet', glyph: '', note: '', group: 'app' },
]
let opener: ReturnType<typeof createOpener>
/**
 * Holds whatever ends the current listening. A test may call it early and put another function
 * here, which `afterEach` then calls.
 */
let stop = () => {}

beforeEach(() => {
  // The clock is faked before anything else, so that timers started during the setup, such as the
  // wait for an app that was asked for early, run only when a test moves the time.
  vi.useFakeTimers()
  setHosts({ chatSite: 'https://chat.example', chainApps: [`varnok=${CHAT}`], reader: 'https://reader.example' })
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const putBack = answerRequests(async (url) => {
    // Takes the name from the last part of the requested address. A name without a target gets an
    // empty object, which counts as leading nowhere.
    const target = TARGETS[url.split('/').at(-1) ?? '']
    return Response.json(target ? { registered: true, target } : {})
  })
  opener = createOpener({
    onOpen,
    onWallet,
    onShow,
    apps: () => ENTRIES,
    entryOf: (id) => ENTRIES.find((one) => one.id === id),
  })
  const stopListening = listenToOpenings(opener, onWallet)
  // Ends both the listening and the faked answers, so neither reaches into the next test.
  stop = () => {
    stopListening()
    putBack()
  }
})
afterEach(() => {
  stop()
  // The windows and the home state live in modules and outlast a test, so both are emptied here.
  // Otherwise the next test would start with windows already open.
  changeWindows(() => [])
  forgetHome()
  vi.clearAllMocks()
  vi.useRealTimers()
})

/**
 * Moves the faked clock on and lets waiting promises finish, which a lookup needs before its
 * result shows.
 */
const settle = () => vi.advanceTimersByTimeAsync(100)
/**
 * Gives undefined, not an empty list, while there is no browser window. Some tests below rely on
 * the difference.
 */
const tabs = () => browserWindow(windowsNow())?.browser.tabs.map(({ url, title }) => [url, title])
const kinds = () => windowsNow().map(({ kind }) => kind)

test('each kind of entry opens in its own way', async () => {
  for (const { id } of ENTRIES) {
    opener.launchId(id)
    await settle()
  }
  // Seven entries leave three windows: the wallet calls `onWallet`, the folder opens on the home
  // screen, the shop goes to `onOpen`, and the last entry opens nothing.
  expect(kinds()).toEqual(['declare', 'browser', 'tod'])
  expect(tabs()).toEqual([[`chain:${CHAT}`, '⛓ Varnok']])
  expect(onOpen.mock.calls).toEqual([['https://shop.example/']])
  expect(onWallet).toHaveBeenCalledTimes(1)
  expect(homeNow().folder?.id).toBe('folder:a')
  // An id without an entry is reported by the return value, not by an error.
  expect(opener.launchId('nobody')).toBe(false)
})

test.each([
  ['an app', () => opener.launchId('declare'), ['declare']],
  ['a web page', () => announce('quenrix:open', 'https://tea.example/'), []],
])('an app that is looked up does not open over %s that the user opened since', async (_, open, expected) => {
  opener.launchId('varnok')
  // Runs before `settle`, so it comes while the chat is still being looked up. The later choice of
  // the user wins, and no browser window appears.
  open()
  await settle()
  expect(kinds()).toEqual(expected)
})

test.each([
  ['https://www.tea.example/menu', ['https://www.tea.example/menu'], undefined],
  [`ord:${TXID}.3`, [], [[`chain:${TXID.toLowerCase()}_3`, '⛓ site on chain']]],
  ['VOID:abc', [], [['VOID:abc', '🕳️ .void site']]],
  ['https://chat.example/join/tea', [], [[`chain:${CHAT}#/join/TEA`, '⛓ Varnok']]],
])('the address %s opens in the right place', async (address, pages, shown) => {
  announce('quenrix:open', address)
  await settle()
  // Both outcomes are compared at once: an ordinary web page goes to `onOpen` and leaves no
  // browser window, while the others become a tab and never reach `onOpen`.
  expect([onOpen.mock.calls.flat(), tabs()]).toEqual([pages, shown])
})

test('each link that opened the app gets a tab, and the last one is shown', async () => {
  window.__quenrixOpen = ['https://www.tea.example/', 'quenrix:pay', 'https://mugs.example/']
  // The listener reads the links from `window.__quenrixOpen` and not from the event, whose address
  // is just the last of them.
  announce('quenrix:open-url', 'https://mugs.example/')
  await settle()
  // Three links give two tabs, because `quenrix:pay` is not a page that a tab can show.
  expect(tabs()?.map(([, title]) => title)).toEqual(['tea.example', 'mugs.example'])
  // Only the page of the tab that ends up in front is opened, though two tabs were added.
  expect(onOpen.mock.calls).toEqual([['https://mugs.example/']])
  // The list has to be emptied, or the next event would open the same links again.
  expect(window.__quenrixOpen).toEqual([])
})

test.each([
  ['tea.vyk', true, [], [`chain:${TXID}_3`, '⛓ tea.vyk']],
  ['nobody.vyk', false, [], [null, 'New tab']],
  [`${'abandon '.repeat(11)}about`, false, [], [null, 'New tab']],
  ['tea.example', true, ['https://tea.example'], ['https://tea.example', 'tea.example']],
  [
    'green tea',
    true,
    ['https://duckduckgo.com/?q=green%20tea'],
    ['https://duckduckgo.com/?q=green%20tea', 'duckduckgo.com'],
  ],
])('what opens after "%s" was typed into a tab', async (text, leads, pages, tab) => {
  opener.openBrowserTab(null)
  // The fallback 0 is there for the type; the line above has already opened a tab.
  const id = browserWindow(windowsNow())?.browser.shown ?? 0
  // The result says whether the text led anywhere. If it is false, the tab stays a new, empty one.
  // The line of twelve words must end that way: unlike "green tea", it may not be sent to the
  // search page.
  expect(await opener.openInTab(id, text)).toBe(leads)
  expect([onOpen.mock.calls.flat(), tabs()]).toEqual([pages, [tab]])
})

test.each([
  ['has only learned its title', { title: 'Mugs' }, `chain:${TXID}_3`],
  ['has gone elsewhere', { url: 'chain:b_0' }, 'chain:b_0'],
])('a typed name only opens if its tab shows no other page by then: the tab %s', async (_, change, place) => {
  opener.openBrowserTab('chain:a_0')
  const id = browserWindow(windowsNow())?.browser.shown ?? 0
  // Not awaited yet, so that the tab can change while the name is being looked up.
  const going = opener.openInTab(id, 'tea.vyk')
  changeWindows((windows) => withTabFields(windows, id, change))
  await going
  // A new title alone doesn't stop the page from opening. A new address does, and the tab then
  // keeps `chain:b_0`.
  expect(tabs()?.[0]?.[0]).toBe(place)
})

test('a name opens the app that it points to, or the Den if it is a small app that is not installed', async () => {
  opener.openBrowserTab(null)
  const id = browserWindow(windowsNow())?.browser.shown ?? 0
  // One after the other, the names lead to an app, to a small app that has an entry, and to one
  // that has none, which the Den shows instead.
  for (const name of ['best.vyk', 'timer.vyk', 'dice.vyk']) expect(await opener.openInTab(id, name)).toBe(true)
  announce('quenrix:open', 'tod:cups')
  // The app is already open by now, so this must not add a second window.
  announce('quenrix:open', 'https://best.vyk/')
  await settle()
  announce('quenrix:open', 'tea.vyk')
  await settle()
  expect(tabs()?.at(-1)).toEqual([`chain:${TXID}_3`, '⛓ tea.vyk'])
  // Windows stay in the order in which they were first opened, even if they are used again. The
  // Den has one window too: its place went from "dice" to "cups".
  const opened = windowsNow().map(({ kind, at }) => [kind, at?.place])
  expect(opened).toEqual([
    ['browser', undefined],
    ['declare', undefined],
    ['tod', 'timer'],
    ['den', 'cups'],
  ])
})

test.each([
  ['cannot be looked up now', 503],
  ['leads nowhere', 200],
])('if a name %s, the user is told, and no web page opens', async (_, status) => {
  const told = vi.fn()
  const stopListening = listen('quenrix:told', told)
  // Replaces the answers of the setup for this test. They are put back before `afterEach` undoes
  // the setup's own, so the two are undone in reverse order.
  const putBack = answerRequests(async () => Response.json({}, { status }))
  announce('quenrix:open', 'https://tea.vyk/menu')
  await settle()
  putBack()
  stopListening()
  expect(onOpen).not.toHaveBeenCalled()
  // A failed lookup and a name without a target give the same single message, which contains the
  // name but not the rest of the address.
  expect(told.mock.calls).toEqual([[{ tone: 'bad', text: expect.stringContaining('tea.vyk') }]])
})

test('a tab keeps the address of its page, and a page without a tab changes no tab', async () => {
  opener.openBrowserTab('https://tea.example/')
  opener.openBrowserTab(null)
  const [tea] = browserWindow(windowsNow())?.browser.tabs ?? []
  opener.showTab(tea?.id ?? 0)
  // The page in front belongs to the first tab, so that tab takes over the new address and title.
  announce('quenrix:app-url', 'https://mugs.example/blue')
  // The shop opens as a page of its own, without a tab, so the address that it reports next must
  // not end up in the browser.
  opener.launchId('shop')
  announce('quenrix:app-url', 'https://shop.example/caps')
  expect(browserWindow(windowsNow())?.browser.tabs).toMatchObject([
    { title: 'mugs.example', current: 'https://mugs.example/blue' },
    { title: 'New tab' },
  ])
  opener.showTab(tea?.id ?? 0)
  // Coming back to the tab opens the page where the user was last, not the address that the tab
  // started with.
  expect(onOpen).toHaveBeenLastCalledWith('https://mugs.example/blue')
  announce('quenrix:app-closed')
  expect(browserWindow(windowsNow())?.browser.panel).toBe('switcher')
})

test('an app opens at the place that was asked for, even if there is no desktop yet or the app is already open', async () => {
  // Leaves nobody listening, as before there is a desktop. The request below has to wait until
  // listening starts again. This call has also put the answers back, so the new `stop` only needs
  // to end the listening.
  stop()
  openApp('declare', 'early')
  stop = listenToOpenings(opener, onWallet)
  await settle()
  const at = () => windowsNow().map(({ kind, at }) => [kind, at?.place])
  expect(at()).toEqual([['declare', 'early']])
  openApp('declare', 'late')
  // Asking for the app without a place keeps the place that it is at.
  openApp('declare')
  expect(at()).toEqual([['declare', 'late']])
})

test('a notice opens what it is about: a room of the chat, or the wallet', async () => {
  announce('quenrix:note-open', { app: 'varnok', go: {} })
  // Lets the chat open first, so that the next notice finds its tab already there.
  await settle()
  announce('quenrix:note-open', { app: 'varnok', go: { room: 'TEA' } })
  announce('quenrix:note-open', { app: 'wallet', go: {} })
  await settle()
  // One tab, not two: the second notice moved the open chat to the room.
  expect(browserWindow(windowsNow())?.browser.tabs.map(({ at }) => at?.place)).toEqual(['/TEA'])
  expect(onWallet).toHaveBeenCalledTimes(1)
})
