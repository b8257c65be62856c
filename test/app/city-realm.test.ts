// A nation and a clan that two people see: one founds them, the other joins.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { inscribe } from '../../network/assets.ts'
import { openApp, unlock } from './drive/app-driver.ts'
import { settle } from './drive/city-driver.ts'
import { fund, openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

/**
 * Playwright refuses to click when several buttons match, so the first one is taken. With a
 * string, exact asks for the whole name in the same case; with a pattern it has no effect.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click()

test('one user founds a nation and a clan, another one joins, and both see it', async () => {
  const [ann, ben] = await Promise.all([openWallet(), openWallet()])
  await settle(ann.page, '0.0')

  await openApp(ann.page, 'Viv Evizu')
  await press(ann.page, 'Found your nation')
  const editor = ann.page.getByRole('dialog', { name: 'Found your nation' })
  await editor.getByLabel('Name', { exact: true }).fill('Lantern Coast')
  await editor.getByRole('radio', { name: 'Two bands across' }).check()
  await editor.getByRole('radio', { name: 'Land in teal' }).check()
  await editor.getByRole('radio', { name: 'Geopolitics' }).check()
  await press(ann.page, 'Proclaim the nation')
  await ann.page.getByText('In Geopolitics: your cities raid and can be raided').waitFor()

  await press(ann.page, 'Start a clan')
  await ann.page.getByLabel('Name', { exact: true }).fill('Lantern Row')
  await ann.page.getByLabel('Tag', { exact: true }).fill('lamp')
  // Moves the focus off the tag field, as a user does who has finished typing. The tag was typed
  // as lamp, and the answer shows it in capitals.
  await ann.page.getByLabel('Motto', { exact: true }).focus()
  await ann.page.getByText('[LAMP] is free.').waitFor()
  await press(ann.page, 'Start it')
  await ann.page.getByText('Lantern Row is yours.').waitFor()

  await openApp(ben.page, 'Viv Evizu')
  await press(ben.page, 'Join')
  await ben.page.getByText("You're in Lantern Row.").waitFor()
  await ben.page.getByRole('textbox', { name: 'Say something to your clan' }).fill('Good evening')
  await press(ben.page, 'Send')

  // The leader hears it, and sees two people.
  await ann.page.getByRole('log').getByText('Good evening').waitFor()
  // A pattern, because the button's name may hold more than the nation's name.
  await press(ben.page, /Lantern Coast/)
  const realm = ben.page.getByRole('dialog', { name: 'Lantern Coast' })
  await realm.getByText('0 cities · 0 people · 1 district').waitFor()
  await press(ben.page, 'Close')
  // A reload drops what the page had in memory and locks the wallet, hence the password and the
  // second opening of the app. The 2 of 50 below is Ann and Ben, read anew.
  await ann.page.reload()
  await unlock(ann.page, PASSWORD)
  await openApp(ann.page, 'Viv Evizu')
  await ann.page.getByText(/ · 2 of 50 · /).waitFor()
  await Promise.all([ann, ben].map(({ page }) => page.context().close()))
})

test('in party mode a deed can be locked, and it comes back when party mode ends', async () => {
  const { page } = await openWallet()
  // The deed below is inscribed to this address, and the reader is asked for the locks of the same
  // one.
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  network.numbers.set(address, [1])
  const map = { app: 'morvik', type: 'ord', p: 'morvik-deed', parcel: '1.0' }
  const card = inscribe(network.main, address, { contentType: 'image/svg+xml', body: '<svg/>', map })
  await settle(page, '1.0')
  await fund(page, 100_000)
  // Asks the reader again at each call, so that every check sees its state at that moment and not
  // what the screen claims.
  const places = async () =>
    (await (await fetch(`${network.hosts.reader}/api/vivevizu/party/locks/${address}`)).json()).deeds
  // The whole answer is compared: one deed, with the outpoint that the inscription returned, still
  // unlocked. The later checks look only at the lock, but toMatchObject still demands exactly one
  // entry in the list.
  expect(await places()).toEqual([{ parcel: '1.0', outpoint: card, locked: false }])

  await openApp(page, 'Viv Evizu')
  await press(page, 'Found your nation')
  await page.getByRole('checkbox', { name: /^A lawyer has read party mode/ }).check()
  await press(page, 'Open party mode')
  await page.getByText('Opened: it counts within a minute.').waitFor()
  await press(page, 'Cancel')
  await press(page, 'Found your nation')
  await page.getByRole('radio', { name: 'Party mode' }).check()
  await press(page, 'Proclaim the nation')
  // The number is part of the exact name, so this press also checks that one deed is offered for
  // locking.
  await press(page, 'Lock the other 1')
  await page.getByText('Your deed is locked.').waitFor()
  // Asked once, without polling: the reader has to know of the lock by the time the screen reports
  // it.
  expect(await places()).toMatchObject([{ locked: true }])

  await press(page, 'Change')
  await press(page, 'Close party mode')
  await page.getByText('Closed: locked deeds go back to their holders.').waitFor()
  expect(await places()).toMatchObject([{ locked: false }])
  await page.context().close()
})
