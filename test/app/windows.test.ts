// Open apps: several at a time, through changes of tab and screen, until they are closed or the wallet locks.
import { expect, test } from 'vitest'
import { createWallet, follow, goHome, lock, openApp, unlock } from './drive/app-driver.ts'
import { browser, network } from './drive/stage.ts'

const PASSWORD = 'correct horse battery'
const WIDE = { width: 1280, height: 800 }
const PHONE = { width: 412, height: 915 }

test.each([
  ['on a phone', PHONE, WIDE],
  ['on a wide screen', WIDE, PHONE],
])('%s three apps stay open as they were left, and the look stays after a lock', async (_, viewport, turned) => {
  const page = await browser.newPage({ viewport, reducedMotion: 'reduce' })
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  const accent = () => page.evaluate(() => getComputedStyle(document.documentElement).getPropertyValue('--copper'))

  const registry = await openApp(page, 'Registry')
  const name = registry.getByLabel('Name', { exact: true })
  await name.fill('tea')
  await openApp(page, 'Personalize')
  await follow(page, 'Mint', 'Dusk')
  const chosen = await accent()
  await openApp(page, 'ZEZ')

  await goHome(page)
  await page.setViewportSize(turned)
  await page.setViewportSize(viewport)
  await openApp(page, 'Registry')
  expect(await name.inputValue()).toBe('tea')

  // The back key of the phone, or of a browser, closes what is in sight. On a phone, the way home has put the other
  // apps away.
  const open = page.locator('[data-window]')
  for (const left of viewport === PHONE ? [2] : [2, 1, 0]) {
    await page.goBack()
    await expect.poll(() => open.count()).toBe(left)
  }

  await openApp(page, 'ZEZ')
  await lock(page)
  await page.reload()
  await unlock(page, PASSWORD)
  expect(await accent()).toBe(chosen)
  await follow(page, 'Apps')
  expect(await open.count()).toBe(0)
  await page.close()
})

test('the question of an app waits while another app is in front, and does not block that one', async () => {
  const page = await browser.newPage({ viewport: PHONE, reducedMotion: 'reduce' })
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  const bring = (id: string) =>
    page.evaluate((app) => window.dispatchEvent(new CustomEvent('quenrix:open-app', { detail: { id: app } })), id)

  await openApp(page, 'Den')
  await follow(page, /^Dice for five/)
  const question = page.getByRole('dialog')
  await question.waitFor()
  // Opens another app, as a notice on the phone does.
  await bring('vote')
  await question.waitFor({ state: 'hidden' })
  await follow(page, 'Yours')
  // The back key, too, only affects what is in sight.
  await page.goBack()
  await question.waitFor()
  expect(await page.locator('[data-window]').count()).toBe(1)
  await page.keyboard.press('Escape')
  await question.waitFor({ state: 'detached' })
  await page.close()
})

test('on an iPhone that is held sideways, nothing lies below its camera or its home bar', async () => {
  const page = await browser.newPage({ viewport: { width: 932, height: 430 }, reducedMotion: 'reduce' })
  const phone = await page.context().newCDPSession(page)
  await phone.send('Emulation.setSafeAreaInsetsOverride', { insets: { left: 59, right: 59, bottom: 21 } })
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  await openApp(page, 'Registry')
  const boxes = [page.locator('[data-window]'), page.getByRole('region', { name: 'Taskbar' })]
  for (const box of await Promise.all(boxes.map((one) => one.boundingBox()))) {
    expect(box?.x).toBeGreaterThanOrEqual(59)
    expect((box?.x ?? 0) + (box?.width ?? 0)).toBeLessThanOrEqual(932 - 59)
    expect((box?.y ?? 0) + (box?.height ?? 0)).toBeLessThanOrEqual(430 - 21)
  }
  // The list must leave the taskbar's buttons free.
  await page.getByRole('button', { name: 'Notifications' }).click()
  const list = await page.getByRole('dialog', { name: 'Notifications' }).boundingBox()
  const taskbar = await boxes[1]?.boundingBox()
  expect((list?.x ?? 0) + (list?.width ?? 0)).toBeLessThanOrEqual(932 - 59)
  expect((list?.y ?? 0) + (list?.height ?? 0)).toBeLessThanOrEqual(taskbar?.y ?? 0)
  // So the apps in the windows need not keep clear of them once more.
  expect(await boxes[0]?.evaluate((app) => getComputedStyle(app).getPropertyValue('--safe-left'))).toBe('0px')
  await page.close()
})
