// A home that its user arranged: by mouse on a wide screen, by thumb on a phone, and the same after a lock.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { createWallet, follow, lock, unlock } from './drive/app-driver.ts'
import { browser, network } from './drive/stage.ts'

/**
 * Makes a folder out of two icons and follows it through a lock, a reload and a change to a
 * phone's width. The helpers find an icon by its text and turn it into a point on the screen, and
 * dragging and holding then work with raw mouse events at that point. The steps build on each
 * other: the folder that is renamed and moved at the start is the one whose place is compared
 * after the unlock and whose content is counted at the end.
 */
const PASSWORD = 'correct horse battery'
const WIDE = { width: 1280, height: 800 }
const PHONE = { width: 412, height: 915 }

const icon = (page: Page, name: string) => page.locator('[data-id]', { hasText: name })

async function middleOf(page: Page, name: string): Promise<{ x: number; y: number }> {
  // Icons still make room for others that come a moment later. This waits until they stand still.
  await icon(page, name).hover({ trial: true })
  const { x = 0, y = 0, width = 0 } = (await icon(page, name).boundingBox()) ?? {}
  // Only x is a true middle, since y lies 25 pixels below the top edge. An icon at x 100 and y 200
  // that is 80 wide gives 140 and 225.
  return { x: x + width / 2, y: y + 25 }
}

async function drag(page: Page, name: string, to: { x: number; y: number }): Promise<void> {
  const from = await middleOf(page, name)
  await page.mouse.move(from.x, from.y)
  await page.mouse.down()
  // The steps make five moves out of one jump, so the page sees the pointer travel with the button
  // held down.
  await page.mouse.move(to.x, to.y, { steps: 5 })
  await page.mouse.up()
}

async function menuOf(page: Page, name: string, line: string): Promise<void> {
  await icon(page, name).click({ button: 'right' })
  await page.getByRole('menuitem', { name: line }).click()
}

test('two icons become a folder, which keeps its name and place', async () => {
  const page = await browser.newPage({ viewport: WIDE, reducedMotion: 'reduce' })
  await page.goto(network.app)
  await createWallet(page, PASSWORD)
  await follow(page, 'Apps')

  // Both icons have to lie open on the desktop before one can be dropped on the other.
  await menuOf(page, 'You', 'Take everything out')
  await drag(page, 'Personalize', await middleOf(page, 'Profile'))
  // The folder gets its name from what both are for.
  await menuOf(page, 'You', 'Rename or arrange…')
  await page.getByLabel("The folder's name").fill('Mine')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Close the folder' }).click()
  await drag(page, 'Mine', { x: 640, y: 325 })
  const place = await middleOf(page, 'Mine')
  // A precision of -1 allows a difference of less than 5 pixels, so x may lie between 635 and 645.
  expect(place).toEqual({ x: expect.closeTo(640, -1), y: expect.closeTo(325, -1) })

  await icon(page, 'Wallet').click()
  await lock(page)
  await page.reload()
  await unlock(page, PASSWORD)
  await follow(page, 'Apps')
  // The window still has its first size here, so the place has to be the same to the pixel.
  expect(await middleOf(page, 'Mine')).toEqual(place)

  await page.setViewportSize(PHONE)
  const { x, y } = await middleOf(page, 'Mine')
  await page.mouse.move(x, y)
  await page.mouse.down()
  const bar = page.getByRole('toolbar', { name: 'Arrange your apps' })
  // The button stays down until the bar appears, because holding the icon is what brings it up.
  // Letting go earlier would make this a plain click.
  await bar.waitFor()
  await page.mouse.up()
  await bar.getByRole('button', { name: 'Move Mine back one' }).click()
  await bar.getByRole('button', { name: 'Done' }).click()
  await icon(page, 'Mine').click()
  const folder = page.getByRole('dialog', { name: 'Mine' })
  expect(await folder.getByRole('listitem').count()).toBe(2)
  await folder.getByRole('button', { name: 'Personalize' }).click()
  await page.getByRole('region', { name: 'Personalize' }).waitFor()
  await page.close()
})
