import axe from 'axe-core'
import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/**
 * What people with a screen reader would stumble over, and what reaches beyond the edge of the screen or of a dialog.
 */
export async function faultsOf(page: Page): Promise<string[]> {
  const loading = page.getByRole('status').filter({ hasText: /…$/ })
  await expect.poll(() => page.locator('[aria-busy=true]').or(loading).count()).toBe(0)
  // Whatever is behind a dialog was looked at before.
  const inFront = (await page.getByRole('dialog').count()) ? 'dialog' : 'html'
  // The script that looks is large, so a page only gets it once.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source)
  const serious = await page.evaluate(async (part) => {
    const { run } = (window as unknown as { axe: typeof axe }).axe
    const { violations } = await run(part, { resultTypes: ['violations'] })
    return violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')
  }, inFront)
  const cut = await page.evaluate(() =>
    [document.documentElement, ...document.querySelectorAll('dialog *')]
      .filter((frame) => frame === document.documentElement || getComputedStyle(frame).overflowY === 'auto')
      .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
      .map(({ scrollWidth, clientWidth }) => `${scrollWidth - clientWidth} px too wide`),
  )
  return [...serious.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`)), ...cut]
}
