// Slot machines: three reels of 22 stops, one line, one to three coins a pull.
import type { Below } from './draws.ts'

export type SlotSymbol = 'vyk' | 'seven' | 'triple' | 'bar' | 'bell' | 'cherry' | 'blank'

const STOPS = 22
type Weights = Readonly<Record<Exclude<SlotSymbol, 'blank'>, number>>

/** Spreads the symbols over the strip, with a blank after each one until the blanks run out. */
function buildReelStrip(weights: Weights): readonly SlotSymbol[] {
  const left = new Map<SlotSymbol, number>(Object.entries(weights) as [SlotSymbol, number][])
  const order: SlotSymbol[] = []
  while ([...left.values()].some((count) => count > 0))
    for (const [symbol, count] of left) {
      if (count > 0) order.push(symbol)
      left.set(symbol, count - 1)
    }
  const blanks = STOPS - order.length
  return [
    ...order.flatMap((symbol, at): SlotSymbol[] => (at < blanks ? [symbol, 'blank'] : [symbol])),
    ...Array<SlotSymbol>(Math.max(0, blanks - order.length)).fill('blank'),
  ]
}

const OUTER = buildReelStrip({ vyk: 1, seven: 2, triple: 2, bar: 4, bell: 3, cherry: 3 })
const LAST = buildReelStrip({ vyk: 1, seven: 1, triple: 2, bar: 5, bell: 3, cherry: 2 })
export const REEL_STRIPS = [OUTER, OUTER, LAST] as const

type Line = readonly SlotSymbol[]
interface SlotPayRow {
  readonly line: string
  /** Coins won with one, two and three coins played. */
  readonly pays: readonly [number, number, number]
  readonly wins: (line: Line) => boolean
}

const all =
  (...symbols: readonly SlotSymbol[]) =>
  (line: Line) =>
    line.every((symbol) => symbols.includes(symbol))
const cherries = (count: number) => (line: Line) => line.filter((symbol) => symbol === 'cherry').length === count

/** The rows in the order in which the machine shows them. The first row that fits the line pays. */
export const SLOT_PAYTABLE: readonly SlotPayRow[] = [
  { line: 'VYK VYK VYK', pays: [800, 1600, 4000], wins: all('vyk') },
  { line: '7 7 7', pays: [150, 300, 450], wins: all('seven') },
  { line: '3BAR 3BAR 3BAR', pays: [50, 100, 150], wins: all('triple') },
  { line: 'BAR BAR BAR', pays: [20, 40, 60], wins: all('bar') },
  { line: 'BELL BELL BELL', pays: [25, 50, 75], wins: all('bell') },
  { line: 'ANY 3 BARS', pays: [5, 10, 15], wins: all('bar', 'triple') },
  { line: 'CHERRY CHERRY CHERRY', pays: [15, 30, 45], wins: all('cherry') },
  { line: 'ANY 2 CHERRIES', pays: [4, 8, 12], wins: cherries(2) },
  { line: 'ANY CHERRY', pays: [1, 2, 3], wins: cherries(1) },
]

/** The coins that a line wins, and its row in the pay table: -1 for none. */
export function slotLinePays(line: Line, coins: number): { pays: number; row: number } {
  const row = SLOT_PAYTABLE.findIndex(({ wins }) => wins(line))
  return { pays: SLOT_PAYTABLE[row]?.pays[slotCoins(coins) - 1] ?? 0, row }
}

const slotCoins = (coins: number) => Math.min(3, Math.max(1, Math.floor(coins)))

export interface SlotPull {
  readonly stops: readonly number[]
  readonly line: Line
  readonly coins: number
  /** Coins won. */
  readonly pays: number
  readonly row: number
}

/** A pull, decided before the reels turn. */
export function pullSlots(coins: number, below: Below): SlotPull {
  const stops = REEL_STRIPS.map(() => below(STOPS))
  const line = REEL_STRIPS.map((strip, reel) => strip[stops[reel] ?? 0] ?? 'blank')
  return { stops, line, coins: slotCoins(coins), ...slotLinePays(line, coins) }
}
