/*
 * Checks the rules behind the arcade's machines as plain functions, without a cabinet or a
 * picture. Cases with known answers use fixed draws, such as `even`, so that chance plays no part.
 * Rules that must hold for every draw are tried 2000 times with a seeded generator, which the
 * tests share. The remaining tests cover ticket plates, the stored shelf and the measuring of
 * strokes.
 */
import { expect, test } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { writeKeptJson } from '../../chips/kept.ts'
import { TICKET_WHEEL } from '../../draw/arcade/ticket-wheel.ts'
import { belowFrom } from '../../rules/draws.ts'
import { ALLEY_TICKETS, cupAt, lanePath, rollBall, TOP_SCORE } from './alley/rolls.ts'
import { BOP_TICKETS, drawPops, type Pop, scoreOf } from './bop/pops.ts'
import { flingOf } from './cabinet/strokes.ts'
import { plateRows, ticketsFor } from './cabinet/ticket-table.ts'
import { aimOf, HOOPS_TICKETS, judgeShot } from './hoops/shots.ts'
import { flyOn } from './luck/firefly-ring.ts'
import { tumble } from './luck/peg-tumble.ts'
import { freshShelf, loadShelf, pushLane, saveShelf } from './luck/shelf.ts'
import { placeAtFlap, spinWheel } from './luck/ticket-wheel.ts'

/**
 * The fixed seed gives the same numbers in every run, so a failure can be repeated. The tests draw
 * from it in turn: a new draw in one changes what the later ones get.
 */
const chance = mulberry32(7)
/**
 * `chance` gives a fraction from 0 up to 1, which is scaled here to the range of a 32-bit number.
 */
const below = belowFrom(() => chance() * 2 ** 32)
/** Always draws the number in the middle. */
const even = (n: number) => Math.floor(n / 2)
/**
 * Only its length matters: it is the number of rounds in the loops below.
 */
const times = Array.from({ length: 2000 })

test.each([
  // The ball lands in a cup, rolls back down into one, or rolls past all of them.
  [0, 0.42, 'nose'],
  [0.36, 0.9, 'eyeR'],
  [0, 1.3, 'star'],
  [0.3, 1.3, 'eyeR'],
  [0.16, 1.3, 'mouth'],
  [0.8, 0.2, 'gutter'],
])('a ball that lands on the board at %d, %d ends in: %s', (u, v, cup) => expect(cupAt(u, v)).toBe(cup))

test.each([
  [3.9, 'short', null],
  [6.5, 'board', 'nose'],
  [13, 'rattle', 'star'],
] as const)('a ball rolled straight up the middle at %d: %s, %s', (speed, how, cup) =>
  expect(rollBall(0, 0, speed, even)).toMatchObject({ how, cup }),
)

test('a ball comes back from the rail, slower', () => {
  // The ball starts in the middle and drifts 0.6 to the side for each unit forward, so it meets
  // the rail at 0.9 after 1.5 units. It leaves with the opposite slope.
  const { points, bounces, at } = lanePath(0, 0.6)
  expect([bounces, points[1], at]).toEqual([1, [0.9, 1.5], expect.closeTo(-0.6)])
  // One bounce costs a fifth of the speed: 10 becomes 8.
  expect(rollBall(0, 0.6, 10, even).speed).toBeCloseTo(8)
})

// The last two cases make the same straight throw 600 ms apart. The first still meets the hoop and
// earns 3 points, and by the second the hoop has moved away.
test.each([
  ['straight, the hoop at rest', 0, 0, 9, 'swish', 2],
  ['a little hard', 0, 0, 11, 'bank', 2],
  ['a little weak', 0, 0, 7, 'rim-out', 0],
  ['far too weak', 0, 0, 6, 'short', 0],
  ['far too hard', 0, 0, 13, 'long', 0],
  ['aside', 0, 0.5, 9, 'wide', 0],
  ['landing as the hoop begins to slide', 19_400, 0, 9, 'swish', 3],
  ['where the hoop was', 20_000, 0, 9, 'wide', 0],
] as const)('a throw %s', (_, at, u, speed, outcome, points) =>
  expect(judgeShot(at, u, speed, 1, even)).toMatchObject({ outcome, points }),
)

test('a throw is aimed at where its line crosses the rim, at most three units to the side', () => {
  // The second throw would cross 9 units to the side and is cut to 3.
  expect([aimOf(0.5, 0), aimOf(0, 9)]).toEqual([0, 3])
})

// Scores on both sides of a step are included: 599 still pays 55 in the alley, and 600 pays 100.
test.each([
  [ALLEY_TICKETS, 30, 4],
  [ALLEY_TICKETS, 90, 8],
  [ALLEY_TICKETS, 599, 55],
  [ALLEY_TICKETS, 600, 100],
  [HOOPS_TICKETS, 7, 4],
  [HOOPS_TICKETS, 200, 70],
  [BOP_TICKETS, 399, 44],
])('a score pays the tickets on its plate (case %#)', (table, score, tickets) =>
  expect(ticketsFor(table, score)).toBe(tickets),
)

test('the last row of a plate is a plain score if no higher one is possible, and has a plus otherwise', () => {
  expect([plateRows(ALLEY_TICKETS, TOP_SCORE).at(-1), plateRows(BOP_TICKETS).at(-1)]).toEqual([
    ['600', '100'],
    ['400+', '60'],
  ])
})

