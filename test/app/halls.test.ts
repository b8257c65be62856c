// Rur Idezo by thumb: two people with the same seed see the same picture, and one takes it down for both.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { hangWorks } from '../../network/life/galleries.ts'
import { ExhibitRing } from '../../src/apps/halls/exhibits/ring.ts'
import { createHallsSource } from '../../src/apps/halls/exhibits/source.ts'
import { framePoint, framesOfCell, HALLS_START, hallsSeedHash } from '../../src/apps/halls/layout.ts'
import { firstLook } from '../../src/apps/halls/walk/first-look.ts'
import { openApp, unlock } from './drive/app-driver.ts'
import { openWallet, PASSWORD } from './drive/open-wallet.ts'
import { network } from './drive/stage.ts'

const CELLS = [-2, -1, 0, 1, 2, 3, 4]

/** A seed with which people on a phone come in facing a picture, not words, and the picture's name. */
async function pictureInSight(): Promise<{ seed: string; name: string }> {
  setHosts(network.hosts)
  const ring = new ExhibitRing(await createHallsSource(() => {}).catalog())
  const { x, z } = HALLS_START
  for (let number = 0; number < 500; number++) {
    const seed = `visit ${number}`
    const hash = hallsSeedHash(seed)
    const yaw = firstLook(hash)
    // Take the nearest one in that direction: others are behind its wall.
    const [ahead] = CELLS.flatMap((cx) => CELLS.flatMap((cz) => framesOfCell(hash, cx, cz)))
      .map((frame) => ({ ...framePoint(frame), key: frame.key }))
      .filter((at) => Math.abs(Math.atan2(x - at.x, z - at.z) - yaw) < 0.0001)
      .sort((one, other) => Math.hypot(one.x - x, one.z - z) - Math.hypot(other.x - x, other.z - z))
    const work = ahead && ring.at(ahead.key)
    if (work?.kind === 'picture' && work.text) return { seed, name: work.text }
  }
  throw new Error('No seed has a picture before its way in.')
}

test('two visitors find the same picture, and it is gone for both once one of them reports it', async () => {
  await hangWorks(network)
  // A small screen, because drawing the halls costs more than everything else.
  const phone = { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true }
  const [ann, bob] = await Promise.all([0, 1].map(() => openWallet(phone)))
  if (!ann || !bob) throw new Error('There are not two wallets.')
  const card = (page: Page) => page.getByRole('dialog', { name: 'A work from the halls' })
  const { seed, name } = await pictureInSight()
  const enter = async (page: Page) => {
    await openApp(page, 'Rur Idezo')
    await page.getByText(/ works hang here$/).waitFor()
    const box = await page.locator('canvas.view-3d').boundingBox()
    if (!box) throw new Error('The halls are not drawn.')
    await page.getByRole('button', { name: 'More', exact: true }).tap()
    await page.getByLabel(/^The seed/).fill(seed)
    await page.getByRole('button', { name: 'Go', exact: true }).tap()
    // Visitors come in with their fists up, but a tap on a picture still opens it.
    return () => page.touchscreen.tap(box.x + box.width / 2, box.y + box.height / 2)
  }
  /**
   * Whether the work that people face when they come in is that picture. The card shows its name before the picture has
   * loaded.
   */
  const hangsThere = async (page: Page, tap: () => Promise<void>) => {
    await expect.poll(async () => (await card(page).isVisible()) || tap().then(() => false)).toBe(true)
    return card(page).getByText(name, { exact: true }).isVisible()
  }
  const findIt = async (page: Page, tap: () => Promise<void>) => {
    expect(await hangsThere(page, tap)).toBe(true)
    const picture = card(page).getByRole('img', { name, exact: true })
    await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0)
  }
  // Do this one after the other: whoever comes in next to somebody steps aside, and no longer looks straight at the
  // picture.
  await findIt(ann.page, await enter(ann.page))
  await ann.page.reload()

  const bobTaps = await enter(bob.page)
  await findIt(bob.page, bobTaps)
  await card(bob.page).getByRole('button', { name: 'Report' }).tap()
  await card(bob.page).getByRole('button', { name: 'Spam or a scam' }).tap()
  await card(bob.page).getByText("Thanks. It's down for everyone").waitFor()
  await card(bob.page).getByRole('button', { name: 'Back to the halls' }).tap()
  // Its frame shows the next work, which may also be words.
  expect(await hangsThere(bob.page, bobTaps)).toBe(false)
  await bob.page.context().close()

  await unlock(ann.page, PASSWORD)
  expect(await hangsThere(ann.page, await enter(ann.page))).toBe(false)

  // Walk with a thumb on the left side of the screen.
  await card(ann.page).getByRole('button', { name: 'Back to the halls' }).tap()
  const at = () => ann.page.locator('[data-at]').getAttribute('data-at')
  const before = await at()
  const fingers = await ann.page.context().newCDPSession(ann.page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    fingers.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', { x: 60, y: 240 })
  await touch('touchMove', { x: 60, y: 300 })
  await expect.poll(at).not.toBe(before)
  await touch('touchEnd')
  await ann.page.context().close()
})
