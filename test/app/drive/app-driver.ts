// Drives the app as its user does. Every whole-app test presses buttons through these functions, so that a new label is
// only one change.
import { text as textOf } from 'node:stream/consumers'
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'

const passwordField = (page: Page): Locator => page.getByLabel('Password', { exact: true })
const repetitionField = (page: Page): Locator => page.getByLabel('Password again', { exact: true })
const press = (page: Page, name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click()

/** Goes to one of the two halves of the app. */
async function goTo(page: Page, half: 'Wallet' | 'Apps'): Promise<void> {
  const halves = page.getByRole('navigation', { name: 'Wallet and apps' })
  if (await halves.isVisible()) return halves.getByRole('button', { name: half }).click()
  // On a wide screen, the desktop covers both buttons; its taskbar leads to the wallet.
  if (half === 'Wallet')
    await page
      .getByRole('region', { name: 'Taskbar' })
      .getByRole('button', { name: /\d BSV|WALLET/ })
      .click()
}

/** Waits until the wallet is open, with no dialog in front of it. */
const shellIsOpen = (page: Page): Promise<void> => page.getByRole('button', { name: 'Settings', exact: true }).waitFor()

/** Makes the first wallet and confirms that its words are written down; returns the words. */
export async function createWallet(page: Page, password: string): Promise<string> {
  await chooseFirstPassword(page, password)
  return confirmPhrase(page)
}

export async function chooseFirstPassword(page: Page, password: string): Promise<void> {
  await passwordField(page).fill(password)
  await repetitionField(page).fill(password)
  await page.getByRole('button', { name: /^(Create|Restore) wallet$/ }).click()
}

/** Says that the words on the screen are written down; returns them. */
export async function confirmPhrase(page: Page): Promise<string> {
  const dialog = page.getByRole('dialog', { name: 'Your recovery phrase' })
  await dialog.waitFor()
  const words = await dialog.getByRole('listitem').allInnerTexts()
  await dialog.getByRole('checkbox').check()
  await press(page, 'Open my wallet')
  await shellIsOpen(page)
  return words.join(' ')
}

export async function unlock(page: Page, password: string): Promise<void> {
  await passwordField(page).fill(password)
  await press(page, 'Open wallet')
  await shellIsOpen(page)
}

/** Opens a wallet whose words were never confirmed, and confirms them; returns the words. */
export async function unlockNew(page: Page, password: string): Promise<string> {
  await passwordField(page).fill(password)
  await press(page, 'Open wallet')
  return confirmPhrase(page)
}

/** Types a password that does not open the wallet; returns what the screen says. */
export async function failToUnlock(page: Page, password: string): Promise<string> {
  await passwordField(page).fill(password)
  await press(page, 'Open wallet')
  // By then, the message of an earlier try is gone.
  await expect.poll(() => passwordField(page).inputValue()).toBe('')
  return page.getByRole('alert').innerText()
}

export async function lock(page: Page): Promise<void> {
  // An open app covers the way to the settings.
  await goTo(page, 'Wallet')
  await press(page, 'Settings')
  await press(page, 'Lock')
  await passwordField(page).waitFor()
}

/** Goes from the lock screen of a wallet whose password is lost to the first screen of a new device. */
export async function startOver(page: Page): Promise<void> {
  for (const wrong of ['wrong password 1', 'wrong password 2']) await failToUnlock(page, wrong)
  await press(page, 'I cannot get in')
  await page.getByLabel('Type START OVER to confirm').fill('START OVER')
  await press(page, 'Start over with an empty wallet')
  await repetitionField(page).waitFor()
}

/** Puts a wallet file in place of the one on this device; its own password opens it then. */
export async function restoreWalletFile(page: Page, json: string): Promise<void> {
  const known = page.getByText('I already have one', { exact: true }).first()
  if (await known.isVisible()) await known.click()
  const chooser = page.waitForEvent('filechooser')
  await press(page, 'Restore from a wallet file')
  await (await chooser).setFiles({ name: 'wallet.json', mimeType: 'application/json', buffer: Buffer.from(json) })
  await page.getByText('Wallet file restored.').waitFor()
}

export async function receiveAddress(page: Page): Promise<string> {
  await press(page, 'Receive')
  const address = await page.getByRole('main').locator('code').innerText()
  await goTo(page, 'Wallet')
  return address
}

/** "1.25 BSV", or "Not read yet". */
export async function balance(page: Page): Promise<string> {
  const text = await page.getByRole('region', { name: 'Balance' }).innerText()
  return /^(?:Not read yet|[\d.,]+ BSV)/m.exec(text)?.[0] ?? text
}

/** Pays an address, a person or a paymail, in BSV, without waiting for the result. */
export async function startSending(page: Page, to: string, amount: string): Promise<void> {
  await press(page, 'Send')
  await page.getByLabel('Send to').fill(to)
  await page.getByLabel('Amount').fill(amount)
  await press(page, `Send ${amount} BSV`)
  // Payments of more than a few dollars have to be confirmed.
  const yes = page.getByRole('button', { name: 'Send now' })
  if (await yes.isVisible()) await yes.click()
}

/** Pays like `startSending`, and waits until the payment is done; returns what the screen says about it. */
export async function send(page: Page, to: string, amount: string): Promise<string> {
  await startSending(page, to, amount)
  const done = page.getByRole('button', { name: 'Done', exact: true })
  await done.waitFor()
  const text = await page.getByRole('heading', { name: /^Sent / }).innerText()
  await done.click()
  return text
}

/** The titles of the latest lines of the history. */
export async function history(page: Page): Promise<string[]> {
  await press(page, 'Activity')
  await press(page, 'All activity →')
  const lines = page.getByRole('list', { name: 'Activity' }).getByRole('listitem')
  await lines.first().waitFor()
  const titles = await lines.evaluateAll((all) => all.map((line) => line.querySelector('b')?.textContent ?? ''))
  await goTo(page, 'Wallet')
  return titles
}

/** Opens a web page over the app. */
export async function openWebPage(page: Page, address: string): Promise<void> {
  const browser = await openApp(page, 'Browser')
  await browser.getByRole('button', { name: 'New tab', exact: true }).first().click()
  await browser.getByLabel('Go to').filter({ visible: true }).fill(address)
  await press(page, 'Go')
  // The bar has this button once the page has loaded.
  await page.getByRole('region', { name: 'The open site' }).getByRole('button', { name: 'Reload' }).waitFor()
}

/** Opens an app from the list of all apps. */
export async function openApp(page: Page, name: string): Promise<Locator> {
  await goTo(page, 'Apps')
  const home = page.getByRole('button', { name: 'home', exact: true })
  if (await home.isVisible()) await home.click()
  await page.getByRole('button', { name: 'All apps', exact: true }).last().click()
  await page.getByRole('dialog', { name: 'All apps' }).getByRole('button', { name, exact: true }).first().click()
  const app = page.getByRole('region', { name, exact: true })
  // Some apps have tabs instead of a title.
  await app.getByRole('heading').or(app.getByRole('tab')).first().waitFor()
  return app
}

/** Adds a wallet by its recovery phrase, under a name. */
export async function addWalletByPhrase(page: Page, phrase: string, name: string): Promise<void> {
  await press(page, 'Settings')
  await press(page, 'Add a wallet')
  await page.getByRole('textbox', { name: 'Your 12 or 24 word recovery phrase' }).fill(phrase)
  await page.getByLabel('Name it').fill(name)
  await press(page, 'Find everything')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await goTo(page, 'Wallet')
}

/** Backs up all wallets; returns the file's text. */
export async function backUp(page: Page, password: string, how: 'Backup file' | 'Locked backup file'): Promise<string> {
  await press(page, 'Settings')
  await press(page, 'Back up')
  await page.getByRole('radio', { name: how, exact: true }).check()
  await page.getByRole('textbox', { name: 'Your Quenrix password' }).fill(password)
  const download = page.waitForEvent('download')
  await press(page, 'Share the file')
  const text = await textOf(await (await download).createReadStream())
  await page.getByRole('dialog').getByText('Close', { exact: true }).click()
  await goTo(page, 'Wallet')
  return text
}

/** Makes the first wallet of a new device from an unlocked backup file. */
export async function restoreBackupFile(page: Page, password: string, json: string): Promise<void> {
  await page.getByText('I already have one', { exact: true }).first().click()
  await page.getByText('Quenrix backup file', { exact: true }).click()
  const file = { name: 'backup.json', mimeType: 'application/json', buffer: Buffer.from(json) }
  await page.getByLabel('Your Quenrix backup file').setInputFiles(file)
  await chooseFirstPassword(page, password)
  await shellIsOpen(page)
}

/** Each wallet's name and what it holds, as the list of wallets shows them. */
export async function walletsHeld(page: Page): Promise<string[]> {
  await page.getByRole('button', { name: /: switch wallets$/ }).click()
  const wallets = page.getByRole('dialog').getByRole('region')
  await wallets.first().waitFor()
  const names = await wallets.evaluateAll((all) => all.map((wallet) => wallet.getAttribute('aria-label')))
  // The amount is on its own line, after an address that may end in a digit.
  const amounts = (await wallets.allInnerTexts()).map((text) => /^[\d.]+ BSV/m.exec(text)?.[0])
  const held = names.map((name, at) => `${name}: ${amounts[at]}`)
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).click()
  return held
}

