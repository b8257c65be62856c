// Drives the casino as its player does, by thumb. The things in its picture are found in the same way as the app finds
// them.
import type { Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import { bankLayout } from '#apps/casino/draw/games/bank.ts'
import type { PlayArea } from '#apps/casino/draw/games/view.ts'
import { cameraAt } from '#apps/casino/floor/camera.ts'
import { findPath, type Tile, tappedThing, walkGrid } from '#apps/casino/floor/map.ts'
import { type CasinoFloor, floorByNumber } from '#apps/casino/floor/records.ts'
import { pictureSize, playArea } from '#apps/casino/screen/size.ts'
import { openApp } from './app-driver.ts'

export type Place = (area: PlayArea) => readonly [x: number, y: number]

/** Where on the page a place in the picture is. `place` gives it in the picture's own pixels. */
export async function pointOf(page: Page, place: Place): Promise<readonly [x: number, y: number]> {
  const seen = await picture(page).evaluate((element) => {
    const { parentElement: box } = element
    const high = (name: string) => box?.querySelector<HTMLElement>(name)?.offsetHeight ?? 0
    const { x, y } = element.getBoundingClientRect()
    return { x, y, w: box?.clientWidth ?? 0, h: box?.clientHeight ?? 0, strip: high('header'), keys: high('footer') }
  })
  const size = pictureSize(seen.w, seen.h)
  const [x, y] = place(playArea(size, seen.strip, seen.keys))
  return [seen.x + size.scale * x, seen.y + size.scale * y]
}

const picture = (page: Page) => page.getByRole('application', { name: 'The casino.' })

/** Whether a tap there hits the picture, and nothing on top of it. */
const isInSight = (page: Page, [x, y]: readonly [number, number]) =>
  picture(page).evaluate((canvas, at) => document.elementFromPoint(...at) === canvas, [x, y] as const)

/**
 * Taps as soon as that counts: right after the player has come somewhere, a tap is still taken for the second half of a
 * double tap.
 */
export async function tap(page: Page, place: Place): Promise<void> {
  const point = await pointOf(page, place)
  await expect.poll(() => isInSight(page, point)).toBe(true)
  await page.touchscreen.tap(...point)
}

/** Null while they walk or play. */
const tileOfPlayer = async (page: Page): Promise<Tile | null> => {
  const [x, y] = ((await picture(page).getAttribute('data-at')) || '').split(',').map(Number)
  return x === undefined || y === undefined ? null : [x, y]
}

/** Where to tap to get to a tile: on the tile itself, or on a free one on the way, the farthest first. */
function waysTo(floor: CasinoFloor, [u, v]: Tile, goal: Tile): readonly Place[] {
  const way = findPath(walkGrid(floor), [u, v], tappedThing(floor, goal)?.spot ?? goal) ?? []
  const free = way.filter((tile) => !tappedThing(floor, tile)).reverse()
  return [goal, ...free].map(([x, y]) => (area) => {
    const { cx, cy } = cameraAt(area, { x: 16 * u + 8, y: 16 * v + 12 })
    return [16 * x + 8 - cx, 16 * y + 8 - cy]
  })
}

/** Waits until the picture shows what a tap did. */
const framesPass = (page: Page) =>
  page.evaluate(() => new Promise((shown) => requestAnimationFrame(() => requestAnimationFrame(shown))))

/** Walks to the thing on a tile, however far away it is, and uses it until `sign` is there. */
export async function reach(page: Page, thing: Tile, sign: Locator): Promise<void> {
  // The key that starts a thing has its name, too, but only means that the player stands in front of it.
  const shown = sign.filter({ hasNotText: /^Play: / })
  const isThere = () => shown.first().isVisible()
  await expect
    .poll(
      async () => {
        const from = await tileOfPlayer(page)
        if (!from || (await isThere())) return isThere()
        const [, floor] = /^Floor (\d)/.exec(await page.getByText(/^Floor \d:/).innerText()) ?? []
        for (const place of waysTo(floorByNumber(Number(floor)), from, thing)) {
          const point = await pointOf(page, place)
          if (!(await isInSight(page, point))) continue
          await page.touchscreen.tap(...point)
          await framesPass(page)
          break
        }
        return isThere()
      },
      { interval: 100 },
    )
    .toBe(true)
}

export const chips = async (page: Page) => Number((await page.getByTitle('in chips').innerText()).replace(/[$,]/g, ''))
export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click()

export async function ride(page: Page, floor: string): Promise<void> {
  const choice = page.getByRole('button', { name: new RegExp(floor) })
  await reach(page, [14, 1], choice)
  await choice.first().click()
  await page.getByText(new RegExp(`^Floor \\d: ${floor}`)).waitFor()
}

/** Takes $1,000 in play chips from the ATM on this tile of the floor. */
export async function takePlayChips(page: Page, atm: Tile): Promise<void> {
  await reach(page, atm, page.getByText('ATM', { exact: true }))
  await tap(page, (area) => {
    const { body, screen } = bankLayout(area)
    return [body.x + 18, screen.y + screen.h - 36]
  })
  await expect.poll(() => chips(page)).toBe(1000)
  await press(page, 'Leave')
}

/** Pulls the slot machine that the player sits at, in a window of 412 x 915. */
export async function spin(page: Page): Promise<void> {
  const before = await chips(page)
  await expect
    .poll(
      async () => {
        await tap(page, () => [150, 253])
        return chips(page)
      },
      { interval: 1_000 },
    )
    .not.toBe(before)
}

/** Opens the casino and goes past its title, into the lobby. */
export async function enterCasino(page: Page): Promise<void> {
  await openApp(page, 'Velmora Grand Casino')
  // The first tap may only start the sound; the next one leads in.
  await expect
    .poll(async () => {
      await tap(page, ({ w, h }) => [w / 2, h / 2])
      return page.getByText('Floor 1: Lobby').isVisible()
    })
    .toBe(true)
}
