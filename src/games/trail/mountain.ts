// Calculates where things are on the ski game's trail map. Genesis is at the summit, the furthest districts at the
// foot.
import { hashUtf16, mixed } from '#common/seeded.ts'

export interface MountainSkier {
  readonly addr: string
  readonly who: string
  /** The furthest district that the skier has reached; 0 for a skier who is not among the best. */
  readonly best: number
  /** Whether the skier is on the slope now. */
  readonly online: boolean
  /** The district where the skier was last seen on the slope. */
  readonly last?: number
}

/** Returns a number from 0 up to 1 that is always the same for a text. Similar texts get very different numbers. */
export const unitHash = (text: string): number => mixed(hashUtf16(text)) / 2 ** 32

const SCALE_TOPS = [
  ...[5, 10, 20, 50, 100, 200, 500, 1_000, 2_000, 5_000, 10_000],
  ...[20_000, 50_000, 100_000, 200_000, 500_000, 1_000_000],
]

export const rankedSkiers = (skiers: readonly MountainSkier[]): MountainSkier[] =>
  skiers.filter(({ best }) => best > 0).sort((a, b) => b.best - a.best)

/**
 * The district number at the foot of the map: usually a round one, at least a tenth higher than anybody has reached.
 */
export function scaleTop(skiers: readonly MountainSkier[]): number {
  const wanted = 1.1 * skiers.reduce((most, { best, last = 0 }) => Math.max(most, best, last), 0)
  return SCALE_TOPS.find((top) => top >= wanted) ?? Math.ceil(wanted)
}

export interface Mountain {
  readonly width: number
  readonly height: number
  readonly top: number
  readonly middle: number
  readonly foot: number
  readonly footHalf: number
  halfAt(row: number): number
  rowOf(district: number): number
}

const SUMMIT = 9

export function mountainOf(width: number, height: number, top: number): Mountain {
  const middle = Math.floor(width / 2)
  const foot = height - 3
  const footHalf = Math.min(width / 2 - 2, (foot - SUMMIT) * 1.9)
  return {
    width,
    height,
    top,
    middle,
    foot,
    footHalf,
    halfAt: (row) => ((row - SUMMIT) / (foot - SUMMIT)) * footHalf,
    rowOf: (district) => Math.round(14 + (Math.min(district, top) / top) * (foot - 18)),
  }
}

export interface Flag {
  readonly x: number
  readonly row: number
  readonly skier: MountainSkier
}

const FLAGS = 40
const APART = 8
const MOVES = [8, -16, 24, -32, 40, -48]

/** Returns flags for the skiers who came furthest. A flag that is too close to an earlier one moves aside if it can. */
export function flagsOf({ middle, halfAt, rowOf }: Mountain, ranked: readonly MountainSkier[]): Flag[] {
  const flags: Flag[] = []
  for (const [place, skier] of ranked.slice(0, FLAGS).entries()) {
    const row = rowOf(skier.best)
    const room = Math.max(0, halfAt(row) - 4)
    const isFree = (at: number) =>
      !flags.some((other) => Math.abs(other.x - at) <= APART && Math.abs(other.row - row) <= APART)
    let x = place === 0 ? middle : Math.round(middle + (2 * unitHash(skier.addr) - 1) * room)
    for (const move of MOVES) {
      if (isFree(x)) break
      x = Math.round(Math.max(middle - room, Math.min(middle + room, x + move)))
    }
    flags.push({ x, row, skier })
  }
  return flags
}
