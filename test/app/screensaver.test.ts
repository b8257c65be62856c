// The screensaver: chosen in the settings, it comes when nothing was touched, and what ends it does nothing else.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'

/**
 * Makes everything that looks every five seconds look every 40 ms, so that ten minutes without a touch are over in five
 * seconds.
 */
const hurry = () => {
  const wait = window.setInterval
  const hurried = (task: TimerHandler, ms?: number, ...rest: unknown[]) => wait(task, ms === 5_000 ? 40 : ms, ...rest)
  Object.assign(window, { setInterval: hurried })
}

const cover = (page: Page) => page.getByRole('dialog', { name: 'Screensaver' })

test('a tap, a key or the way back ends the screensaver, and presses nothing that lies beneath it', async () => {
  const { page } = await openWallet({ viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true })
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  await page.getByText('Display and starting up').click()
  await page.addInitScript(hurry)
  await page.getByLabel('The screensaver comes').selectOption('after 10 minutes')
  await page.getByLabel('Password', { exact: true }).waitFor()
  await unlock(page, PASSWORD)

  const send = page.getByRole('button', { name: 'Send', exact: true })
  await send.evaluate((button) => {
    button.addEventListener('click', () => button.setAttribute('data-pressed', 'yes'))
  })
  const pressed = () => send.getAttribute('data-pressed')
  const { x = 0, y = 0, width = 0, height = 0 } = (await send.boundingBox()) ?? {}
  await cover(page).waitFor()
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  await expect.poll(() => cover(page).count()).toBe(0)
  expect(await pressed()).toBeNull()

  await send.focus()
  await page.mouse.move(100, 300)
  // A mouse that does not move does not end the screensaver.
  await cover(page).locator('canvas').waitFor()
  await page.keyboard.press('Enter')
  await expect.poll(() => cover(page).count()).toBe(0)
  expect(await pressed()).toBeNull()

  await cover(page).waitFor()
  await page.goBack()
  await expect.poll(() => cover(page).count()).toBe(0)
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  await page.getByLabel('Send to').waitFor()
  await page.context().close()
})
