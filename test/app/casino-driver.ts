// The casino as its player drives it, by thumb: what lies in its picture is found as the app finds it.
import type { Page } from 'playwright-core'
import { expect } from 'vitest'
import { bankLayout } from '#apps/casino/draw/games/bank.ts'
import type { PlayArea } from '#apps/casino/draw/games/view.ts'
import { cameraAt } from '#apps/casino/floor/camera.ts'
import type { Tile } from '#apps/casino/floor/map.ts'
import { pictureSize, playArea } from '#apps/casino/screen/size.ts'
import { openApp } from './app-driver.ts'

export type Place = (area: PlayArea) => readonly [x: number, y: number]

/** Where in the page a place of the picture lies; `place` tells it in the picture's own pixels. */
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

export const tap = async (page: Page, place: Place): Promise<void> =>
  page.touchscreen.tap(...(await pointOf(page, place)))

const picture = (page: Page) => page.getByRole('application', { name: 'The casino.' })

/** Taps a tile of the floor once the player stands. */
export async function tapTile(page: Page, [x, y]: Tile): Promise<void> {
  await expect.poll(() => picture(page).getAttribute('data-at')).toMatch(/,/)
  const [u = 0, v = 0] = ((await picture(page).getAttribute('data-at')) ?? '').split(',').map(Number)
  await tap(page, (area) => {
    const { cx, cy } = cameraAt(area, { x: 16 * u + 8, y: 16 * v + 12 })
    return [16 * x + 8 - cx, 16 * y + 8 - cy]
  })
}

/** Walks over free tiles, each in sight from the one before it. */
export async function walkBy(page: Page, ...tiles: readonly Tile[]): Promise<void> {
  for (const tile of tiles) {
    await tapTile(page, tile)
    // A tap while a game is still leaving the picture is none.
    await expect
      .poll(
        async () => {
          const at = await picture(page).getAttribute('data-at')
          if (at?.includes(',') && at !== tile.join()) await tapTile(page, tile)
          return at
        },
        { interval: 3_000 },
      )
      .toBe(tile.join())
  }
}

export const chips = async (page: Page) => Number((await page.getByTitle('in chips').innerText()).replace(/[$,]/g, ''))
export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click()

export async function ride(page: Page, floor: string): Promise<void> {
  await tapTile(page, [14, 1])
  await press(page, new RegExp(floor))
  await page.getByText(new RegExp(`^Floor \\d: ${floor}`)).waitFor()
}

/** Rides to the slot machines, and takes $1,000 in play chips from the ATM there. */
export async function takePlayChips(page: Page): Promise<void> {
  await ride(page, 'Slots and video poker')
  await tapTile(page, [12, 2])
  await page.getByText('ATM', { exact: true }).waitFor()
  await tap(page, (area) => {
    const { body, screen } = bankLayout(area)
    return [body.x + 18, screen.y + screen.h - 36]
  })
  await expect.poll(() => chips(page)).toBe(1000)
  await press(page, 'Leave')
}

/** Opens the casino and goes past its title, into the lobby. */
export async function enterCasino(page: Page): Promise<void> {
  await openApp(page, 'Velmora Grand Casino')
  // The first press starts the sound where it has not begun, the next one leads in.
  await expect
    .poll(async () => {
      await tap(page, ({ w, h }) => [w / 2, h / 2])
      return page.getByText('Floor 1: Lobby').isVisible()
    })
    .toBe(true)
}
