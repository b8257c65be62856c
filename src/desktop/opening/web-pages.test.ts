// @vitest-environment happy-dom
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { announce, listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { browserState, closeSite, openBrevhold, openSite } from '#facade/browser/browser.ts'
import { fakePhone } from '#phone/phone.testing.ts'
import { usePhone } from '#phone/phone.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { browserWindow } from '../windows/browser-tabs.ts'
import { changeWindows, windowsNow } from '../windows/open-windows.ts'
import { listenToOpenings } from './listen-to-openings.ts'
import { createOpener } from './opener.ts'

const { phone, inView, calls, answers } = fakePhone()
const opener = createOpener({
  apps: () => [],
  entryOf: (id) => ({ id, name: id, glyph: '', note: '', group: 'app' }),
  onOpen: (address) => void openSite(address),
  onWallet: () => {},
  onShow: () => {},
})

beforeAll(() => {
  usePhone(phone)
  fakeFacade({ wallet: { identityAddress: new Error('The wallet has no identity.') } })
  const stops = [listenToOpenings(opener, () => {}), listen('quenrix:game', (address) => void openBrevhold(address))]
  return () => {
    for (const stop of stops) stop()
  }
})
afterEach(async () => {
  await closeSite()
  changeWindows(() => [])
})

const browser = () => browserWindow(windowsNow())?.browser
const tabs = () => browser()?.tabs.map(({ title }) => title)
const isOpen = (url: string) => vi.waitFor(() => expect(browserState()).toMatchObject({ open: true, url }))

async function openTab(host: string): Promise<number> {
  answers.openView = `view of ${host}`
  opener.openBrowserTab(`https://${host}/`)
  await isOpen(`https://${host}/`)
  return browser()?.shown ?? 0
}

test('a tab follows its own page, even if another was open before, and does not follow the town game', async () => {
  await openTab('tea.example')
  await openTab('mugs.example')
  expect(browser()?.panel).toBe(null)
  inView((view) => view.address('https://cups.example/', 'view of mugs.example'))
  expect(tabs()).toEqual(['tea.example', 'cups.example'])

  answers.openView = 'view of the town'
  opener.launchId('brevhold')
  await vi.waitFor(() => expect(browserState().url).toContain(hosts.townGame))
  inView((view) => view.address(`${hosts.townGame}/towns`, 'view of the town'))
  await closeSite()
  expect([tabs(), browser()?.panel]).toEqual([['tea.example', 'cups.example'], null])
})

test('a page that is hidden behind the app comes back at a press on its tab, and closes with the tab', async () => {
  await openTab('mugs.example')
  const tea = await openTab('tea.example')
  announce('quenrix:note-open', { app: 'wallet', go: {} })
  expect(browserState().tucked).toBe(true)
  calls.length = 0
  opener.showTab(tea)
  expect([browserState().tucked, calls]).toEqual([false, [['webView.show']]])
  opener.closeTab(tea)
  expect([browserState().open, tabs(), browser()?.panel]).toEqual([false, ['mugs.example'], null])
})

test('a page that was opened while the wallet was being locked does not cover the lock screen', async () => {
  const stop = listenToOpenings(opener, () => {})
  announce('quenrix:locking')
  await openTab('tea.example')
  expect(browserState().tucked).toBe(false)
  stop()
  expect(browserState().tucked).toBe(true)
})
