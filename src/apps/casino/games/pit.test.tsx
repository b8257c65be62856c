// The tables of the pit, played: what they take, what they pay, and when.
import { beforeEach, expect, test } from 'vitest'
import { useRandom as drawBytes } from '#common/random.ts'
import { chipsOf } from '../chips/chips.ts'
import { FLOORS, type FloorThing } from '../floor/records.ts'
import type { Game, Spot } from '../game.ts'
import { SECOND_TAP_MS } from '../hand/second-tap.ts'
import { PLAYER, type Playing, playing } from '../house/playing.testing.ts'
import { videoPoker } from '../machines/video-poker.ts'
import { baccarat } from './baccarat.ts'
import { craps } from './craps.ts'
import { moneyWheel } from './money-wheel.ts'
import { roulette } from './roulette.ts'

/**
 * Plays the pit's tables through the same steps as a player: sit down, lay chips, press a key, let
 * time pass. The random source is replaced by the queue `draws`, so a test sets it just before the
 * key that uses it. The checks compare the balance before and after the moment of payment, which
 * shows when money moves as well as how much.
 */
const things = FLOORS.flatMap((floor) => floor.things)
const sit = (game: Game, id: string, dollars?: number) =>
  playing(game, things.find((one) => one.id === id) as FloorThing, dollars)
/**
 * The chips are counted in tenths of a dollar, which is why a balance such as 985.8 can occur.
 */
const chips = () => chipsOf(PLAYER) / 10

/** The numbers that are drawn next, in order. After them come zeros. */
let draws: number[] = []
// The queue is shared by the tests, so it is emptied first; numbers left over from one test would
// otherwise decide the next.
beforeEach(() => {
  draws = []
  drawBytes((bytes) => {
    const drawn = draws.shift() ?? 0
    // Each request for bytes uses up one number, written as a big-endian 32-bit value. The offset
    // matters if the bytes are a view into a larger buffer.
    new DataView(bytes.buffer, bytes.byteOffset).setUint32(0, drawn)
  })
})

test('roulette has a limit for each spin, pays when the ball rests, and repeats the bets for the price on the button', () => {
  const game = sit(roulette, 'roulette1')
  game.lay(300, 'red')
  // Both bets together would be $600, so the second one stays in the hand as a whole.
  game.lay(300, 'black')
  expect([game.told.at(-1), game.house.hand.inHand, chips()]).toEqual([
    'This table takes $500 a spin at most.',
    300,
    700,
  ])
  // Red wins: the $300 come back with $300 more, so 700 becomes 1300. The two waits place the
  // payment between 4100 and 4300 ms.
  draws = [7]
  game.key('Spin')
  game.wait(4100)
  expect([chips(), game.keys()]).toEqual([700, []])
  game.wait(200)
  expect([chips(), game.keys()]).toEqual([1300, ['Clear', 'Spin, same bets $300']])
  draws = [37]
  game.key('Spin, same bets')
  expect(chips()).toBe(1000)
  // Leaving settles the spin at once. Red has lost, so the balance stays at 1000.
  game.leave()
  expect(chips()).toBe(1000)
})

const crapsTurns: readonly (readonly [string, number, string, readonly [number, number], number])[] = [
  // A bet, the dice, and the chips afterwards.
  ['a field bet on 12 pays double', 10, 'field', [6, 6], 1020],
  ["don't pass gets its stake back on 12", 10, 'dontPass', [6, 6], 1000],
  ['a point decides nothing yet', 10, 'pass', [2, 3], 990],
]
test.each(crapsTurns)('craps: %s', (_, dollars, place, dice, after) => {
  const game = sit(craps, 'craps')
  game.lay(dollars, place)
  // A die is drawn as a number from 0, so a six is queued as 5.
  draws = dice.map((face) => face - 1)
  game.key('Roll')
  game.wait(1000)
  expect(chips()).toBe(after)
})

test('craps keeps the point and the undecided bets while the player is away from the table', () => {
  const game = sit(craps, 'craps')
  const roll = (...dice: readonly number[]) => {
    draws = dice.map((face) => face - 1)
    game.key('Roll')
    game.wait(1000)
  }
  game.lay(5, 'pass')
  // The sum of 5 becomes the point, which closes the pass line and opens the odds.
  roll(2, 3)
  game.leave()
  expect(chips()).toBe(995)
  game.house.sitAt(things.find(({ id }) => id === 'craps') as FloorThing, { w: 180, h: 320, top: 27, bottom: 284 })
  game.wait(20)
  game.lay(100, 'pass')
  expect(game.told.at(-1)).toBe('The line bets go down before the come-out roll.')
  // The hand offers $100, but an odds bet takes only twice the line bet of $5.
  game.lay(100, 'odds')
  expect([game.house.hand.inHand, chips()]).toEqual([90, 985])
  game.house.hand.empty()
  game.lay(5, 'place6')
  roll(3, 3)
  // Laying the $5 left 980. A six pays 7 to 6, cut to $5.80, and the stake stays on the table. The
  // point is 5, so the line and the odds wait.
  expect(chips()).toBe(985.8)
  roll(1, 4)
  // The point is made: the line returns $10, and the odds return their $10 with $15 more, at 3 to
  // 2.
  expect(chips()).toBe(985.8 + 10 + 25)
  game.key('Take down')
  // The $5 on the six is all that is left to take down.
  expect(chips()).toBe(985.8 + 10 + 25 + 5)
})

