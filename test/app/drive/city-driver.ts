// A city in the hands of a test: founded with real sats, then built as its player would.
import type { Page } from 'playwright-core'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import type { CityView } from '../../../src/apps/city/map/city-view.ts'
import type { CityAction } from '../../../src/apps/city/sim/actions/action.ts'
import { openApp } from './app-driver.ts'
import { network } from './stage.ts'

/** Makes the page's user the holder of a plot. */
export async function settle(page: Page, parcel: string): Promise<void> {
  const { address } = await page.evaluate(() => window.quenrix.wallet.identityAddress())
  network.reader.free.add(address)
  const deed = await page.evaluate(
    (plot) =>
      window.quenrix.wallet.signRecord({ p: 'morvik-deed', parcels: [plot], t: Math.floor(Date.now() / 1_000) }),
    parcel,
  )
  network.main.pay([{ script: fromHex(recordScript(deed.p, deed)), satoshis: 0 }])
  network.main.mine()
}

/** Founds a city on the user's only deed, with 20,000 sats. */
export async function foundCity(page: Page, name: string): Promise<void> {
  await openApp(page, 'Viv Evizu')
  await page.getByRole('button', { name: /Not started/ }).click()
  await page.getByLabel('Name', { exact: true }).fill(name)
  await page.getByRole('button', { name: `Found ${name} for 20,000 sats` }).click()
  await page.getByText(`${name} is founded`).waitFor()
}

/** What the city's screen lends to scripts, on pages that ask for it before a city is opened. */
export interface LentCity {
  view: CityView
  cost(action: CityAction): { ok: boolean }
  hashOf(): string
}

export const askForCity = (page: Page) => page.evaluate(() => Object.assign(window, { __vivevizuTest: true }))

export type Tile = readonly [x: number, y: number]

/** Moves one finger over the map, from the middle of one tile to the middle of another. */
export async function drag(page: Page, from: Tile, to: Tile = from): Promise<void> {
  const spots = await page.evaluate(
    async ([[x0, y0], [x1, y1]]) => {
      const { view } = (window as unknown as { __city: LentCity }).__city
      view.center((x0 + x1 + 1) / 2, (y0 + y1 + 1) / 2)
      // A slow page may still be on its way there, so wait until it stands still.
      const spot = () => JSON.stringify(view.toScreen(x0, y0))
      let last = ''
      for (let still = 0; still < 3; ) {
        await new Promise(requestAnimationFrame)
        still = spot() === last ? still + 1 : 0
        last = spot()
      }
      const map = document.querySelector('canvas[aria-label$="seen from above"]')?.getBoundingClientRect()
      return [view.toScreen(x0 + 0.5, y0 + 0.5), view.toScreen(x1 + 0.5, y1 + 0.5)].map(({ sx, sy }) => ({
        x: sx + (map?.left ?? 0),
        y: sy + (map?.top ?? 0),
      }))
    },
    [from, to] as const,
  )
  const devtools = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', at?: { x: number; y: number }) =>
    devtools.send('Input.dispatchTouchEvent', { type, touchPoints: at ? [at] : [] })
  const frame = () => page.evaluate(() => new Promise<number>(requestAnimationFrame))
  await touch('touchStart', spots[0])
  await touch('touchMove', spots[1])
  await frame()
  await touch('touchMove', spots[1])
  await frame()
  await touch('touchEnd')
  await devtools.detach()
}
