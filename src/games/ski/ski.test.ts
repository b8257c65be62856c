/*
 * Checks the course first and then a run down it. The course tests lay out a block of cells for a
 * made-up record and look at what stands there, while the cell store is tested with a record that
 * arrives late. The run tests move a skier through `stepSkier` in fixed frames, over an empty
 * slope or one with a single thing on it. Skiers are changed in place, so presses and stretches of
 * time must stay in their order. Many of the durations only make sense next to the constants in
 * `skier.ts`.
 */
import { expect, test } from 'vitest'
import { cellFeatures, DISTRICT, gateOffset, layOutCell, nearestGate } from './course.ts'
import { CourseCells, type FeaturesAt } from './course-cells.ts'
import { type FeatureKind, featureAt } from './features.ts'
import { groundGroup, groundName, type LandBelow } from './ground.ts'
import { newSkier, pressJump, type Skier } from './skier.ts'
import { stepSkier } from './step.ts'

/**
 * Without an `elevation` the land is not alpine, so its biome decides the group unless a test says
 * otherwise. A given `landmarks` list replaces the empty one.
 */
const land = (fields: Partial<NonNullable<LandBelow>> = {}) =>
  Object.assign({ biome: 'taiga', underwater: false, settlementTier: 0, landmarks: [] }, fields)
const omen = (kind: string) => ({ landmarks: [{ kind, name: '', note: '' }] })

// Several rows fix which rule wins when two apply: sea comes before ruins and leaves them out of
// the name, and the void comes before alpine.
test.each([
  [null, 'unknown', 'not read yet'],
  [land({ biome: 'boreal forest' }), 'pine', 'Boreal Forest'],
  [land({ underwater: true, ...omen('ancients') }), 'sea', 'sea ice'],
  [land({ elevation: 'alpine', ...omen('void') }), 'void', 'the void'],
  [land({ elevation: 'alpine' }), 'alpine', 'mountains, taiga'],
  [land({ biome: 'tundra', ...omen('ancients') }), 'tundra', 'Tundra, ruins'],
  [land({ biome: '' }), 'grass', 'Land'],
] as const)('the ground on the land %o is %s, "%s"', (below, group, name) => {
  expect([groundGroup(below), groundName(below)]).toEqual([group, name])
})

/**
 * Covers districts 0 to 39 and columns -5 to 4; entry 83, for example, is district 3, column -3.
 * It calls `layOutCell`, so things near a column's left border are still included.
 */
const everyCell = (below: LandBelow) =>
  Array.from({ length: 400 }, (_, at) => ({ district: at % 40, column: Math.floor(at / 40) - 5 })).map((cell) => ({
    ...cell,
    features: layOutCell(cell.district, cell.column, below),
  }))

// Tier 7 adds up to three buildings to a column, so the free places are checked against houses and
// lodges too.
test('the start and the gates are kept free, and the same land makes the same course', () => {
  for (const { district, column, features } of everyCell(land({ settlementTier: 7 }))) {
    expect(layOutCell(district, column, land({ settlementTier: 7 }))).toEqual(features)
    for (const { x, y } of features) {
      const below = y - DISTRICT * district
      // The limits here and below are one unit looser than in `isKeptFree`, which judges a place
      // before `featureAt` rounds it.
      if (district === 0 && below < 159) expect(Math.abs(x)).toBeGreaterThanOrEqual(69)
      if (below < 23) expect(Math.abs(x - nearestGate(district, x))).toBeGreaterThanOrEqual(29)
      if (DISTRICT - below < 47) expect(Math.abs(x - nearestGate(district + 1, x))).toBeGreaterThanOrEqual(29)
    }
  }
  expect([0, 1, 2].map(gateOffset)).toEqual([0, 60, -60])
})

