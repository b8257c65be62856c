// People press what they see. Whatever appears by itself in the meantime must neither take the press nor push its
// target away.
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { follow, openApp, openHolding } from './drive/app-driver.ts'
import { fund, openWallet } from './drive/open-wallet.ts'

const WORDS = 'legal winner thank year wave sausage worth useful legal winner thank yellow'
/** As tall as a picture. */
const AD = { url: 'https://tea.example', text: 'Tea. '.repeat(200) }

const openPhone = () => openWallet({ hasTouch: true, isMobile: true })
const named = (page: Page, name: string) => page.getByText(name, { exact: true }).filter({ visible: true })
const isChosen = (page: Page, name: string) => page.getByRole('radio', { name, exact: true }).isChecked()

/** Taps where something was before the rest appeared. */
async function tapWhereSeen(page: Page, target: Locator, rest?: () => Promise<unknown>): Promise<void> {
  // The box is measured once, before `rest` runs, and the tap goes to those old coordinates.
  // Tapping through the locator would find the element again after a shift, and so hide the very
  // jump that these tests look for.
  const seen = await target.boundingBox()
  if (!seen) throw new Error('Nobody can aim at what is out of sight.')
  await rest?.()
  await page.touchscreen.tap(seen.x + seen.width / 3, seen.y + seen.height / 2)
}

async function closeAndOpen(page: Page, name: string): Promise<void> {
  await follow(page, `close ${name}`)
  await openApp(page, name)
}

test('a tap hits its target even if an ad or a picture appears, and the draft keeps what was chosen', async () => {
  const { page } = await openPhone()
  // The executor of a promise runs at once, so `bringAd` is already the real resolver when the
  // next statement starts. The empty function only satisfies the type until then.
  let bringAd = () => {}
  const asked = new Promise<void>((resolve) => {
    bringAd = resolve
  })
  // The route is set before the app opens, so that no request for an ad can slip past it. Its
  // answer waits for `bringAd`, which is called only after the target was measured.
  await page.route(/\/api\/ads\/current\/square/, async (route) => {
    await asked
    await route.fulfill({ json: { showing: AD, changesIn: 600 }, headers: { 'access-control-allow-origin': '*' } })
  })
  await openApp(page, 'Brakewood')
  await follow(page, 'submit a post', { title: 'Where is a good doctor?' })
  await tapWhereSeen(page, named(page, 'anonymously'), async () => {
    bringAd()
    await page.getByRole('complementary', { name: 'Advertisement' }).waitFor()
  })
  await expect.poll(() => isChosen(page, 'anonymously')).toBe(true)
  // The form is closed and opened again, so what it shows next comes from the kept draft and not
  // from the fields that were just filled.
  await closeAndOpen(page, 'Brakewood')
  await follow(page, 'submit a post')
  expect(await page.getByLabel('title', { exact: true }).inputValue()).toBe('Where is a good doctor?')
  expect(await isChosen(page, 'anonymously')).toBe(true)

  await openApp(page, 'Sites')
  await follow(page, 'Put up a site', { 'Or write it here': 'Our doctor\nis in the white house.' })
  // Leaving the field opens the page's picture.
  await tapWhereSeen(page, named(page, 'Sealed'))
  await expect.poll(() => isChosen(page, 'Sealed')).toBe(true)
  await closeAndOpen(page, 'Sites')
  await follow(page, 'Put up a site')
  expect(await page.getByLabel('Or write it here').inputValue()).toMatch(/^Our doctor/)
  expect(await isChosen(page, 'Sealed')).toBe(true)
  await page.context().close()
})

test('a checkbox or a note that appears just before a tap does not take the tap', async () => {
  const { page } = await openPhone()
  // In satoshis: 50 BSV, enough for the 45 that are swapped below.
  await fund(page, 5_000_000_000)
  await openHolding(page, 'Solana', 'Swap')
  await follow(page, 'Swap the other way', { 'BSV to pay': '45' })
  const agreement = page.getByRole('checkbox', { name: /^I accept a price impact/ })
  // Either label will do, because the button may still be waiting for its price when it is
  // measured. The tap itself no longer looks at the label.
  await tapWhereSeen(page, page.getByRole('button', { name: /^(Getting a price|Swap 45)/ }), () => agreement.waitFor())
  expect(await agreement.isChecked()).toBe(false)
  await follow(page, 'Close', 'Settings', 'Add a wallet', { 'Your 12 or 24 word recovery phrase': WORDS })
  const name = page.getByLabel('Name it')
  await tapWhereSeen(page, name, () => page.getByText('This phrase is from Yours Wallet').waitFor())
  // A focused field proves that the tap landed on it and not on the note that had just appeared.
  await expect.poll(() => name.evaluate((field) => field === document.activeElement)).toBe(true)
  await page.context().close()
})