test('baccarat takes bets of $10 to $2,000, and pays after the last card', () => {
  const game = sit(baccarat, 'baccarat', 3000)
  game.lay(5, 'banker')
  game.key('Deal')
  expect(game.told.at(-1)).toBe("This table's bets start at $10.")
  game.lay(1500, 'banker')
  game.lay(1000, 'banker')
  // With $1,505 laid, only $495 fits under the maximum, so $505 of the last $1,000 stay in the
  // hand.
  expect([game.house.hand.inHand, chips()]).toEqual([505, 1000])
  game.house.hand.empty()
  game.key('Deal')
  game.wait(1900)
  expect(chips()).toBe(1000)
  game.wait(1300)
  // The three balances are a loss, a tie that returns the stake, and a banker win that pays $1,900
  // on $2,000 after the 5% commission.
  expect([1000, 3000, 4900]).toContain(chips())
  expect(game.keys()).toEqual(['Deal, same bets $2,000'])
})

test('the money wheel pays a bet that wins and returns its stake', () => {
  const game = sit(moneyWheel, 'moneywheel', 2000)
  for (const symbol of ['1', '2']) game.lay(10, symbol)
  // The third segment is a one.
  draws = [2]
  game.key('Spin')
  game.wait(3900)
  // The two bets cost $20, and the one that wins returns $20.
  expect(chips()).toBe(2000)
  game.lay(1000, '1')
  // Exactly $1,000 is gone, so the bets of the last spin are not charged again.
  expect(chips()).toBe(1000)
})

function pokerHand(game: Playing, holds: readonly number[]): number {
  const before = chips()
  game.press('deal')
  // One button both deals and draws, so a press that follows too soon would count as a double tap
  // and be ignored.
  game.wait(SECOND_TAP_MS)
  for (const at of holds) game.press(`hold${at}`)
  game.press('draw')
  game.wait(SECOND_TAP_MS)
  return chips() - before
}

test('video poker takes a dollar a credit, holds what was pressed, and pays at the draw', () => {
  const game = sit(videoPoker, 'b1-0')
  // Each press of "bet" adds a credit. The straight returns four times the stake, which leaves a
  // gain of 3, 6 and 9.
  const bets = [1, 2, 3].map(() => {
    game.press('bet')
    return pokerHand(game, [0, 1, 2, 3, 4])
  })
  // When only zeros are drawn, the first cards are the ace of spades and the king to the ten of clubs: a straight.
  expect(bets).toEqual([3, 6, 9])
  // Three credits are at stake, and the balance is 1000 + 3 + 6 + 9. Leaving draws at once, and
  // the straight flush returns 50 for each credit.
  game.press('deal')
  game.leave()
  // Nothing was held, so five new cards come: the nine to the five of clubs.
  expect(chips()).toBe(1018 - 3 + 150)
})

test('chips that are tapped quickly are not lost, and the button to spin counts those that were laid just before', () => {
  const game = sit(roulette, 'roulette1')
  const { play, hand } = game.house
  // The places are read once, and no time passes between the taps, so the chips have no chance to
  // land.
  const spots = play?.view.spots() ?? []
  const tap = (isIt: (spot: Spot) => unknown) => {
    const { x = 0, y = 0, w = 0, h = 0 } = spots.find(isIt) ?? {}
    for (const kind of ['down', 'up'] as const)
      game.house.keep(() => play?.stroke({ kind, x: x + w / 2, y: y + h / 2, at: 0, touch: true }, false))
  }
  // The rack's first chip is worth $1.
  for (let taps = 0; taps < 3; taps++) tap(({ press }) => press)
  tap(({ id }) => id === 'red')
  // The chips still count as held after the tap on red. The press on the button must lay them
  // first, or there would be no bet to spin for.
  expect(hand.inHand).toBe(3)
  game.house.keep(() => play?.pressKey(1, 'Spin'))
  expect([chips(), hand.inHand, game.keys()]).toEqual([997, 0, []])
})