test('in each game of Bug Bop the pup looks out five times, four bugs are gold, and nobody shares a hole', () => {
  for (const _ of times) {
    const pops = drawPops(below)
    const count = (kind: Pop['kind']) => pops.filter((pop) => pop.kind === kind).length
    expect([count('vyk'), count('gold')]).toEqual([5, 4])
    // Each pop is compared with those before it in the list. A hole counts as shared if the
    // earlier bug, with 250 ms to spare after it has gone, is not clear when the next one comes.
    const shared = pops.some((pop, at) =>
      pops.slice(0, at).some(({ hole, at: from, up }) => hole === pop.hole && from + up + 250 > pop.at),
    )
    expect(shared).toBe(false)
  }
})

test('hitting the pup costs points, but no score falls below zero', () => {
  const pop = (kind: Pop['kind']) => ({ at: 0, hole: 0, kind, up: 0 })
  // The pup is hit first in both lists. If the floor of zero applied after every hit, the bug
  // after it would leave a score above zero. The floor therefore belongs to the sum, as the 10
  // points in the next line also show.
  expect(scoreOf([pop('vyk'), pop('bug')])).toBe(0)
  expect(scoreOf([pop('vyk'), pop('bug'), pop('bug'), pop('bug')])).toBe(10)
})

test('the ticket wheel stops on what it pays, however it is pulled', () => {
  for (const _ of times) {
    // Start angles on both sides of zero and speeds in both directions, slow ones included.
    const from = 20 * chance() - 10
    const speed = 40 * chance() - 20
    const { to, tickets } = spinWheel(from, speed, below)
    expect(TICKET_WHEEL[placeAtFlap(to)]).toBe(tickets)
    // The distance is counted in the direction of the spin, so this also checks the direction. The
    // limit of -0.3 must match the one in `spinWheel`.
    expect((to - from) * (speed < -0.3 ? -1 : 1)).toBeGreaterThan(3 * 2 * Math.PI)
  }
})

test('the firefly flies at least two more rounds, and ends at its lantern', () => {
  for (const _ of times) {
    const { from, far, place } = flyOn(400 * chance(), below)
    // Measures the gap on a ring of 40 by the shorter way round. A firefly at 39.9999999 is then
    // next to 0, not almost a full round away.
    expect(Math.abs(((from + far - place + 20) % 40) - 20)).toBeLessThan(1e-6)
    // Two rounds are 80, so at least 6 more are flown. The range is 40 wide, exactly one round.
    expect(far >= 86 && far < 126).toBe(true)
  }
})

test('of the 256 ways down the peg board, one ends on the far left and seventy in the middle', () => {
  const cups = Array<number>(9).fill(0)
  // Goes through every way down once.
  for (let way = 0; way < 256; way++) {
    let bits = way
    // Each draw takes the lowest bit of `bits` as one turn, left or right. Eight turns make 2 ** 8
    // = 256 ways, so counting through the numbers covers each way once.
    const { cup } = tumble(() => {
      const turn = bits % 2
      bits >>= 1
      return turn
    })
    cups[cup] = (cups[cup] ?? 0) + 1
  }
  expect(cups).toEqual([1, 8, 28, 56, 70, 56, 28, 8, 1])
})

test('a gold token that comes down a chute pays at the sixth push after it', () => {
  let { shelf, came } = pushLane(freshShelf(), 2, () => 1)
  expect(came).toBe('gold')
  // The pushes build on each other, since each one starts from the shelf that the last one left.
  // Drawing `n - 1` gives the highest number possible.
  const paid = Array.from({ length: 6 }, () => {
    const push = pushLane(shelf, 2, (n) => n - 1)
    shelf = push.shelf
    return push.tickets
  })
  expect(paid).toEqual([25, 25, 25, 25, 25, 150])
  // The vyk's token comes down the chute, and the coin at the front edge falls down the side.
  expect(pushLane(freshShelf(), 0, () => 0)).toMatchObject({ came: 'vyk', inTray: false, tickets: 0 })
})

test('a damaged shelf of Coin Tide is replaced by a new one', () => {
  const mine = pushLane(freshShelf(), 1, () => 1).shelf
  saveShelf('me', mine)
  // Shelves are kept for each player: the second one has saved nothing and gets a fresh shelf.
  expect([loadShelf('me'), loadShelf('another')]).toEqual([mine, freshShelf()])
  for (const kept of [mine.slice(1), [...mine.slice(1), ['coin']], [...mine.slice(1), Array(6).fill('pearl')], 'x']) {
    writeKeptJson('casino.arcade.tide.v1:me', kept)
    expect(loadShelf('me')).toEqual(freshShelf())
  }
})

test.each([
  ['too short to measure', 10, 60, null],
  ['too slow', 100, 5, null],
  ['up the screen', 100, 110, 10],
])('a stroke only counts if it is long and fast enough: %s', (_, ms, way, speed) => {
  // Three samples, evenly spaced in time. The y values are negative because up the screen is
  // towards smaller y.
  const trail = [0, 0.5, 1].map((part) => ({ x: 0, y: -way * part, at: ms * part }))
  const fling = flingOf(trail, 2)
  // A stroke that doesn't count gives null, which passes through unrounded and is compared as it
  // is.
  expect(fling && Math.round(fling.speed)).toBe(speed)
})
