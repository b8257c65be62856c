// The ski slope, with one stretch for each district, from Genesis down. It depends only on the districts, so everybody
// skis the same course. One unit is one pixel of the game's picture; x runs across the slope, y downhill.
import { type Draw, xorshift32 } from '#common/seeded.ts'
import { type CourseFeature, type FeatureKind, featureAt } from './features.ts'
import { GROUNDS, groundGroup, hasRuins, type LandBelow } from './ground.ts'

/** How long a district is, and how wide each of its columns. */
export const DISTRICT = 420
const COLUMN = 160

/** Returns the district at a line of the slope. The start lies above Genesis, where the result is below 0. */
export const districtAt = (y: number): number => Math.floor(y / DISTRICT)
export const columnAt = (x: number): number => Math.floor(x / COLUMN)

const FOR_ZERO = 2654435769

/** Returns a source of random numbers. The same seed always gives the same ones. */
export const slopeRandom = (seed: number): Draw => xorshift32(seed, FOR_ZERO)

const cellSeed = (district: number, column: number): number =>
  (Math.imul(district + 1, 73856093) ^ Math.imul(column + 7919, 19349663) ^ 1540483477) >>> 0

/**
 * The gates stand in a row along the upper edge of each district. From one district to the next, the row moves from
 * side to side.
 */
export const GATE = { spacing: 240, half: 16, reach: 14 } as const

export function gateOffset(district: number): number {
  if (district === 0) return 0
  return district % 2 === 0 ? -60 : 60
}

export function nearestGate(district: number, x: number): number {
  const offset = gateOffset(district)
  return Math.round((x - offset) / GATE.spacing) * GATE.spacing + offset
}

/** Whether this place has to stay empty, because it is near the start or a gate. */
function isKeptFree(district: number, x: number, y: number): boolean {
  const below = y - DISTRICT * district
  if (district === 0 && below < 160 && Math.abs(x) < 70) return true
  if (below < 24 && Math.abs(x - nearestGate(district, x)) < 30) return true
  return DISTRICT - below < 48 && Math.abs(x - nearestGate(district + 1, x)) < 30
}

function choose(mix: readonly (readonly [FeatureKind, number])[], draw: Draw): FeatureKind {
  let rest = draw() * mix.reduce((sum, [, weight]) => sum + weight, 0)
  for (const [kind, weight] of mix) {
    rest -= weight
    if (rest < 0) return kind
  }
  return mix.at(-1)?.[0] ?? 'rock'
}

/**
 * Returns what stands in one column of a district. Keep the order of the random numbers: another order would make
 * another course.
 */
export function layOutCell(district: number, column: number, land: LandBelow): CourseFeature[] {
  const top = DISTRICT * district
  const left = COLUMN * column
  const group = groundGroup(land)
  const draw = slopeRandom(cellSeed(district, column))
  const placed: CourseFeature[] = []
  const place = (kind: FeatureKind, x: number, y: number) => placed.push(featureAt(kind, x, y))
  const isSpaced = (x: number, y: number, room: number) =>
    placed.every((other) => Math.abs(other.x - x) > room || Math.abs(other.y - y) > room)
  const isFree = (x: number, y: number, room: number) => !isKeptFree(district, x, y) && isSpaced(x, y, room)

  const { count, mix } = GROUNDS[group]
  const density = 0.9 + Math.min(1.1, district / 700)
  const wanted = Math.round(count * density * (0.75 + draw() * 0.5))
  for (let tries = 0; placed.length < wanted && tries < 6 * wanted; tries++) {
    const x = left + draw() * COLUMN
    const y = top + 20 + draw() * 380
    if (isFree(x, y, 18)) place(choose(mix, draw), x, y)
  }

  if (land && group !== 'sea' && group !== 'void') {
    const tier = Math.max(0, Math.min(7, land.settlementTier))
    for (let house = 0; house < Math.floor(tier / 2); house++) {
      const x = left + draw() * COLUMN
      const y = top + 30 + draw() * 360
      if (isFree(x, y, 26)) place(tier >= 5 && house === 0 ? 'lodge' : 'house', x, y)
    }
    if (hasRuins(land) && draw() < 0.6) {
      const x = left + draw() * COLUMN
      const y = top + 40 + draw() * 340
      if (isFree(x, y, 24)) {
        place('ruin', x, y)
        if (isSpaced(x + 18, y + 6, 10)) place('pillar', x + 18, y + 6)
      }
    }
  }

  if (group !== 'void' && draw() < (group === 'alpine' ? 0.7 : 0.5)) {
    const x = left + 12 + draw() * 136
    const y = top + 40 + draw() * 340
    if (isFree(x, y, 22)) place(group === 'sea' && draw() < 0.5 ? 'ridge' : 'ramp', x, y)
  }

  if (group !== 'void' && group !== 'sea' && draw() < 0.35) {
    const moguls = 2 + Math.floor(draw() * 3)
    const middleX = left + 20 + draw() * 120
    const middleY = top + 30 + draw() * 360
    for (let mogul = 0; mogul < moguls; mogul++) {
      const x = middleX + (draw() - 0.5) * 40
      const y = middleY + (draw() - 0.5) * 40
      if (isFree(x, y, 12)) place('mogul', x, y)
    }
  }
  return placed
}

/** Things that are closer than this to the border between two columns could overlap with those on the other side. */
const SEAM = 24

/** Returns what stands in one column, without the things that would overlap those in the column to its left. */
export function cellFeatures(district: number, column: number, land: LandBelow): CourseFeature[] {
  const left = COLUMN * column
  const beyond = layOutCell(district, column - 1, land).filter(({ x }) => x > left - SEAM)
  const isClear = (one: CourseFeature) =>
    beyond.every((other) => Math.abs(other.x - one.x) > (other.w + one.w) / 2 + 4 || Math.abs(other.y - one.y) > 12)
  return layOutCell(district, column, land).filter((one) => one.x - left > SEAM || isClear(one))
}
