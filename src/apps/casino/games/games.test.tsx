import { beforeEach, expect, test } from 'vitest'
import { useRandom as drawBytes } from '#common/random.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { mulberry32 } from '#common/seeded.ts'
import { chipsOf } from '../chips/chips.ts'
import { payOwed } from '../chips/owed.ts'
import { ticketsOf } from '../chips/tickets.ts'
import { FLOORS, type FloorThing } from '../floor/records.ts'
import { GAMES } from '../games.ts'
import { SECOND_TAP_MS } from '../hand/second-tap.ts'
import { fumble, PLAYER, playing } from '../house/playing.testing.ts'
import { slots } from '../machines/slots.ts'
import { videoPoker } from '../machines/video-poker.ts'
import { blackjack } from './blackjack.ts'

const things = FLOORS.flatMap((floor) => floor.things)
const thing = (id: string) => things.find((one) => one.id === id) as FloorThing
const chips = () => chipsOf(PLAYER) / 10

/** With this seed, a blackjack player who presses "Stand" wins the hand. */
const SEED = 3
let chance: () => number
beforeEach(() => {
  chance = mulberry32(SEED)
  drawBytes((bytes) => {
    for (let at = 0; at < bytes.length; at++) bytes[at] = Math.floor(256 * chance())
  })
  // No network is needed here. The games that blocks decide are tested in `blocks/blocks.test.tsx`.
  answerRequests(async () => new Response('', { status: 503 }))
})

/** Every view of every game, with the first thing that opens it. */
const played = GAMES.flatMap((game) => {
  const views = Object.keys(game(playing(game, thing('plant0')).house).views)
  return views.map((view) => [view, game, things.find(({ use }) => use?.game === view) as FloorThing] as const)
})

test.each(played)(
  '%s: players whose app is killed in the middle get as much as if they had closed it',
  async (_, game, at) => {
    for (let round = 0; round < 30; round++) {
      const results: unknown[] = []
      for (const isKilled of [false, true]) {
        localStorage.clear()
        chance = mulberry32(round)
        const one = playing(game, at)
        const choose = mulberry32(1000 + round)
        for (let step = Math.floor(20 * choose()); step > 0; step--) fumble(one, choose)
        if (!isKilled) one.house.close()
        await payOwed(PLAYER)
        results.push([chips(), ticketsOf(PLAYER)])
      }
      expect(results[1], `round ${round}`).toEqual(results[0])
    }
  },
)

test('blackjack takes a bet at the deal, and pays when the dealer has turned the cards', () => {
  const game = playing(blackjack, thing('bj2'), 3000)
  game.lay(600)
  game.lay(600)
  expect(game.told).toEqual(['This table takes $1,000 at most.'])
  // The chips that the table did not take stay in the hand.
  expect([game.house.hand.inHand, game.house.available(), chips()]).toEqual([200, 1800, 3000])
  game.key('Deal')
  expect(chips()).toBe(2000)
  game.key('Stand')
  expect(chips()).toBe(2000)
  game.wait(5000)
  // After the hand, the player has $4,000 and holds $200 of it. The chips still drawn in the circle are only a picture
  // of the last bet.
  expect([chips(), game.house.available()]).toEqual([4000, 3800])
})

test('a chip that is dragged lands a little above the finger, where the player can see it', () => {
  const game = playing(blackjack, thing('bj2'))
  const circle = game.house.play?.view.spots().find(({ place }) => place)
  const x = (circle?.x ?? 0) + 20
  const y = (circle?.y ?? 0) + 29
  game.house.hand.hold(100)
  for (const [kind, dx] of [
    ['down', 60],
    ['move', 30],
    ['move', 0],
    ['up', 0],
  ] as const)
    game.house.play?.stroke({ kind, x: x + dx, y, at: 0, touch: true }, false)
  game.wait(400)
  expect([game.house.hand.inHand, game.keys()]).toEqual([0, ['Clear', 'Deal']])
})

test('a double tap presses only the first button, not the one that takes its place', () => {
  const table = playing(blackjack, thing('bj2'))
  table.lay(100)
  for (const [at, label] of [
    [1, 'Deal'],
    [2, 'Double'],
  ] as const)
    table.house.keep(() => table.house.play?.pressKey(at, label))
  expect(chips()).toBe(900)

  // The same button first deals, and then draws new cards.
  const machine = playing(videoPoker, thing('b1-0'))
  machine.press('deal')
  machine.press('draw')
  expect(machine.house.play?.view.spots().some(({ id }) => id === 'hold0')).toBe(true)
  machine.wait(SECOND_TAP_MS)
  machine.press('draw')
  expect(machine.house.play?.view.spots().some(({ id }) => id === 'hold0')).toBe(false)
})

test('a slot machine pays when its last reel stops, or at once if the player leaves', () => {
  // Finds the first seed that wins anything.
  const seed = Array.from({ length: 200 }, (_, at) => at).find((at) => {
    const game = playing(slots, thing('a2-0'))
    chance = mulberry32(at)
    game.press('spin')
    game.wait(1600)
    expect(chips()).toBe(995)
    game.wait(200)
    return chips() > 995
  })
  const won = chips()
  const game = playing(slots, thing('a2-0'))
  chance = mulberry32(seed ?? 0)
  game.press('spin')
  game.leave()
  expect(chips()).toBe(won)
})
