import { AxeBuilder } from '@axe-core/playwright'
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
  const { violations } = await new AxeBuilder({ page }).include(inFront).setLegacyMode().analyze()
  const serious = violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')
  const cut = await page.evaluate(() =>
    [document.documentElement, ...document.querySelectorAll('dialog *')]
      .filter((frame) => frame === document.documentElement || getComputedStyle(frame).overflowY === 'auto')
      .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
      .map(({ scrollWidth, clientWidth }) => `${scrollWidth - clientWidth} px too wide`),
  )
  return [...serious.flatMap(({ id, nodes }) => nodes.map(({ html }) => `${id}: ${html}`)), ...cut]
}
