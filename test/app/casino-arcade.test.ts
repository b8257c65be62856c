// The arcade on a small phone. Each machine is played by finger and by mouse, and what the tickets buy is in the prize
// case on the player's other phone, too.
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { cabinetLayout } from '#apps/casino/draw/arcade/cabinet-layout.ts'
import { counterLayout } from '#apps/casino/draw/arcade/counter.ts'
import { alleyGeometry } from '#apps/casino/draw/arcade/fields/alley-field.ts'
import { hoopsLayout } from '#apps/casino/draw/arcade/fields/hoops-field.ts'
import { pegLayout } from '#apps/casino/draw/arcade/fields/peg-field.ts'
import { ringLayout } from '#apps/casino/draw/arcade/fields/ring-field.ts'
import { tideLayout } from '#apps/casino/draw/arcade/fields/tide-field.ts'
import { wheelLayout } from '#apps/casino/draw/arcade/fields/wheel-field.ts'
import type { Box } from '#apps/casino/draw/base/pen.ts'
import type { PlayArea } from '#apps/casino/draw/games/view.ts'
import type { Tile } from '#apps/casino/floor/map.ts'
import { enterCasino, type Place, pointOf, press, reach, ride, takePlayChips, tap } from './drive/casino-driver.ts'
import { openWallet } from './drive/open-wallet.ts'

const PHONE = { viewport: { width: 360, height: 640 }, hasTouch: true, isMobile: true }
const TOYS = ['sticker', 'ball', 'whistle', 'yoyo', 'top', 'kite', 'musicbox', 'airship', 'plush', 'goldvyk']

const middle = ({ x, y, w, h }: Box) => [x + w / 2, y + h / 2] as const
const slot: Place = (area) => middle(cabinetLayout(area).coinHit)

/** From one place of a machine's field to another; a press is a stroke that stays where it is. */
type Stroke = (field: Box) => readonly [from: readonly [number, number], to: readonly [number, number]]
const at = (x: number, y: number) =>
  [
    [x, y],
    [x, y],
  ] as const

interface Machine {
  readonly name: string
  readonly tile: Tile
  readonly play: Stroke
}
/** In the order of a walk past all of them. */
const MACHINES: readonly Machine[] = [
  {
    name: 'Velmora Hoops',
    tile: [20, 10],
    play: (field) => {
      const { cx, zone } = hoopsLayout(field)
      return [
        [cx, zone.y + 30],
        [cx, zone.y - 20],
      ]
    },
  },
  {
    name: 'Coin Tide',
    tile: [17, 13],
    play: (field) => {
      const [x, y] = middle(tideLayout(field).chutes[2] ?? field)
      return at(x, y)
    },
  },
  {
    name: 'The ticket wheel',
    tile: [14, 11],
    play: (field) => {
      const { cx, cy, radius } = wheelLayout(field)
      return [
        [cx - radius + 8, cy],
        [cx, cy - radius + 8],
      ]
    },
  },
  { name: 'Bug Bop', tile: [7, 10], play: ({ x, y, w, h }) => at(x + w / 2, y + h / 2) },
  {
    name: 'Vyk Alley',
    tile: [7, 5],
    play: (field) => {
      const { cx, rack, lineY } = alleyGeometry(field)
      return [
        [cx, rack.y - 4],
        [cx, lineY - 20],
      ]
    },
  },
  {
    name: 'Firefly Ring',
    tile: [12, 7],
    play: (field) => {
      const { cx, cy } = ringLayout(field)
      return at(cx, cy + 14)
    },
  },
  {
    name: 'Peg Tumble',
    tile: [16, 7],
    play: (field) => {
      const { button } = pegLayout(field)
      return at(button.x + 16, button.y + 10)
    },
  },
]

/** A hand is as fast as this, however slow the page is. */
const STROKE_PART_MS = 20

async function strokeBy(page: Page, how: 'finger' | 'mouse', from: Place, to: Place): Promise<void> {
  const start = await pointOf(page, from)
  const end = await pointOf(page, to)
  const half = [(start[0] + end[0]) / 2, (start[1] + end[1]) / 2] as const
  const session = await page.context().newCDPSession(page)
  const began = Date.now()
  const put = async (part: number, does: 'down' | 'move' | 'up', [x, y]: readonly [number, number]) => {
    const timestamp = (began + part * STROKE_PART_MS) / 1_000
    if (how === 'finger') {
      const type = ({ down: 'touchStart', move: 'touchMove', up: 'touchEnd' } as const)[does]
      await session.send('Input.dispatchTouchEvent', { type, touchPoints: does === 'up' ? [] : [{ x, y }], timestamp })
    } else {
      const type = ({ down: 'mousePressed', move: 'mouseMoved', up: 'mouseReleased' } as const)[does]
      const buttons = does === 'up' ? 0 : 1
      await session.send('Input.dispatchMouseEvent', { type, x, y, button: 'left', buttons, clickCount: 1, timestamp })
    }
  }
  await put(0, 'down', start)
  for (const [at, point] of [half, end].entries()) {
    // The page hears of only one move for each frame.
    await page.evaluate(() => new Promise(requestAnimationFrame))
    await put(at + 1, 'move', point)
  }
  await put(3, 'up', end)
  await session.detach()
}

