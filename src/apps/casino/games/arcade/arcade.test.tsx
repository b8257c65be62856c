/*
 * Plays the arcade's machines and the prize counter as a visitor would, then checks what the
 * player holds and was last told. Chips, tickets and toys outlast a single visit, so storage is
 * cleared before each test, and a fixed seed makes the draws repeatable. The table of machines
 * feeds two tests: one leaves before and during a game, the other plays on until the game is over.
 * The remaining tests cover two tabs, interrupted touches, missing chips and the toy trade.
 */
import { beforeEach, expect, test } from 'vitest'
import { useRandom as drawBytes } from '#common/random.ts'
import { mulberry32 } from '#common/seeded.ts'
import { chipsOf } from '../../chips/chips.ts'
import { addTickets, arcadeRecordOf, ticketsOf } from '../../chips/tickets.ts'
import { FLOORS, type FloorThing } from '../../floor/records.ts'
import type { Stroke } from '../../game.ts'
import { PLAYER, type Playing, playing } from '../../house/playing.testing.ts'
import { arcade } from './arcade.ts'
import { freshShelf, loadShelf, saveShelf } from './luck/shelf.ts'

const things = FLOORS.flatMap((floor) => floor.things)
/**
 * Starts a visit with 10 dollars in chips, whatever the player held before.
 */
const at = (id: string) => playing(arcade, things.find((one) => one.id === id) as FloorThing, 10)
/**
 * Ten chips make a dollar, so the first number is in dollars: 9 after one game is paid for. The
 * second is the tickets.
 */
const held = () => [chipsOf(PLAYER) / 10, ticketsOf(PLAYER)]

beforeEach(() => {
  localStorage.clear()
  const chance = mulberry32(4)
  drawBytes((bytes) => {
    for (let i = 0; i < bytes.length; i++) bytes[i] = Math.floor(256 * chance())
  })
})

/** The slot is every machine's first spot. */
function putChip({ house, touch }: Playing): void {
  // A cabinet has no spots until it has been drawn once, and then no chip would go in.
  const [slot] = house.play?.view.spots() ?? []
  if (slot) touch(slot)
}

/**
 * How each machine is played once its chip is in. Then what players are told if they leave before playing, and if they
 * leave in the middle.
 */
const machines: readonly (readonly [string, (game: Playing) => void, RegExp, RegExp])[] = [
  [
    'alley0',
    (game) => game.pull([90, 210], [90, 140], 60),
    /no ball was rolled/,
    /^\d+ points at Vyk Alley: \d+ tickets/,
  ],
  [
    'bop0',
    (game) => {
      // Bug Bop ignores strokes for the first 1400 ms. This wait ends about 100 ms into the game,
      // before the first critter comes at 900, so the tap must miss: 0 points, which still earn
      // the lowest row's 4 tickets.
      game.wait(1500)
      game.pull([90, 150], [90, 150], 20)
    },
    /the game had not begun/,
    /^0 points at Bug Bop: 4 tickets/,
  ],
  [
    'hoops0',
    (game) => {
      game.wait(1500)
      game.pull([90, 220], [90, 160], 60)
    },
    /no ball was thrown/,
    /^\d+ points at Velmora Hoops: \d+ tickets/,
  ],
  [
    'ticketwheel',
    (game) => game.pull([60, 140], [90, 110], 60),
    /the wheel was not spun/,
    /^The ticket wheel stopped on/,
  ],
  ['ring0', (game) => game.press('stop'), /the button was not pressed/, /^The firefly settled on/],
  ['peg0', (game) => game.press('drop'), /the ball was not dropped/, /^The ball ended in a cup of/],
  [
    'tide0',
    (game) => {
      // Index 0 is the coin slot, so this is the machine's own third spot. A hanging ticket strip
      // would shift the numbers, but putting in a chip removes it.
      const chute = game.house.play?.view.spots()[3]
      if (chute) game.touch(chute)
    },
    /no chute was picked/,
    /^Coin Tide gave 25 tickets/,
  ],
]

