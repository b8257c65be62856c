// A city of 300 buildings as its mayor sees it: ten years go by at the fast speed, with the budget open.
import { setTimeout } from 'node:timers/promises'
import type { Browser } from 'playwright-core'
import type { Figure } from '../measure.ts'
import { heldWhile } from '../page/frames.ts'
import { withStageOpen } from '../page/with-stage-open.ts'

/** Ten weeks a second, and 48 a year. */
const TEN_YEARS_MS = 48_000

async function measureIn(browser: Browser, address: string): Promise<Figure[]> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, hasTouch: true, isMobile: true })
  const page = await context.newPage()
  await page.goto(`${address}/test/stage/index.html?show=City&at=city&led=30`)
  await page.getByRole('button', { name: 'City', exact: true }).click()
  await page.getByRole('button', { name: 'Budget', exact: true }).click()
  // Gives its pictures time to load, one after the other.
  await setTimeout(5_000)
  const longest = await heldWhile(page, () => setTimeout(TEN_YEARS_MS))
  return [{ what: 'the longest time for which the page could draw nothing', value: longest, atMost: 50, unit: 'ms' }]
}

export const tenYearsOfACity = {
  name: 'ten years of a city with its budget open',
  measure: () => withStageOpen(measureIn),
}
