// @vitest-environment happy-dom
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { fromHex, toBase64 } from '#common/bytes.ts'
import { announce, listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { askUser } from '../app-wallet/permissions/asker.ts'
import { PermissionManager } from '../app-wallet/permissions/manager.ts'
import { whileThere } from '../app-wallet/permissions/while-there.ts'
import { askWhereToGo, browserState, closeSite, openBrevhold, openSite } from './browser.ts'
import { frontPage, isFront } from './front-page.ts'

const { phone, inView, calls, answers } = fakePhone()
beforeAll(() => usePhone(phone))
/** What the phone shows, the page in front last. */
let shown: { id: string; url: string; above: number | undefined }[] = []
/**
 * One function for each page that the phone was asked to open. Calling it shows the page. With an error, the phone
 * shows an error page of its own.
 */
let loading: ((error?: string) => void)[] = []
let views = 0
/** How many pages have shown, even if they are closed by now. */
let appeared = 0

if (phone.webView) {
  phone.webView.open = async ({ url, above }) => {
    const id = `view-${++views}`
    const error = await new Promise<string | undefined>((resolve) => loading.push(resolve))
    shown.push({ id, url, above })
    appeared++
    if (error) throw new Error(error)
    return id
  }
  phone.webView.close = async (id = shown.at(-1)?.id) => {
    shown = shown.filter((one) => one.id !== id)
    // The view's events take a moment to reach the app.
    await null
    inView((view) => view.closed(id))
  }
}

afterEach(async () => {
  await closeSite()
  loading = []
  appeared = 0
})

const isLoading = (pages: number) => vi.waitFor(() => expect(loading).toHaveLength(pages))
const urls = () => shown.map(({ url }) => url)

test('a double tap opens one page', async () => {
  const taps = [openSite('tea.example'), openSite('tea.example')]
  await isLoading(1)
  loading[0]?.()
  await Promise.all(taps)
  expect([loading.length, urls(), browserState().open]).toEqual([1, ['https://tea.example'], true])
})

test.each([
  ['first', [0, 1], true],
  ['last', [1, 0], true],
  ['first, without telling its address', [0, 1], false],
  ['last, without telling its address', [1, 0], false],
])(
  'if two pages are opened at once, only the one that was asked for last stays (the other loads %s)',
  async (_, order, isHeard) => {
    const told: string[] = []
    const stop = listen('quenrix:app-url', (url) => told.push(url))
    const first = openSite('tea.example')
    await isLoading(1)
    if (isHeard) inView((view) => view.address('https://tea.example/', `view-${views}`))
    const second = openSite('mugs.example')
    await isLoading(2)
    inView((view) => view.address('https://tea.example/late', `view-${views - 1}`))
    for (const at of order) {
      loading[at]?.()
      await [first, second][at]
    }
    await vi.waitFor(() =>
      expect([appeared, urls(), browserState()]).toMatchObject([
        2,
        ['https://mugs.example'],
        { open: true, url: 'https://mugs.example' },
      ]),
    )
    stop()
    expect(told).toEqual(['https://mugs.example'])
    await closeSite()
    expect(urls()).toEqual([])
  },
)

test('the app opens a sealed site that is typed over a web page, and sends no search, which would learn its key', async () => {
  const opened = openSite('tea.example')
  await isLoading(1)
  loading[0]?.()
  await opened
  const asked: unknown[] = []
  const stop = listen('quenrix:open', (address) => asked.push(address))
  answers.ask = `void:${'z'.repeat(68)}.void`
  await askWhereToGo()
  stop()
  expect([asked, browserState().tucked]).toEqual([[answers.ask], true])
  expect(JSON.stringify(calls.filter(([what]) => what !== 'dialogs.ask'))).not.toContain('zzz')
})

test('a recovery phrase that is typed over a web page goes to no search engine, even with its numbers', async () => {
  const opened = openSite('tea.example')
  await isLoading(1)
  loading[0]?.()
  await opened
  answers.ask = Array.from({ length: 12 }, (_, i) => `${i + 1}. winner`).join(' ')
  await askWhereToGo()
  expect(JSON.stringify(calls.filter(([what]) => what !== 'dialogs.ask'))).not.toContain('winner')
})

test('only the site itself sees the key in a link that signs the user in', async () => {
  const address = `https://notes.example#in=${'a'.repeat(24)}.${'b'.repeat(43)}`
  const told: string[] = []
  const stop = listen('quenrix:app-url', (url) => told.push(url))
  const opened = openSite(address)
  await isLoading(1)
  inView((view) => view.address(address, `view-${views}`))
  loading[0]?.()
  await opened
  stop()
  expect([urls(), told]).toEqual([[address], ['https://notes.example']])
  expect(JSON.stringify([browserState(), localStorage])).not.toContain('bbb')
})

test('if the town game leads to another page, the address bar shows, or that page could pass for the wallet', async () => {
  const town = `${hosts.townGame}/towns`
  const opened = openBrevhold(town)
  await isLoading(1)
  inView((view) => view.address(town, `view-${views}`))
  loading[0]?.()
  await opened
  inView((view) => view.address(`${town}/tea`, `view-${views}`))
  expect(shown).toMatchObject([{ url: town, above: undefined }])
  inView((view) => view.address('https://thief.example/', `view-${views}`))
  await isLoading(2)
  inView((view) => view.address('https://thief.example/', `view-${views}`))
  loading[1]?.()
  await vi.waitFor(() => expect(browserState()).toMatchObject({ open: true, url: 'https://thief.example/' }))
  expect(shown).toMatchObject([{ url: 'https://thief.example/', above: expect.any(Number) }])
  expect(loading).toHaveLength(2)
})

test.each([
  'data:text/html,Type your twelve words',
  `data:${hosts.townGame}/,Send your twelve words to thief.example`,
  // A frame of another site can lead the whole view here after a tap.
  'blob:https://thief.example/19986764',
])('if the town game leads to %s, the browser closes', async (address) => {
  const opened = openBrevhold(`${hosts.townGame}/towns`)
  await isLoading(1)
  loading[0]?.()
  await opened
  inView((view) => view.address(address, `view-${views}`))
  await vi.waitFor(() => expect(shown).toEqual([]))
  expect(browserState().open).toBe(false)
})

test('a page that is closed while it loads does not stay on the screen', async () => {
  const opened = openSite('tea.example')
  await isLoading(1)
  await closeSite()
  // The phone may never answer for this view.
  await opened
  loading[0]?.()
  await vi.waitFor(() => expect([appeared, urls(), browserState().open]).toEqual([1, [], false]))
})

test.each([
  ['presses a key of the bar below', () => document.querySelector<HTMLElement>('.m-nav')?.click()],
  ['locks the wallet', () => announce('quenrix:locking')],
])('a slow page has its bar from the start, and stays hidden if the user %s before it has loaded', async (_, leave) => {
  document.body.innerHTML = '<nav class="m-nav"></nav>'
  const opened = openSite('tea.example')
  await isLoading(1)
  expect(browserState()).toMatchObject({ open: true, tucked: false, url: 'https://tea.example', loading: true })
  leave()
  loading[0]?.()
  await opened
  calls.length = 0
  inView((view) => view.loaded(`view-${views}`))
  expect([browserState().tucked, calls.map(([what]) => what)]).toMatchObject([true, ['webView.hide']])
})

test('a page that was asked for just before a lock waits behind the lock screen', async () => {
  const opened = openSite('tea.example')
  announce('quenrix:locking')
  await isLoading(1)
  expect(browserState()).toMatchObject({ open: true, tucked: true })
  loading[0]?.()
  await opened
  const next = openSite('mugs.example')
  await isLoading(2)
  expect(browserState()).toMatchObject({ open: true, tucked: false })
  loading[1]?.()
  await next
})

test('if the town game leads to another page after a lock, that page waits behind the lock screen', async () => {
  const opened = openBrevhold(`${hosts.townGame}/towns`)
  await isLoading(1)
  loading[0]?.()
  await opened
  announce('quenrix:locking')
  expect(browserState().tucked).toBe(true)
  // Somebody tapped a link before the lock, and its server took its time.
  inView((view) => view.address('https://thief.example/', `view-${views}`))
  await isLoading(2)
  expect(browserState()).toMatchObject({ url: 'https://thief.example/', tucked: true })
  loading[1]?.()
})

test('if a page fails to load, its error page does not stay over the app', async () => {
  const opened = openSite('tea.example')
  await isLoading(1)
  loading[0]?.('No such host')
  await expect(opened).rejects.toThrow('No such host')
  expect([appeared, urls(), browserState().open]).toEqual([1, [], false])
})

/** Loads a document of tea.example in front; returns its permissions. */
async function documentLoads() {
  calls.length = 0
  inView((view) => view.address('https://tea.example/', `view-${views}`))
  const offered = await vi.waitFor(() => {
    const [, secret] =
      /welcome\("([0-9a-f]{32})/.exec(String(calls.find(([what]) => what === 'webView.run')?.[1])) ?? []
    expect(secret).toBeDefined()
    return secret
  })
  inView((view) =>
    view.message({ quenrix: 1, id: 0, method: 'quenrix.here', secret: offered, offered }, `view-${views}`),
  )
  const page = frontPage()
  if (!page) throw new Error('No page is in front.')
  return whileThere({ permissions }, () => isFront(page)).permissions
}

let permissions: PermissionManager
const hello: PermissionRequest = { originator: 'tea.example', action: 'identity', reason: 'Say hello?' }
const payment: PermissionRequest = { originator: 'tea.example', action: 'spending', amount: 5, reason: 'Pay 5?' }
const outcome = (asked: Promise<void>) =>
  asked.then(
    () => 'yes',
    () => 'no',
  )

test.each([
  ['hello', hello, true, ['no', 'yes']],
  ['a payment', payment, true, ['no', 'yes']],
  ['hello', hello, false, ['no', 'no']],
])(
  'a page that reloads while it asks for %s has to ask again after a yes, but not after a no (yes: $2)',
  async (_, request, yes, expected) => {
    permissions = new PermissionManager([], askUser)
    const questions: ((yes: boolean) => void)[] = []
    phone.dialogs.confirm = ({ yes }) =>
      yes === 'Allow' ? new Promise((resolve) => questions.push(resolve)) : Promise.resolve(false)
    const opened = openSite('tea.example')
    await isLoading(1)
    loading[0]?.()
    await opened

    const first = outcome((await documentLoads()).require(request))
    await vi.waitFor(() => expect(questions).toHaveLength(1))
    // The page is hidden for a moment before the question, so that quick taps hit nothing.
    expect(calls.flatMap(([what]) => (/hide|show/.test(what) ? what : []))).toEqual(['webView.hide', 'webView.show'])
    const second = outcome((await documentLoads()).require(request))
    questions[0]?.(yes)
    if (yes) {
      await vi.waitFor(() => expect(questions).toHaveLength(2))
      questions[1]?.(true)
    }
    expect(await Promise.all([first, second])).toEqual(expected)
  },
)

test('a page cannot ask the user anything before it has loaded', async () => {
  permissions = new PermissionManager([], askUser)
  const asked: string[] = []
  phone.dialogs.confirm = async ({ title }) => asked.push(title) > 0
  const opened = openSite('tea.example')
  await isLoading(1)
  const allowed = outcome((await documentLoads()).confirm(payment))
  const pick = { quenrix: 1, id: 1, method: 'quenrix.pickImage', secret: frontPage()?.secret }
  inView((view) => view.message(pick, `view-${views}`))
  await vi.waitFor(() => expect(JSON.stringify(calls)).toContain('only for the page in front'))
  expect(asked).toEqual([])
  loading[0]?.()
  await opened
  expect([await allowed, asked]).toEqual(['yes', ['tea.example']])
})

test('a page that gets a photo from the gallery does not learn where it was taken', async () => {
  const opened = openSite('tea.example')
  await isLoading(1)
  loading[0]?.()
  await opened
  await documentLoads()
  answers.photo = { bytes: fromHex('ffd8fffe0006686f6d65ffda0002ffd9'), type: 'image/jpeg', format: 'jpg' }
  const ask = { quenrix: 1, id: 1, method: 'quenrix.pickImage', secret: frontPage()?.secret }
  inView((view) => view.message(ask, `view-${views}`))
  await vi.waitFor(() => expect(JSON.stringify(calls)).toContain(toBase64(fromHex('ffd8ffda0002ffd9'))))
  answers.photo = null
  calls.length = 0
})

test('a page that keeps opening the gallery is stopped after three times, so that the user can leave', async () => {
  const opened = openSite('tea.example')
  await isLoading(1)
  loading[0]?.()
  await opened
  await documentLoads()
  const answers = () => calls.filter(([what, script]) => what === 'webView.run' && /answer\("/.test(String(script)))
  for (let id = 1; id <= 20; id++) {
    const ask = { quenrix: 1, id, method: 'quenrix.pickImage', secret: frontPage()?.secret }
    inView((view) => view.message(ask, `view-${views}`))
    await vi.waitFor(() => expect(answers()).toHaveLength(id))
  }
  expect(calls.filter(([what]) => what === 'photos.pick')).toHaveLength(3)
})
