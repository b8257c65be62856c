// A race of eight horses. One block's hash decides the horses and their prices, and the next block's hash decides the
// finish. Every device has to get the same result, so even the order of the draws and of the additions must not change.
import { type Below, blockHashDraws, shuffle } from './draws.ts'
import { floorToTenth } from './money.ts'

export type RaceKind = 'win' | 'place' | 'show'
/** For every `b` dollars of the stake, a win pays `a` dollars. */
export type Odds = readonly [a: number, b: number]

interface Horse {
  readonly post: number
  readonly name: string
  /** The chance of winning, from 0 to 1. */
  readonly chance: number
  /** The chances of finishing among the first two, and among the first three. */
  readonly place: number
  readonly show: number
  readonly win: Odds
  readonly placeOdds: Odds
  readonly showOdds: Odds
}
export interface RaceField {
  /** The race's number: the height of the block that decides the finish. */
  readonly id: number
  readonly horses: readonly Horse[]
}

export const HORSES_PER_RACE = 8
/** The share of all stakes that the house wants to keep. The prices are calculated from it. */
const RACE_TAKE = 0.15

// biome-ignore format: one stable
const STABLE = [
  'Genesis Gold', 'Frost Comet', 'Kelp Runner', 'Magma Dash', 'Steppe Wind', 'Dune Rider', 'Pine Ghost', 'Coral Belle',
  'Tundra Thunder', 'Block Reward', 'Lucky Nonce', 'Merkle Root', 'Ancient Ruin', 'Salt Flat', 'Iron Hoof',
  'Midnight Mempool', 'Copper Vyk', 'Red Jacket', 'Velmora Rose', 'Sea Ice', 'Volcano Star', 'Hash Rate', 'Glacier Run',
  'Black Slacks',
] as const

/** The lowest first. */
// biome-ignore format: one ladder
const ODDS_LADDER: readonly Odds[] = [
  [1, 5], [1, 4], [1, 3], [2, 5], [1, 2], [3, 5], [4, 5], [1, 1], [6, 5], [7, 5], [3, 2], [8, 5], [9, 5], [2, 1], [5, 2],
  [3, 1], [7, 2], [4, 1], [9, 2], [5, 1], [6, 1], [7, 1], [8, 1], [9, 1], [10, 1], [12, 1], [15, 1], [20, 1], [25, 1],
  [30, 1], [40, 1], [50, 1], [99, 1],
]
const SHORTEST: Odds = [1, 5]

/** "9-2". */
export const oddsText = ([a, b]: Odds): string => `${a}-${b}`

/** The best price that the house can offer for this chance: 0.25 → 2-1. */
export function ladderOdds(chance: number): Odds {
  const most = (1 - RACE_TAKE) / Math.max(1e-9, chance) - 1
  return ODDS_LADDER.findLast(([a, b]) => a / b <= most) ?? SHORTEST
}

/**
 * Returns each horse's chances of finishing first, among the first two, and among the first three (Harville's
 * formulas).
 */
function harvilleChances(chances: readonly number[]): { win: number; place: number; show: number }[] {
  return chances.map((win, horse) => {
    let place = win
    for (const [i, first] of chances.entries()) if (i !== horse) place += (first * win) / (1 - first)
    let show = place
    for (const [i, first] of chances.entries())
      for (const [u, second] of chances.entries())
        if (i !== horse && u !== horse && u !== i) show += first * (second / (1 - first)) * (win / (1 - first - second))
    return { win, place, show }
  })
}

function buildRaceField(n: number, below: Below, unit: () => number): RaceField {
  const names = shuffle([...STABLE], below).slice(0, HORSES_PER_RACE)
  const weights = names.map(() => {
    const form = 0.25 + unit() * 0.75
    return form * form * form
  })
  const all = weights.reduce((sum, weight) => sum + weight, 0)
  const chances = harvilleChances(weights.map((weight) => weight / all))
  const horses = chances.map(({ win, place, show }, at) => ({
    post: at + 1,
    name: names[at] ?? '',
    chance: win,
    place,
    show,
    win: ladderOdds(win),
    placeOdds: ladderOdds(place),
    showOdds: ladderOdds(show),
  }))
  return { id: n, horses }
}

/** Returns the horses' posts (their starting numbers) in the order of the finish. */
function finishOrder({ horses }: RaceField, unit: () => number): number[] {
  const running = horses.map(({ post, chance }) => ({ post, chance }))
  const order: number[] = []
  while (running.length) {
    let left = unit() * running.reduce((sum, { chance }) => sum + chance, 0)
    let at = 0
    for (; at < running.length - 1; at++) {
      const chance = running[at]?.chance ?? 0
      if (left < chance) break
      left -= chance
    }
    order.push(...running.splice(at, 1).map(({ post }) => post))
  }
  return order
}

export const oddsOfKind = (horse: Horse, kind: RaceKind): Odds =>
  ({ win: horse.win, place: horse.placeOdds, show: horse.showOdds })[kind]

const PLACES_PAID: Readonly<Record<RaceKind, number>> = { win: 1, place: 2, show: 3 }

interface RaceBet {
  readonly post: number
  readonly kind: RaceKind
  /** Dollars. */
  readonly amount: number
  /** Fixed when the bet was placed. */
  readonly odds: Odds
}

/** Dollars back, stake included: $10 to win at 9-2 gives $55. */
export function raceBetReturn({ post, kind, amount, odds: [a, b] }: RaceBet, order: readonly number[]): number {
  const finish = order.indexOf(post)
  return finish >= 0 && finish < PLACES_PAID[kind] ? floorToTenth(amount + (amount * a) / b) : 0
}

/** How a horse runs when the race is shown. */
interface RaceLane {
  /** How many seconds the horse needs to the finishing line. */
  readonly finish: number
  /** How the horse divides its strength: from -0.12 for a fast end to 0.12 for a fast start. */
  readonly style: number
}

/** Returns how each horse runs, by its post. */
function racePlan(order: readonly number[], unit: () => number): ReadonlyMap<number, RaceLane> {
  let finish = 19 + unit() * 2
  const plan = new Map<number, RaceLane>()
  for (const post of order) {
    plan.set(post, { finish, style: (unit() * 2 - 1) * 0.12 })
    finish += 0.12 + unit() * 0.35
  }
  return plan
}

/** Returns which share of the track a horse has run after this many seconds; 1 is the finishing line. */
export function raceProgress({ finish, style }: RaceLane, seconds: number): number {
  const share = Math.max(0, seconds / finish)
  return share >= 1 ? share : share + style * halfWave(share) * (1 - share)
}

/**
 * Returns almost sin(πx), for x from 0 to 1. The last digit of a real sine differs between browsers, so they could show
 * different horses in the lead.
 */
function halfWave(x: number): number {
  const arch = x * (1 - x)
  return (16 * arch) / (5 - 4 * arch)
}

export interface RaceRun {
  readonly n: number
  readonly race: RaceField
  readonly order: readonly number[]
  readonly plan: ReadonlyMap<number, RaceLane>
}

/** The horses and prices of race `n`. `hash` is the hash of block `n - 1`. */
export function raceField(n: number, hash: string): RaceField {
  const { below, unit } = blockHashDraws(hash, `race-field:${n}`)
  return buildRaceField(n, below, unit)
}

/** How a race ends. `hash` is the hash of the block whose height is the race's number. */
export function raceFinish(race: RaceField, hash: string): RaceRun {
  const { unit } = blockHashDraws(hash, `race-finish:${race.id}`)
  const order = finishOrder(race, unit)
  return { n: race.id, race, order, plan: racePlan(order, unit) }
}
