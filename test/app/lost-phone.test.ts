// A phone is lost: what its user finds on the next one, from the wallet file and from the twelve words.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { backUp, chooseFirstPassword, follow, openApp, restoreWalletFile, unlock } from './drive/app-driver.ts'
import { fund, openWallet, PASSWORD } from './drive/open-wallet.ts'
import { browser, network } from './drive/stage.ts'

/** Settings that are kept next to the wallet, and take long to make again by hand. */
const ARRANGED = {
  'quenrix.look': JSON.stringify({ corners: 'square', v: 2 }),
  'quenrix.desktop.shown': JSON.stringify(['mail', 'pet-game', 'den']),
}
/** Invitations as they were kept before they were sealed. */
const CODES = 'quenrix.vote.invites.ab'
/**
 * This is a bare object, while the app keeps a list once it has sealed them. The test expects that
 * list on the next phone.
 */
const INVITATIONS = { codes: ['one', 'two'], question: 'Tea?', at: 1 }

/** What is sealed under a key of the browser's storage; null if it is not sealed. */
const sealedIn = (page: Page, key: string) =>
  page.evaluate(async (name) => {
    // Wrapping and flattening lets a list and a bare value be read alike. A list with one sealed
    // text gives that text, a bare object gives the object itself, and a missing key gives
    // undefined. Only the text counts as sealed, so the other two end as null.
    const [part] = [JSON.parse(localStorage.getItem(name) ?? '[]')].flat()
    return typeof part === 'string' ? JSON.parse(await window.quenrix.wallet.varnokKept('open', part)) : null
  }, key)

/**
 * A new context shares no storage with the others, so it stands for a phone that has never seen
 * the wallet.
 */
async function emptyPhone(): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await page.getByText('I already have one', { exact: true }).first().waitFor()
  return page
}

async function publish(page: Page, name: string): Promise<void> {
  await openApp(page, 'Sites')
  await follow(page, 'Put up a site')
  // The wait has to begin before the click that opens the chooser, and it is awaited only
  // afterwards. Awaiting it here would block the click that it waits for.
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Choose files' }).click()
  const buffer = Buffer.from(`<title>${name}</title><h1>${name}</h1>`)
  await (await chooser).setFiles({ name: 'index.html', mimeType: 'text/html', buffer })
  await follow(page, 'Sealed', 'Publish', 'Publish')
  await page.getByText(/^void:\w{68}\.void$/).waitFor()
}

test('the wallet file brings everything back, and the recovery phrase all but what the screen names', async () => {
  const { page, phrase } = await openWallet()
  const { address, pub } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  // Number 21 is this wallet's own address, so the letter below goes to its own sender and one
  // phone is enough to both send and receive it. The network also has to know the public key for
  // that address.
  network.numbers.set(address, [21])
  network.reader.keys.set(address, pub)
  await fund(page, 5_000_000)

  await openApp(page, 'Mail')
  await follow(page, 'Write', { To: '#21', Subject: 'Tea', Letter: 'At five?' }, 'Send')
  await page.getByText('Sent to #21.').waitFor()
  await follow(page, 'Check')
  // The app also looks by itself, and may have been first.
  await page.getByText(/^(1 new|Nothing new\.)$/).waitFor()
  await follow(page, /^Inbox/, /Tea/)
  await page.getByText('At five?', { exact: true }).waitFor()
  await publish(page, 'Cellar')
  await openApp(page, 'Workshop')
  await page.getByLabel('The page').fill('<!doctype html><h1>Pips</h1>')
  await follow(page, 'Name and sign', { Title: 'Pips', Name: 'pips' }, 'Put in the Den', 'Publish')
  await page.getByText('Pips is in the Den, and on your desktop.').waitFor()
  const laid = { ...ARRANGED, [CODES]: JSON.stringify(INVITATIONS) }
  // These texts go straight into the storage, past the app, so the invitations lie there unsealed
  // when the wallet file is made.
  await page.evaluate((texts) => Object.assign(localStorage, texts), laid)
  // The letter was opened on this phone, but its text must not stand readable in the storage.
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('At five?')
  await page.getByRole('navigation', { name: 'Wallet and apps' }).getByRole('button', { name: 'Wallet' }).click()
  const file = await backUp(page, PASSWORD, 'Locked backup file')
  // The copy of the list of sites is sent some seconds after the last change.
  await expect.poll(() => network.reader.chat.boxes.size).toBeGreaterThan(0)
  await page.context().close()

  const next = await emptyPhone()
  await restoreWalletFile(next, file)
  await unlock(next, PASSWORD)
  // It is not enough that the setting is stored again, since the page also has to be drawn with
  // it.
  expect(await next.evaluate(() => document.documentElement.dataset.corners)).toBe('square')
  const kept = await next.evaluate((keys) => keys.map((key) => localStorage.getItem(key)), Object.keys(ARRANGED))
  // These two have to come back letter for letter. The invitations are left out, because they are
  // sealed on this phone and so no longer read the same.
  expect(kept).toEqual(Object.values(ARRANGED))
  // Sealing may finish some time after the unlock, and until then the answer is null.
  await expect.poll(() => sealedIn(next, CODES)).toEqual([INVITATIONS])
  await openApp(next, 'Mail')
  await next.getByRole('button', { name: /Tea/ }).click()
  await next.getByText('At five?', { exact: true }).waitFor()
  await openApp(next, 'Sites')
  await next.getByRole('button', { name: /Cellar/ }).waitFor()
  await openApp(next, 'Den')
  await next.getByRole('button', { name: /Pips/ }).first().waitFor()
  await next.context().close()

  const third = await emptyPhone()
  await third.getByText('I already have one', { exact: true }).first().click()
  await third.getByRole('textbox', { name: 'Recovery phrase' }).fill(phrase)
  // The user has to read what the words alone will not bring back before choosing a password.
  await third.getByText(/Letters, poll codes, small apps, .* come only with a wallet file/).waitFor()
  await chooseFirstPassword(third, PASSWORD)
  await third.getByRole('button', { name: 'Settings', exact: true }).waitFor()
  await openApp(third, 'Sites')
  // The list of sites comes back without the file, unlike the letters below.
  await third.getByRole('button', { name: /Cellar/ }).waitFor()
  await openApp(third, 'Mail')
  await third.getByText('No letters on this device').waitFor()
  await third.context().close()
})
