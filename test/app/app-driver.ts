// The app as its user drives it: every whole-app test presses buttons through these, so that a new label is one change.
import type { Locator, Page } from 'playwright-core'

const passwordField = (page: Page): Locator => page.getByLabel('Password', { exact: true })
const repetitionField = (page: Page): Locator => page.getByLabel('Password again', { exact: true })
const press = (page: Page, name: string): Promise<void> => page.getByRole('button', { name, exact: true }).click()

/** The wallet is open, and no dialog stands before it. */
const shellIsOpen = (page: Page): Promise<void> => page.getByRole('button', { name: 'Settings' }).waitFor()

/** Makes the first wallet and confirms that its words are written down; answers the words. */
export async function createWallet(page: Page, password: string): Promise<string> {
  await chooseFirstPassword(page, password)
  return confirmPhrase(page)
}

/** Makes the first wallet from a phrase that was written down before. */
export async function restoreWallet(page: Page, password: string, phrase: string): Promise<void> {
  await page.getByText('I already have one', { exact: true }).first().click()
  await page.getByLabel('Recovery phrase').fill(phrase)
  await chooseFirstPassword(page, password)
  await confirmPhrase(page)
}

async function chooseFirstPassword(page: Page, password: string): Promise<void> {
  await passwordField(page).fill(password)
  await repetitionField(page).fill(password)
  await press(page, 'Create wallet')
}

async function confirmPhrase(page: Page): Promise<string> {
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

/** Types a password that does not open the wallet; answers what the screen says. */
export async function failToUnlock(page: Page, password: string): Promise<string> {
  await passwordField(page).fill(password)
  await press(page, 'Open wallet')
  // The line of an earlier try goes when this one begins.
  await page.getByRole('button', { name: 'Working…' }).waitFor()
  return page.getByRole('alert').innerText()
}

export async function lock(page: Page): Promise<void> {
  await press(page, 'Settings')
  await press(page, 'Lock')
  await passwordField(page).waitFor()
}

/** From the lock screen of a wallet whose password is lost to that of a new device. */
export async function startOver(page: Page): Promise<void> {
  for (const wrong of ['wrong password 1', 'wrong password 2']) await failToUnlock(page, wrong)
  await press(page, 'I cannot get in')
  await page.getByLabel('Type START OVER to confirm').fill('START OVER')
  await press(page, 'Start over with an empty wallet')
  await repetitionField(page).waitFor()
}

/** Puts a wallet file in place of the one on this device; its own password opens it then. */
export async function restoreWalletFile(page: Page, json: string): Promise<void> {
  const chooser = page.waitForEvent('filechooser')
  await press(page, 'Restore from a wallet file')
  await (await chooser).setFiles({ name: 'wallet.json', mimeType: 'application/json', buffer: Buffer.from(json) })
  await page.getByText('Wallet file restored.').waitFor()
}

/** The address on the wallet's first screen. */
export const receiveAddress = (page: Page): Promise<string> => page.locator('main code').innerText()

/** "1.25 BSV", or "Not read yet". */
export const balance = (page: Page): Promise<string> =>
  page.getByRole('region', { name: 'Balance' }).getByRole('paragraph').innerText()
