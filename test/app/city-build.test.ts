// A city is built by thumb: a road, homes, power and water. It grows, says so, and is the same after the app starts
// again.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import type { CityAction } from '../../src/apps/city/sim/actions/action.ts'
import { openApp, unlock } from './drive/app-driver.ts'
import { askForCity, drag, foundCity, type LentCity, settle, type Tile } from './drive/city-driver.ts'
import { fund, openWallet, PASSWORD } from './drive/open-wallet.ts'

/**
 * What is built where. The street around the town hall reaches from 29 to 34; the homes are next to it, and the smoking
 * plant is on the other side.
 */
const PLAN = {
  road: [34, 34, 42, 34],
  homes: [35, 35, 41, 37],
  plant: [24, 36, 26, 38],
  wire: [27, 37, 34, 37],
  pump: [42, 35, 42, 35],
} as const satisfies Record<string, readonly [x0: number, y0: number, x1: number, y1: number]>
/**
 * The two ends of each part as they are dragged. In a mirrored plan, `from` may lie right of or
 * below `to`, so code that needs a corner or a range has to sort them first.
 */
type Plan = Record<keyof typeof PLAN, readonly [from: Tile, to: Tile]>

/** The plan, or its mirror image where the plot's own roads or its water are in the way. */
async function planFor(page: Page): Promise<Plan> {
  // The map's tiles run from 0 to 63, so the mirror image of 24 is 39, and that of 26 is 37.
  const mirrored = (at: number, isTurned: boolean) => (isTurned ? 63 - at : at)
  for (const [left, up] of [
    [false, false] as const,
    [true, false] as const,
    [false, true] as const,
    [true, true] as const,
  ]) {
    const turned = Object.entries(PLAN).map(([what, [x0, y0, x1, y1]]) => {
      const from: Tile = [mirrored(x0, left), mirrored(y0, up)]
      const to: Tile = [mirrored(x1, left), mirrored(y1, up)]
      return [what, [from, to]]
    })
    const plan = Object.fromEntries(turned) as Plan
    // A building is placed by its lowest x and y. Mirrored sideways, the plant runs from 39 to 37,
    // and its corner is at 37.
    const corner = ([[x0, y0], [x1, y1]]: Plan['plant']) => ({ x: Math.min(x0, x1), y: Math.min(y0, y1) })
    const line = ([[x0, y0], [x1, y1]]: Plan['road']) => ({ x0, y0, x1, y1 })
    const actions: CityAction[] = [
      { k: 'road', ...line(plan.road) },
      { k: 'zone', z: 1, ...line(plan.homes) },
      { k: 'wire', ...line(plan.wire) },
      { k: 'build', kind: 'coal', ...corner(plan.plant) },
      { k: 'build', kind: 'pump', ...corner(plan.pump) },
    ]
    // Needs a founded city on the page. Each action is asked about by itself, against the city as
    // it stands, so parts of the plan that got in each other's way would not be noticed here.
    const fits = await page.evaluate(
      (all) => all.every((action) => (window as unknown as { __city: LentCity }).__city.cost(action).ok),
      actions,
    )
    if (fits) return plan
  }
  throw new Error('The plot has no room beside its town hall.')
}

/**
 * All tiles of the rectangle, both ends included, row by row and in either direction: the homes,
 * 35 to 41 by 35 to 37, are 7 times 3, or 21 tiles.
 */
function tilesOf([[x0, y0], [x1, y1]]: Plan['homes']): Tile[] {
  const line = (a: number, b: number) => Array.from({ length: Math.abs(b - a) + 1 }, (_, i) => Math.min(a, b) + i)
  return line(y0, y1).flatMap((y) => line(x0, x1).map((x) => [x, y] as const))
}

const hash = (page: Page) => page.evaluate(() => (window as unknown as { __city: LentCity }).__city.hashOf())

test('a city can be built by thumb, grows, and is the same after the app starts again', async () => {
  const { page } = await openWallet({ hasTouch: true, isMobile: true })
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().tap()
  await fund(page, 1_000_000)
  await settle(page, '0.0')
  await askForCity(page)
  await foundCity(page, 'Thumb Bay')
  const { road, homes, plant, wire, pump } = await planFor(page)

  await press('Roads')
  await drag(page, ...road)
  await press('Zones')
  await press(/^Light residential/)
  await drag(page, ...homes)
  await press('Utility')
  await press(/^Coal/)
  // One tap on the middle of the plant's 3 by 3 tiles, not on its corner. From [24, 36] to [26,
  // 38] that is [25, 37]; mirrored, the sign turns the step around, so that 27 to 25 gives 26.
  await drag(page, [(plant[0][0] + plant[1][0]) / 2, plant[0][1] + Math.sign(plant[1][1] - plant[0][1])])
  await press('Utility')
  await press(/^Power line/)
  await drag(page, ...wire)
  await press('Utility')
  await press(/^Pump/)
  await drag(page, pump[0])

  await press('Fast')
  const people = page.getByTitle('Date and population').locator('small')
  await expect.poll(async () => Number(await people.innerText())).toBeGreaterThan(40)
  // The clock stays stopped from here on, so the city that is saved is also the one whose hash is
  // taken.
  await press('Pause')
  await press('Query')
  const told = page.getByRole('dialog', { name: 'Query' })
  const residents = told.getByText(/\d of \d+ residents/)
  // The city decides who settles where, so look at one tile after the other.
  for (const [x, y] of tilesOf(homes)) {
    await drag(page, [x, y])
    await told.waitFor()
    if (await residents.isVisible()) break
    // Closes the dialog before the next tile is tapped. If no tile has residents, the wait after
    // the loop fails the test.
    await page.keyboard.press('Escape')
  }
  await residents.waitFor()
  await told.getByText('Power', { exact: true }).waitFor()
  await press('City')
  await press('News')
  await page
    .getByRole('dialog', { name: 'News' })
    .getByText(/^A coal power .* opens\.$/)
    .first()
    .waitFor()

  await press('Save to chain')
  await page.getByText(/^Saved on chain/).waitFor()
  const before = await hash(page)
  await page.reload()
  await unlock(page, PASSWORD)
  // The reload gave the page a new window, so the city has to be asked for again before the app
  // opens.
  await askForCity(page)
  await openApp(page, 'Viv Evizu')
  await press(/Thumb Bay/)
  // The locator looks the element up anew each time, so it also works on the reloaded page, and
  // shows that the city is open before its hash is read.
  await people.waitFor()
  expect(await hash(page)).toBe(before)
  await page.context().close()
})