const tickets = async (page: Page) =>
  Number((await page.getByTitle(/^Tickets won at the arcade/).innerText()).replace(/\D/g, ''))

/**
 * What the device keeps of the player: the chip in the machine, and the tickets, including those that the machine still
 * owes.
 */
const kept = (page: Page): Promise<{ chip: number; tickets: number }> =>
  page.evaluate(() => {
    const read = (kind: string): unknown[] =>
      Object.keys(localStorage)
        .filter((key) => key.startsWith(`casino.${kind}.`))
        .map((key) => JSON.parse(localStorage[key]))
    const owed = (read('owed') as Record<string, { dollars: number; tickets?: number }>[]).flatMap(Object.values)
    const held = [...(read('arcade') as { tickets: number }[]), ...owed]
    return {
      chip: owed.reduce((sum, { dollars }) => sum + dollars, 0),
      tickets: held.reduce((sum, { tickets = 0 }) => sum + tickets, 0),
    }
  })

async function playOnce(page: Page, how: 'finger' | 'mouse', { name, tile, play }: Machine): Promise<void> {
  await reach(page, tile, page.getByText(name, { exact: true }))
  const stroke =
    (end: 0 | 1): Place =>
    (area) =>
      play(cabinetLayout(area).play)[end]
  const strokeUntil = (chip: number, from: Place, to: Place) =>
    expect
      .poll(
        async () => {
          const isDone = (await kept(page)).chip === chip
          if (!isDone) await strokeBy(page, how, from, to)
          return isDone
        },
        { interval: 250 },
      )
      .toBe(true)
  await strokeUntil(1, slot, slot)
  // Several strokes may be needed: a game against the clock begins after a moment, and a ball may come back.
  await strokeUntil(0, stroke(0), stroke(1))
  const { tickets: won } = await kept(page)
  await press(page, 'Leave')
  await expect.poll(() => tickets(page)).toBe(won)
}

const openCounter = (page: Page) => reach(page, [22, 3], page.getByText('The prize counter'))

const toy =
  (id: string): Place =>
  (area) =>
    middle(counterLayout(area, TOYS).cells.find((cell) => cell.id === id)?.rect ?? { x: 0, y: 0, w: 0, h: 0 })
const button =
  (name: 'trade' | 'look'): Place =>
  (area: PlayArea) => {
    const [x, y] = counterLayout(area, TOYS)[name]
    return [x + 14, y + 10]
  }

/** How many colours a toy's cell has. In the prize case, a toy that was not won is only a shadow. */
const coloursOf = async (page: Page, id: string): Promise<number> => {
  const [x, y] = await pointOf(page, toy(id))
  return page.getByRole('application').evaluate(
    (canvas: HTMLCanvasElement, [left, top]) => {
      const { x, y, width } = canvas.getBoundingClientRect()
      const scale = width / canvas.width
      const { data } = canvas
        .getContext('2d')
        ?.getImageData((left - x) / scale - 8, (top - y) / scale - 14, 16, 16) ?? { data: [] }
      return new Set(new Uint32Array(new Uint8Array(data).buffer)).size
    },
    [x, y] as const,
  )
}

test("every arcade machine can be played by finger and by mouse, and a toy is also on the player's other phone", async () => {
  const { page, phrase } = await openWallet(PHONE)
  await enterCasino(page)
  await ride(page, 'The arcade')
  await takePlayChips(page, [27, 13])
  for (const machine of MACHINES) for (const how of ['finger', 'mouse'] as const) await playOnce(page, how, machine)

  await openCounter(page)
  const won = await tickets(page)
  // Point at the toy, then trade, until it works: the hand takes its time.
  let taps = 0
  await expect
    .poll(
      async () => {
        await tap(page, taps++ % 2 ? button('trade') : toy('ball'))
        return tickets(page)
      },
      { interval: 500 },
    )
    .toBeLessThan(won)
  const left = await tickets(page)
  await press(page, 'Leave')
  const copied = page.waitForResponse(
    (answer) => answer.request().method() === 'POST' && /casino\/self/.test(answer.url()),
  )
  await press(page, 'close Velmora Grand Casino')
  await copied

  const { page: other } = await openWallet(PHONE, phrase)
  await enterCasino(other)
  await ride(other, 'The arcade')
  await expect.poll(() => tickets(other)).toBe(left)
  await openCounter(other)
  // The button switches from the toys for sale to those that were won, and back when it is pressed again.
  await expect
    .poll(
      async () => {
        const colours = await coloursOf(other, 'whistle')
        if (colours > 4) await tap(other, button('look'))
        return colours
      },
      { interval: 2_000 },
    )
    .toBeLessThan(5)
  expect(await coloursOf(other, 'ball')).toBeGreaterThan(6)
  await Promise.all([page, other].map((one) => one.context().close()))
})