test('each kind of land has its own obstacles', () => {
  const kindsOn = (below: LandBelow) =>
    new Set<FeatureKind>(everyCell(below).flatMap(({ features }) => features.map(({ kind }) => kind)))
  expect(kindsOn(land(omen('void'))).size).toBe(0)
  // Settlement and ruins are set on purpose: under water they must add nothing.
  const sea = kindsOn(land({ underwater: true, settlementTier: 7, ...omen('ancients') }))
  expect([...sea].sort()).toEqual(['hole', 'iceberg', 'iceblock', 'ramp', 'ridge', 'snowmound'])
  // Half of tier 1 rounds down to no house at all. Tier 5 gives two tries, and the first of them
  // is for the lodge.
  expect(kindsOn(land({ settlementTier: 1 })).has('house')).toBe(false)
  expect(kindsOn(land({ settlementTier: 5, ...omen('ancients') }))).toContain('lodge')
  // A pillar is placed only beside a ruin that found room, so this covers ruins as well.
  expect(kindsOn(land(omen('ancients')))).toContain('pillar')
})

test('where two columns of the course meet, only things of the right one are left out', () => {
  let dropped = 0
  for (const { district, column, features } of everyCell(land())) {
    const kept = cellFeatures(district, column, land())
    const left = column * 160
    // Beyond 24 units from the left border nothing may be missing or reordered. The sum below
    // makes sure that the filter removed something at least once.
    expect(kept.filter(({ x }) => x - left > 24)).toEqual(features.filter(({ x }) => x - left > 24))
    dropped += features.length - kept.length
  }
  expect(dropped).toBeGreaterThan(0)
})

test('if the record of a district comes late, its part of the course only changes while it is far below', () => {
  let known: LandBelow = null
  const cells = new CourseCells(() => known)
  // With the top at 0 and a height of 300, the limit is 1.5 * 300 = 450. District 1 begins at 420
  // and is settled; district 2 begins at 840 and may still change.
  const view = [0, 300] as const
  const near = cells.at(1, 0, ...view)
  const far = cells.at(2, 0, ...view)
  known = land()
  expect(cells.at(1, 0, ...view)).toBe(near)
  expect(cells.at(2, 0, ...view)).not.toBe(far)
  // Adds 5,999 cells to the two from above. The last one makes 6,001, over the limit of 6,000, so
  // the oldest 2,000 are dropped and 4,001 remain.
  for (let column = 1; column < 6_000; column++) cells.at(3, column, ...view)
  expect(cells.size).toBe(4_001)
})

const NOTHING: FeaturesAt = () => []
const VIEW = 300
const FRAME = 1 / 60

/**
 * Changes the given skier and returns the same object. Time is rounded to whole frames: 0.45
 * seconds are 27 steps.
 */
const ski = (skier: Skier, seconds: number, course = NOTHING): Skier => {
  for (let frame = 0; frame < Math.round(seconds / FRAME); frame++) stepSkier(skier, FRAME, course, VIEW)
  return skier
}
/** A skier at speed on plain snow, with one thing right below them. */
const before = (kind: FeatureKind, fields: Partial<Skier> = {}) => {
  const skier = Object.assign(newSkier(0), { y: 100, speed: 150, ...fields })
  // The skier starts 12 units above it, which takes 0.08 seconds at a speed of 150, so a run of
  // 0.1 seconds is enough to meet it.
  const feature = featureAt(kind, 0, 112)
  return { skier, course: (district: number, column: number) => (district === 0 && column === 0 ? [feature] : []) }
}

test.each([
  ['pine', 1, 'falls'],
  ['rock', 1, 'falls'],
  ['hole', 1, 'falls'],
  ['mogul', 0, 'hops'],
  ['ramp', 0, 'flies'],
] as const)('on the ground a skier who meets a %s has fallen %d times: %s', (kind, crashes, outcome) => {
  const { skier, course } = before(kind)
  ski(skier, 0.1, course)
  expect(skier.crashes).toBe(crashes)
  // A fall ends the flight, a hop leaves the skier in the air but not high, and only a ramp gives
  // both.
  expect([skier.air > 0, skier.high]).toEqual([outcome !== 'falls', outcome === 'flies'])
})