export const closeWebPage = (page: Page): Promise<void> => press(page, 'Close this site, back to Quenrix')

/** Opens one of the tabs for something that the wallet holds, by its name on the home screen: "Solana", "Receive". */
export async function openHolding(page: Page, name: string, tab: 'Receive' | 'Send' | 'Swap'): Promise<void> {
  const held = page.getByRole('region', { name: 'What you hold' })
  const row = held.getByRole('button', { name })
  const folded = held.getByRole('button', { name: /more(, empty)?$/, expanded: false })
  // Whatever is empty is folded into one line.
  await row.or(folded).first().waitFor()
  if (!(await row.isVisible())) await folded.click()
  await row.click()
  await page.getByRole('dialog', { name }).getByRole('tab', { name: tab }).click()
}

/** The wallet's address on another chain. */
export async function coinAddress(page: Page, name: string): Promise<string> {
  await openHolding(page, name, 'Receive')
  const address = await page.getByRole('dialog').locator('code').innerText()
  await press(page, 'Close')
  return address
}

const openNames = async (page: Page, kind: '$handle' | '.vyk domains'): Promise<void> => {
  await page.getByRole('button', { name: /^Edit your profile/ }).click()
  await page.getByText('$handle, paymail & domains', { exact: true }).click()
  await page.getByText(kind, { exact: true }).first().click()
}
const closeDialog = (page: Page): Promise<void> =>
  page.getByRole('dialog').getByRole('button', { name: 'Close', exact: true }).click()

