// A collector's wallet in the built app, on a processor slowed down four times: how soon the page answers a tap.
import type { Browser, Page } from 'playwright-core'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { MasterWallet } from '#engine/master-wallet.ts'
import { seal } from '#facade/vault/sealing/seal.ts'
import { trimSnapshot } from '#facade/vault/trim.ts'
import { inscribeMany, type NewInscription } from '../../network/assets.ts'
import type { Network } from '../../network/open.ts'
import { follow, goHome, type Step } from '../../test/app/drive/app-driver.ts'
import { calmest, type Figure } from '../measure.ts'
import { slowestAnswer } from '../page/frames.ts'
import { withAppOpen } from '../page/with-app-open.ts'

export const PASSWORD = 'correct horse battery'
export const PIECES = 20_001
const PAYMENTS = 5_000
export const SLOWED_DOWN = 4
const PIECES_PER_TRANSACTION = 200
/** How many addresses the pieces are spread over, so that none holds more than the wallet reads of one. */
const HOMES = 6

type PieceOf = (n: number) => NewInscription

/** Puts all pieces and payments on the chain; returns the wallet's file as a save would leave it. */
export async function collect(
  network: Network,
  pieceOf: PieceOf = (n) => ({ body: `${n}` }),
  payments = PAYMENTS,
): Promise<string> {
  lendCurveToLibrary()
  const before = { ...hosts }
  setHosts(network.hosts)
  const wallet = new MasterWallet(null)
  await wallet.createNativeWallet('Collector', PHRASE)
  const homes = wallet.allAddresses().slice(0, HOMES)
  for (let made = 0; made < PIECES; made += PIECES_PER_TRANSACTION) {
    const pieces = Array.from({ length: Math.min(PIECES_PER_TRANSACTION, PIECES - made) }, (_, n) => pieceOf(made + n))
    inscribeMany(network.main, homes[(made / PIECES_PER_TRANSACTION) % HOMES] ?? '', pieces)
  }
  for (let n = 0; n < payments; n++) {
    network.main.pay(homes[n % HOMES] ?? '', 100_000 + n)
    if (n % 50 === 0) network.main.mine()
  }
  network.main.mine()
  await wallet.refresh()
  await wallet.settled()
  if (wallet.ordinals.length !== PIECES) throw new Error(`The wallet found ${wallet.ordinals.length} pieces.`)
  wallet.snapshot()
  const file = await seal(trimSnapshot(wallet.export()), PASSWORD)
  wallet.close()
  setHosts(before)
  return JSON.stringify(file)
}

/** Each begins at the wallet's home; the last press is the one that is measured. */
const TAPS: readonly Step[][] = [
  ['Send'],
  ['Activity', 'All activity →'],
  ['Manage tokens →'],
  [/^Bitcoin SV/],
  [/switch wallets$/],
  [/^Edit your profile/, 'Use a piece I hold'],
  ['Settings'],
  ['Settings', 'Advanced settings'],
  ['Resync'],
]

async function tap(page: Page, way: readonly Step[]): Promise<number> {
  await follow(page, ...way.slice(0, -1))
  return SLOWED_DOWN * (await slowestAnswer(page, () => follow(page, ...way.slice(-1))))
}

async function slowestTap(page: Page): Promise<Figure> {
  let slowest: Figure = { what: '', value: 0, atMost: 100, unit: 'ms' }
  for (const way of TAPS) {
    const value = await calmest(async () => {
      await goHome(page)
      return tap(page, way)
    })
    if (value > slowest.value) slowest = { ...slowest, what: `the slowest answer to a tap, ${way.join(' ')}`, value }
  }
  return slowest
}

/** Milliseconds from the password to the balance, or to its refusal, on a page that was just loaded. */
export async function unlocking(page: Page, password: string): Promise<number> {
  await page.reload()
  await page.getByLabel('Password', { exact: true }).fill(password)
  return page.evaluate(
    () =>
      new Promise<number>((done) => {
        const began = performance.now()
        const look = new MutationObserver(() => {
          if (!document.querySelector('[aria-label=Balance], [role=alert]')?.textContent) return
          look.disconnect()
          requestAnimationFrame(() => setTimeout(() => done(performance.now() - began)))
        })
        look.observe(document.body, { childList: true, subtree: true })
        document.querySelector('form')?.requestSubmit()
      }),
  )
}

/**
 * What the whole history costs: how many times as many page elements as its first lines take, and how long a tap takes.
 */
async function wholeHistory(page: Page): Promise<Figure[]> {
  await goHome(page)
  await follow(page, 'Activity', 'All activity →')
  const lines = page.getByRole('list', { name: 'Activity' }).getByRole('listitem')
  await lines.first().waitFor()
  const elements = () => page.evaluate(() => document.querySelectorAll('*').length)
  const older = page.getByRole('button', { name: 'Show older' })
  // Scrolls as far down as the clicks on this button will later.
  await older.scrollIntoViewIfNeeded()
  const first = await elements()
  const end = page.getByText('That is everything, back to the first.')
  while (!(await end.count())) await older.or(end).click()
  const many = Number(await lines.first().getAttribute('aria-setsize'))
  const growth = (await elements()) / first
  const change = await calmest(async () => Math.max(await tap(page, ['Money']), await tap(page, ['All'])))
  return [
    { what: `page elements with ${many} lines of history`, value: growth, atMost: 1.3 },
    { what: 'a tap there is answered in', value: change, atMost: 100, unit: 'ms' },
  ]
}

async function measureIn(browser: Browser, network: Network): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.goto(network.app)
  await page.getByLabel('Password again', { exact: true }).waitFor()
  await page.evaluate((text) => window.quenrix.vault.importFile(text), await collect(network))
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN })
  const key = await calmest(() => unlocking(page, 'not the password'))
  const open = await calmest(() => unlocking(page, PASSWORD))
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  return [
    { what: 'the balance shows after its key is made in', value: Math.max(0, open - key), atMost: 500, unit: 'ms' },
    await slowestTap(page),
    ...(await wholeHistory(page)),
  ]
}

export const onASlowPhone = {
  name: 'a wallet of 20,001 pieces and 5,000 payments on a slow phone',
  measure: () => withAppOpen(measureIn),
}
