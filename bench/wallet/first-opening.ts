// Each screen's code loads when the screen is first opened: how long that takes on a processor slowed down four times.
// And how long sealing and opening a long text keeps the page from drawing.
import type { Browser, Locator, Page } from 'playwright-core'
import type { Network } from '../../network/open.ts'
import { createWallet, unlock } from '../../test/app/drive/app-driver.ts'
import { type Figure, ROUNDS } from '../measure.ts'
import { heldWhile, showing } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'
import { PASSWORD, SLOWED_DOWN } from './slow-phone.ts'

/** The longest text that can be kept. */
const LETTERS = 2_000_000

async function toMail(page: Page): Promise<Locator> {
  await page.getByRole('navigation', { name: 'Wallet and apps' }).getByRole('button', { name: 'Apps' }).click()
  await page.getByRole('button', { name: 'All apps', exact: true }).last().click()
  return page.getByRole('dialog', { name: 'All apps' }).getByRole('button', { name: 'Mail', exact: true }).first()
}

const sealing = (page: Page): Promise<number> =>
  heldWhile(page, () =>
    page.evaluate(async (letters) => {
      const { varnokKept } = window.quenrix.wallet
      const text = 'a'.repeat(letters)
      if ((await varnokKept('open', await varnokKept('seal', text))) !== text) throw new Error('It came back changed.')
    }, LETTERS),
  )

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  // This returns only when everything before it is saved, too. Otherwise the next start would ask for the words again.
  await page.evaluate(() => window.quenrix.wallet.saveSites([]))
  const rounds: { send: number; mail: number; held: number }[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await page.reload()
    await unlock(page, PASSWORD)
    const send = page.getByRole('button', { name: 'Send', exact: true })
    rounds.push({
      send: await showing(page, send, 'main input', SLOWED_DOWN),
      mail: await showing(page, await toMail(page), '[aria-label=Folder]', SLOWED_DOWN),
      held: SLOWED_DOWN * (await sealing(page)),
    })
  }
  const least = (one: 'send' | 'mail' | 'held') => Math.min(...rounds.map((round) => round[one]))
  return [
    { what: 'the first press on Send shows its field in', value: least('send'), atMost: 150, unit: 'ms' },
    { what: 'the first opening of Mail takes', value: least('mail'), atMost: 200, unit: 'ms' },
    { what: 'sealing and opening 2 MB holds the page', value: least('held'), atMost: 100, unit: 'ms' },
  ]
}

export const firstOpenings = { name: 'first openings on a slow phone', measure: () => withAppOpen(measureIn) }
