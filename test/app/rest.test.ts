// What the app is busy with while nobody touches it. Every frame that shows nothing new takes some of a phone's battery.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { follow, openApp } from './drive/app-driver.ts'
import { openWallet } from './drive/open-wallet.ts'

/** How many frames the page asks for in half a second, and how many animations the browser runs by itself. */
const work = (page: Page) =>
  page.evaluate(async () => {
    const ask = window.requestAnimationFrame
    let frames = 0
    window.requestAnimationFrame = (draw) => {
      frames++
      return ask(draw)
    }
    await new Promise((done) => setTimeout(done, 500))
    window.requestAnimationFrame = ask
    return { frames, animations: document.getAnimations().filter(({ playState }) => playState === 'running').length }
  })

test('the browser may rest while nothing moves, and while what moves is behind another app', async () => {
  const { page } = await openWallet({ reducedMotion: 'no-preference' })
  const frames = async () => (await work(page)).frames
  await follow(page, 'Apps')
  await page.locator('main[data-vyk] canvas').nth(1).waitFor()
  await expect.poll(() => work(page)).toEqual({ frames: 0, animations: 0 })

  const player = await openApp(page, 'Player')
  await player.getByRole('button', { name: /^Genesis/ }).click()
  await expect.poll(frames).toBeGreaterThan(0)
  await openApp(page, 'Registry')
  await expect.poll(frames).toBe(0)
  await page.context().close()
})
