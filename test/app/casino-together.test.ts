// Two people at the casino's card table, each in their own browser, with the network as dealer. Each sees the other's
// bet, cards and win as the other does.
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, inject, test, vi } from 'vitest'
import type { CasinoWindow } from '#apps/casino/casino.stage.tsx'
import { SECOND_TAP_MS } from '#apps/casino/hand/second-tap.ts'
import { person } from '../person.ts'
import { serveCheckout } from '../serve-checkout.ts'
import { browser, network } from './drive/stage.ts'

let stage: Awaited<ReturnType<typeof serveCheckout>>
beforeAll(async () => {
  stage = await serveCheckout()
})
afterAll(() => stage.stop())

type Stage = Window & CasinoWindow

async function sitDown(name: string): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 412, height: 915 } })
  const page = await context.newPage()
  const { reader = '' } = network.hosts
  const asked = new URLSearchParams({
    show: 'GrandCasino',
    as: name,
    reader,
    chips: '1000',
    at: '3',
  })
  await page.goto(`${stage.address}/test/stage/index.html?${asked}`)
  await expect
    .poll(() => page.evaluate(() => (window as unknown as Stage).casino?.house.identity))
    .toBe(person(name).address)
  await page.evaluate(() => (window as unknown as Stage).useThing('bj1'))
  // A tap right now would count as the second half of a double tap.
  await page.waitForTimeout(2 * SECOND_TAP_MS)
  return page
}

/** The table as this browser draws it: what everybody sees, and what belongs to its own player. */
async function seen(page: Page) {
  const picture = await page.evaluate(() => (window as unknown as Stage).shared())
  if (!picture) throw new Error('Nobody sits there.')
  const { dealer, dealerSays, status, seats } = picture
  const shown = seats.map((seat) => seat && { hands: seat.hands, label: seat.label?.[0], bet: seat.bet })
  return { table: { dealer, dealerSays, seats: shown }, status, mine: seats.findIndex((seat) => seat?.isMe) }
}

const chips = (page: Page) => page.evaluate(() => (window as unknown as Stage).casino.house.chips())

/** Carries one chip from the rack, the n-th from the left, to the player's circle. */
async function lay(page: Page, chip: number): Promise<void> {
  for (const what of ['rack', 'circle']) {
    const [x, y] = await page.evaluate(
      ([place, at]) => {
        const { house, scale } = (window as unknown as Stage).casino
        const spots = house.play?.view.spots() ?? []
        const spot =
          place === 'rack' ? spots.filter(({ pose }) => pose === 'cup')[at] : spots.find(({ id }) => id === 'bet')
        return spot ? [scale * (spot.x + spot.w / 2), scale * (spot.y + spot.h / 2)] : [0, 0]
      },
      [what, chip] as const,
    )
    const box = await page.getByRole('application').boundingBox()
    await page.mouse.click((box?.x ?? 0) + (x ?? 0), (box?.y ?? 0) + (y ?? 0))
  }
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click()

test('two browsers at one card table agree on bets, cards and wins, and stand on tiles of their own', async () => {
  const { cards } = network.apps.worlds
  cards.times = { betting: 3_600_000, turn: 3_600_000, over: 3_600_000 }
  // With this seed, neither of them has a blackjack.
  cards.seed = '05'.repeat(32)
  const [ann, bob] = await Promise.all([sitDown('ann'), sitDown('bob')])
  const both = [ann, bob]
  for (const page of both) await expect.poll(async () => (await seen(page)).mine).toBeGreaterThanOrEqual(0)
  const seats = await Promise.all(both.map(async (page) => (await seen(page)).mine))
  const [annsSeat = 0, bobsSeat = 0] = seats
  const agree = () =>
    vi.waitFor(async () => expect((await seen(ann)).table).toEqual((await seen(bob)).table), inject('patience'))

  await lay(ann, 2)
  await press(ann, 'Bet $25')
  await expect.poll(async () => (await seen(bob)).table.seats[annsSeat]?.bet).toBe(25)
  await lay(bob, 3)
  await press(bob, 'Bet $100')

  // The lower seat begins.
  const [first, second] = annsSeat < bobsSeat ? [ann, bob] : [bob, ann]
  await first.getByRole('button', { name: 'Hit' }).waitFor()
  await agree()
  await press(first, 'Double')
  await expect.poll(async () => (await seen(second)).status).toMatch(/^YOUR TURN/)
  await agree()
  await press(second, 'Stand')
  for (const page of both) await expect.poll(async () => (await seen(page)).status).toMatch(/^NEXT HAND/)
  await agree()

  // What one screen says about the other's hand must match the other's chips.
  for (const [at, page] of both.entries()) {
    const { table } = await seen(both[1 - at] ?? page)
    const { hands = [], label = '' } = table.seats[seats[at] ?? 0] ?? {}
    const bet = hands.reduce((sum, hand) => sum + hand.bet, 0)
    const won = { WIN: bet, PUSH: 0, LOSE: -bet, BUST: -bet }[label]
    expect(await chips(page), label).toBe(1000 + (won ?? Number.NaN))
  }

  const tiles = both.map((page) => page.evaluate(() => (window as unknown as Stage).casino.hall.walker.tile().join()))
  expect(new Set(await Promise.all(tiles)).size).toBe(2)
  await Promise.all(both.map((page) => page.context().close()))
})