/** Claims a handle by which others can find this wallet. */
export async function claimHandle(page: Page, handle: string): Promise<void> {
  await openNames(page, '$handle')
  await page.getByLabel('Handle', { exact: true }).fill(handle)
  await press(page, 'Claim it')
  await page.getByText(`$${handle} claimed.`).waitFor()
  await closeDialog(page)
}

/** Buys a name like sam.vyk. */
export async function registerDomain(page: Page, name: string): Promise<void> {
  await openNames(page, '.vyk domains')
  await page.getByLabel('Name', { exact: true }).fill(name)
  await page.getByRole('button', { name: /^Register for / }).click()
  await press(page, 'Register')
  await page.getByText(`${name} registered.`).waitFor()
  await closeDialog(page)
}

/** The handle and the domains that the wallet's owner sees as theirs. */
export async function ownNames(page: Page): Promise<string[]> {
  await openNames(page, '$handle')
  const handle = await page
    .getByText(/^You hold /)
    .locator('b')
    .innerText()
  await page.getByText('.vyk domains', { exact: true }).first().click()
  const domains = page.getByRole('article').locator('b')
  await domains.first().waitFor()
  const names = await domains.allInnerTexts()
  await closeDialog(page)
  return [handle, ...names]
}

/** Accepts the payment that a person sent; returns what the screen says about it. */
export async function acceptPayment(page: Page): Promise<string> {
  await press(page, 'Receive')
  await press(page, 'Accept')
  const taken = await page.getByText(/ sats are yours\.$/).innerText()
  await goTo(page, 'Wallet')
  return taken
}

/** Closes every dialog and goes back to the wallet's first screen, as it is when the wallet is opened. */
export async function goHome(page: Page): Promise<void> {
  const dialog = page.getByRole('dialog').last()
  // Also closes a dialog that is still loading now.
  await page.addLocatorHandler(dialog, (open) => open.press('Escape'))
  await goTo(page, 'Apps')
  await goTo(page, 'Wallet')
  await page.removeLocatorHandler(dialog)
}

/** What to press, by its name, or what to type into fields, by their labels. */
export type Step = string | RegExp | Readonly<Record<string, string>>

/** Takes one step after the other: `follow(page, 'Send', { Amount: '0.5' })`. */
export async function follow(page: Page, ...steps: readonly Step[]): Promise<void> {
  for (const step of steps) {
    if (typeof step === 'string' || step instanceof RegExp) await pressAny(page, step)
    else
      for (const [label, text] of Object.entries(step)) await page.getByLabel(label, { exact: true }).last().fill(text)
  }
}

/** Presses a button, a tab, a choice or something that unfolds. If several have that name, it is the one in front. */
async function pressAny(page: Page, name: string | RegExp): Promise<void> {
  const named = { name, exact: true }
  const choice = page.locator('label').filter({ has: page.getByRole('radio', named) })
  // A row of settings, or "Details".
  const fold = page.locator('summary').filter({ has: page.getByText(name, { exact: true }) })
  const front = page.getByRole('button', named).or(page.getByRole('tab', named)).or(choice).or(fold).last()
  // Wait for this: a busy button may open a question that has a button of the same name, but a click stays with the one
  // that it found first.
  await front.and(page.locator(':not([aria-busy="true"])')).waitFor()
  await front.click()
}
