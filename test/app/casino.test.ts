// An evening at the casino, by thumb: chips from the ATM, a spin, a hand of blackjack, and out with the rest.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { bankLayout } from '#apps/casino/draw/games/bank.ts'
import { halfMoonTableLayout } from '#apps/casino/draw/games/half-moon.ts'
import type { PlayArea } from '#apps/casino/draw/games/view.ts'
import { cameraAt } from '#apps/casino/floor/camera.ts'
import type { Tile } from '#apps/casino/floor/map.ts'
import { tableChipValues } from '#apps/casino/hand/chips.ts'
import { pictureSize, playArea } from '#apps/casino/screen/size.ts'
import { createWallet, openApp } from './app-driver.ts'
import { browser, network } from './stage.ts'

type Place = (area: PlayArea) => readonly [x: number, y: number]

/** Taps the picture where `place` says, in its own pixels. */
async function tap(page: Page, place: Place): Promise<void> {
  const seen = await picture(page).evaluate((element) => {
    const { parentElement: box } = element
    const high = (name: string) => box?.querySelector<HTMLElement>(name)?.offsetHeight ?? 0
    const { x, y } = element.getBoundingClientRect()
    return { x, y, w: box?.clientWidth ?? 0, h: box?.clientHeight ?? 0, strip: high('header'), keys: high('footer') }
  })
  const size = pictureSize(seen.w, seen.h)
  const [x, y] = place(playArea(size, seen.strip, seen.keys))
  await page.touchscreen.tap(seen.x + size.scale * x, seen.y + size.scale * y)
}

const picture = (page: Page) => page.getByRole('application', { name: 'The casino.' })

/** Taps a tile of the floor once the player stands. */
async function tapTile(page: Page, [x, y]: Tile): Promise<void> {
  await expect.poll(() => picture(page).getAttribute('data-at')).toMatch(/,/)
  const [u = 0, v = 0] = ((await picture(page).getAttribute('data-at')) ?? '').split(',').map(Number)
  await tap(page, (area) => {
    const { cx, cy } = cameraAt(area, { x: 16 * u + 8, y: 16 * v + 12 })
    return [16 * x + 8 - cx, 16 * y + 8 - cy]
  })
}

const chips = async (page: Page) => Number((await page.getByTitle('in chips').innerText()).replace(/[$,]/g, ''))
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click()

async function ride(page: Page, floor: string): Promise<void> {
  await tapTile(page, [14, 1])
  await press(page, new RegExp(floor))
  await page.getByText(new RegExp(`^Floor \\d: ${floor}`)).waitFor()
}

test('a player takes chips, pulls a slot machine, plays a hand of blackjack, and walks out with the rest', async () => {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 }, hasTouch: true, isMobile: true })
  const page = await context.newPage()
  await page.goto(network.app)
  await createWallet(page, 'correct horse battery')
  await openApp(page, 'Velmora Grand Casino')
  // The first press starts the sound where it has not begun, the next one leads in.
  await expect
    .poll(async () => {
      await tap(page, ({ w, h }) => [w / 2, h / 2])
      return page.getByText('Floor 1: Lobby').isVisible()
    })
    .toBe(true)

  await ride(page, 'Slots and video poker')
  await tapTile(page, [12, 2])
  await page.getByText('ATM', { exact: true }).waitFor()
  expect(await chips(page)).toBe(0)
  await tap(page, (area) => {
    const { body, screen } = bankLayout(area)
    return [body.x + 18, screen.y + screen.h - 36]
  })
  await expect.poll(() => chips(page)).toBe(1000)
  await press(page, 'Leave')

  await tapTile(page, [10, 3])
  await page.getByText('$1 slot machine').waitFor()
  // SPIN, in a window of this size.
  await tap(page, () => [150, 253])
  await expect.poll(() => chips(page)).toBeLessThan(1000)
  await press(page, 'Leave')
  const left = await chips(page)

  await ride(page, 'Blackjack')
  await tapTile(page, [14, 10])
  await page.getByText('$25 to $1,000').waitFor()
  const table = ({ w, top, bottom }: PlayArea) => halfMoonTableLayout(w, top, bottom, tableChipValues([25, 1000]))
  const places: readonly Place[] = [
    (area) => {
      const { x = 0, y = 0 } = table(area).rack.slots.find(({ value }) => value === 100) ?? {}
      return [x + 11, y + 11]
    },
    (area) => [table(area).circle.cx, table(area).circle.cy],
  ]
  const deal = page.getByRole('button', { name: 'Deal', exact: true })
  // From the rack to the circle, until a chip lies there: the hand takes its time.
  let taps = 0
  await expect
    .poll(
      async () => {
        await tap(page, places[taps++ % 2] as Place)
        return deal.isEnabled()
      },
      { interval: 500 },
    )
    .toBe(true)
  await deal.click()
  expect(await chips(page)).toBeLessThanOrEqual(left - 100)
  await press(page, 'Leave')

  await ride(page, 'Lobby')
  await tapTile(page, [14, 17])
  await page.getByText('Outside').waitFor()
  await press(page, 'Go back in')
  await page.getByText('Floor 1: Lobby').waitFor()
  await context.close()
})