test.each([
  ['pine', 1],
  ['rock', 0],
  ['hole', 0],
  ['ramp', 0],
] as const)('a low hop over a %s ends in %d falls', (kind, crashes) => {
  const { skier, course } = before(kind)
  pressJump(skier)
  // A hop lasts 0.5 seconds, so after 0.3 the skier is past the thing and has not landed yet.
  expect(ski(skier, 0.3, course).crashes).toBe(crashes)
})

test('a skier who is too slow does not jump off a bump', () => {
  // The mogul's box reaches from y = 109 to 113, so the skier touches it from the start and only
  // the speed can prevent the jump.
  const { skier, course } = before('mogul', { speed: 5, brake: true, y: 110 })
  expect(ski(skier, 0.2, course).air).toBe(0)
})

test('a skier who gets out of a hole stands below it, and does not fall in again', () => {
  const { skier, course } = before('hole')
  ski(skier, 0.1, course)
  expect(skier.hole).toBe(true)
  ski(skier, 2.2, course)
  expect(skier).toMatchObject({ down: 0, hole: false, crashes: 1 })
  // The hole's box ends at 113, one below its line, so from 114 on it can't be touched again.
  expect(skier.y).toBeGreaterThanOrEqual(114)
  expect(ski(skier, 1, course).crashes).toBe(1)
})

test('a jump that is pressed just before landing counts, but not one that is pressed too early', () => {
  const hop = () => {
    const skier = newSkier(0)
    pressJump(skier)
    return ski(skier, 0.9)
  }
  const early = hop()
  pressJump(early)
  expect(ski(early, 0.4).hops).toBe(1)
  const almost = ski(hop(), 0.15)
  pressJump(almost)
  expect(ski(almost, 0.2).hops).toBe(2)
})

const flying = (): Skier => Object.assign(newSkier(0), { speed: 150, air: 1.2, airMax: 1.2, high: true })

test('two tricks in one flight push the avalanche back, but an unfinished one loses both', () => {
  const skier = flying()
  pressJump(skier)
  ski(skier, 0.45)
  pressJump(skier)
  // A copy is needed because the next call changes `skier`. Both runs share the first 0.9 seconds:
  // one then lands with its tricks done, while the other starts a third and reaches the ground 0.3
  // seconds into it.
  const late = structuredClone(ski(skier, 0.45))
  ski(skier, 0.4)
  expect(skier).toMatchObject({ tricks: 2, ahead: 90, said: { text: 'SPREAD + FLIP' } })
  pressJump(late)
  expect(late.trick?.kind).toBe('spin')
  expect(ski(late, 0.4)).toMatchObject({ tricks: 0, crashes: 1, ahead: 0, said: { text: 'WIPEOUT' } })
})

test('a gate gives the skier a lead over the avalanche', () => {
  // The gate of district 1 has its middle at x = 60, so the skier passes 13 units beside it,
  // starting 5 units above the line.
  const skier = Object.assign(newSkier(0), { x: 60 + 13, y: DISTRICT - 5, speed: 150 })
  expect(ski(skier, 0.1)).toMatchObject({ gates: 1, ahead: 30, furthest: 1 })
})

test('the avalanche starts after twelve seconds, is never too far behind, and catches a skier who stands still', () => {
  // A lead this large would put the avalanche far up the slope, so the gap of 2.6 views, or 780
  // units, shows that the limit is at work.
  const skier = Object.assign(newSkier(0), { ahead: 10_000 })
  ski(skier, 11.9)
  expect(skier.av.on).toBe(false)
  ski(skier, 0.2)
  expect(skier.y - skier.av.y).toBeCloseTo(2.6 * VIEW)
  skier.brake = true
  expect(ski(skier, 30).over).toBe(true)
})