test.each(machines)(
  '%s takes one chip, returns it if nothing was played, and pays tickets to players who leave in the middle',
  (id, play, back, paid) => {
    const game = at(id)
    putChip(game)
    // The machine is busy now, so the second chip must not be taken.
    putChip(game)
    expect(held()).toEqual([9, 0])
    game.leave()
    expect([...held(), game.told.at(-1)]).toEqual([10, 0, expect.stringMatching(back)])

    const again = at(id)
    putChip(again)
    play(again)
    again.leave()
    const [chips, tickets] = held()
    expect([chips, again.told.at(-1)]).toEqual([9, expect.stringMatching(paid)])
    expect(tickets).toBeGreaterThanOrEqual(4)
  },
)

test.each(machines)('%s pays tickets when its game is over', (id, play) => {
  const game = at(id)
  putChip(game)
  // Seven rounds are one more than the alley's six balls, and their waits add up to 42 seconds,
  // longer than Bug Bop's 1.4 + 30. Strokes after the end must change nothing.
  for (let ball = 0; ball < 7; ball++) {
    play(game)
    game.wait(6000)
  }
  const [chips, tickets] = held()
  expect([chips, Number(tickets) >= 4]).toEqual([9, true])
  game.leave()
  // The game was already paid for when it ended, so leaving must not pay again.
  expect(held()).toEqual([chips, tickets])
})

test('two tabs push the same discs at Coin Tide, and none of them falls twice', () => {
  const [lane = [], ...others] = freshShelf()
  // Two known discs replace the first two of the lane, so the check below can tell whether they
  // are gone.
  saveShelf(PLAYER, [['vyk', 'gold', ...lane.slice(2)], ...others])
  const tabs = [at('tide0'), at('tide0')]
  for (const tab of tabs) putChip(tab)
  for (const tab of tabs) {
    const chute = tab.house.play?.view.spots()[1]
    if (chute) tab.touch(chute)
  }
  expect(loadShelf(PLAYER)[0]?.[0]).toBe('coin')
})

test.each([
  ['alley0', 'no ball was rolled', [90, 210]],
  ['ticketwheel', 'the wheel was not spun', [60, 140]],
])('%s plays nothing when the system interrupts the touch', (id, unplayed, [x = 0, y = 0]) => {
  const game = at(id)
  putChip(game)
  const touch = (kind: Stroke['kind'], x: number, y: number, ms: number) =>
    game.house.play?.stroke({ kind, x, y, at: ms, touch: true }, false)
  touch('down', x, y, 0)
  touch('move', x, y - 10, 40)
  // The cancel's place, 0, 0, is far above the touch. A game that took it for motion would see a
  // throw.
  touch('cancel', 0, 0, 60)
  game.leave()
  expect([held(), game.told.at(-1)]).toEqual([[10, 0], `Your chip is back: ${unplayed}.`])
})

test('a machine without a chip in it says what to do, and players without chips get no game', () => {
  const game = at('alley0')
  game.pull([90, 200], [90, 120], 60)
  expect(game.told).toEqual(['Put a chip in the coin slot to play: $1 a game.'])
  const poor = playing(arcade, things.find(({ id }) => id === 'ring0') as FloorThing, 0.5)
  putChip(poor)
  expect([poor.told, held()]).toEqual([['You have $0.50 in chips; that needs $1.'], [0.5, 0]])
})

test('the counter trades tickets for a toy only if there are enough, and a double tap trades only once', () => {
  addTickets(PLAYER, 249)
  const counter = at('prizes')
  const spots = () => counter.house.play?.view.spots() ?? []
  // Toys are the spots without an id; the kite is the sixth.
  const kite = spots().filter(({ id }) => id === undefined)[5]
  if (kite) counter.touch(kite)
  counter.press('trade')
  expect(arcadeRecordOf(PLAYER)).toEqual({ tickets: 249, prizes: {} })
  // This makes 500 tickets, enough for two kites at 250 each. Only the guard against double taps
  // can keep the second trade from going through.
  addTickets(PLAYER, 251)
  counter.press('trade')
  // The second half of a double tap.
  counter.press('trade')
  expect(arcadeRecordOf(PLAYER)).toEqual({ tickets: 250, prizes: { kite: 1 } })
})
