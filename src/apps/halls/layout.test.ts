/*
 * Checks the plan of the halls and the collisions that are worked out from it. Fixed values for
 * the seed "abc" guard against changes to the hashes, and the other tests check rules of the plan:
 * cells are connected, walls stop people and rays, and frames hang on their walls. The later
 * expectations for rays and frames depend on this same plan, so another seed would need new
 * numbers throughout.
 */
import { expect, test } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { castRay, hallsMove, obstaclesIn, rayBlockDistance } from './collisions.ts'
import {
  blockKind,
  blockOf,
  boundaryOpen,
  framePoint,
  framesOfCell,
  HALLS_START,
  hallsHash,
  hallsPlaceName,
  hallsSeedHash,
  hasPillar,
  hasWall,
  mazeOpenEdges,
} from './layout.ts'

const seed = hallsSeedHash('abc')

// Everybody who types this seed must get the same halls. If these values change, the works move for everybody.
test('the seed "abc" always makes the same halls', () => {
  expect([seed, hallsSeedHash('  ABC '), hallsSeedHash(' ')]).toEqual([
    0x1a47e90b,
    0x1a47e90b,
    hallsSeedHash('quenrix'),
  ])
  // With no values the hash still mixes its starting number, and a single 0 counts as a value, so
  // the first two results differ.
  expect([hallsHash(), hallsHash(0), hallsHash(1, 2, 3)]).toEqual([0x92ca2f0e, 0x171268c0, 0xe8d6adbb])
  // Rows run from north to south and columns from west to east. The block in the middle is the
  // entrance, which is a hall for every seed.
  const rows = [-1, 0, 1].map((bz) => [-1, 0, 1].map((bx) => blockKind(seed, bx, bz)))
  expect(rows).toEqual([
    ['pillars', 'maze', 'hall'],
    ['maze', 'hall', 'hall'],
    ['maze', 'corridors', 'maze'],
  ])
  const doorways = (edge: 'v' | 'h') => [0, 1, 2, 3].filter((at) => boundaryOpen(seed, edge, 0, 0, at))
  // The west side is open at cell z = 2 and the north side at x = 0 and 1. Cell (0, 0) therefore
  // has a wall only to the west of those two sides, where its frame hangs.
  expect([doorways('v'), doorways('h')]).toEqual([[2], [0, 1]])
  expect(framesOfCell(seed, 0, 0)).toEqual([{ x: 0, z: 0, facing: 'e', key: 4138063457 }])
  // The set is in order of weight, so it is sorted before comparing. Joining 16 cells takes 15
  // open edges; the other 3 of these 18 make loops.
  expect([...mazeOpenEdges(seed, 0, -1)].sort().join(' ')).toBe(
    'h0,1 h0,2 h0,3 h1,1 h1,2 h1,3 h3,1 h3,2 h3,3 v1,1 v1,2 v2,0 v2,1 v2,2 v2,3 v3,0 v3,1 v3,2',
  )
  // Block (0, 1) has corridors, with one gap in each of its two partitions. For the pillar, cell
  // -2 is the third cell of block -1, since -2 + 4 = 2.
  const gaps = (line: number) => [0, 1, 2, 3].filter((iz) => !hasWall(seed, 'v', line, 4 + iz))
  expect([gaps(1), gaps(3), hasPillar(seed, -2, -2)]).toEqual([[3], [0], true])
})

test('every cell can be reached on foot', () => {
  const from = -12
  const to = 12
  const reached = new Set(['1,1'])
  // The first two numbers are the step to the neighbour, the last two lead to the cell that owns
  // the wall between them. The east wall of a cell, for example, is the west wall of the cell at x
  // + 1.
  const edges = [
    [-1, 0, 'v', 0, 0],
    [1, 0, 'v', 1, 0],
    [0, -1, 'h', 0, 0],
    [0, 1, 'h', 0, 1],
  ] as const
  // A set also visits the cells added during the loop, so this one loop spreads through all that
  // can be reached.
  for (const cell of reached) {
    const [x = 0, z = 0] = cell.split(',').map(Number)
    for (const [dx, dz, edge, ex, ez] of edges) {
      const nx = x + dx
      const nz = z + dz
      const within = Math.min(nx, nz) >= from && Math.max(nx, nz) < to
      if (within && !hasWall(seed, edge, x + ex, z + ez)) reached.add(`${nx},${nz}`)
    }
  }
  // Some cells near the edge can only be reached from outside the searched area, so they are left out.
  const inner = [...reached].filter((cell) => cell.split(',').every((at) => +at >= -8 && +at < 8))
  expect(inner.length).toBe(16 * 16)
})

test('nobody gets into a wall, however long the step', () => {
  // A fixed seed makes the same walk on each run, so a failure can be repeated.
  const draw = mulberry32(5)
  let at: { x: number; z: number } = HALLS_START
  let longest = 0
  let stopped = 0
  for (let step = 0; step < 4000; step++) {
    // Every fiftieth step can go up to 15 units along each axis, far more than a wall is thick, to
    // catch steps that jump over walls.
    const reach = step % 50 ? 0.6 : 30
    const dx = (draw() - 0.5) * reach
    const dz = (draw() - 0.5) * reach
    const next = hallsMove(seed, at.x, at.z, dx, dz, 0.42)
    const x0 = Math.floor(next.x / 4) - 1
    const z0 = Math.floor(next.z / 4) - 1
    // Obstacles are grown by 0.419 instead of the body's 0.42, so that touching a wall, give or
    // take rounding, doesn't count as being inside it.
    const inside = obstaclesIn(seed, x0, z0, x0 + 2, z0 + 2).filter(
      ([minX, minZ, maxX, maxZ]) =>
        next.x > minX - 0.419 && next.x < maxX + 0.419 && next.z > minZ - 0.419 && next.z < maxZ + 0.419,
    )
    expect(inside).toEqual([])
    if (Math.hypot(next.x - at.x, next.z - at.z) < Math.hypot(dx, dz) / 2) stopped++
    at = next
    longest = Math.max(longest, Math.hypot(at.x - 6, at.z - 6))
  }
  // Without these two checks, a walk that met no walls or hardly left the start would pass as
  // well. 16 units is the side of a block.
  expect(stopped).toBeGreaterThan(50)
  expect(longest).toBeGreaterThan(16)
})

test('a ray ends at the first surface', () => {
  const eye = { x: 6, y: 1.6, z: 6 }
  // The ceiling is at 3.4 and the eye at 1.6. In the west, the wall's surface is half its
  // thickness, 0.12, in front of x = 0.
  expect(castRay(seed, eye, { x: 0, y: 1, z: 0 })).toEqual({ t: 3.4 - 1.6, n: { x: 0, y: -1, z: 0 } })
  // The west boundary has a wall at z = 6, and a doorway at z = 10.
  expect(castRay(seed, eye, { x: -1, y: 0, z: 0 })).toEqual({ t: 6 - 0.12, n: { x: 1, y: 0, z: 0 } })
  // A reach of 6.5 from x = 6 ends at -0.5, beyond the boundary, so a wall there would have been
  // found.
  expect(rayBlockDistance(seed, { ...eye, z: 10 }, { x: -1, y: 0, z: 0 }, 6.5)).toBe(Number.POSITIVE_INFINITY)
  // The ray hits the pillar that stands at (-8, -8).
  expect(castRay(seed, { x: -6, y: 1, z: -8.1 }, { x: -1, y: 0, z: 0 })?.t).toBeCloseTo(2 - 0.35)
})

test('every place in the halls has a name', () => {
  // The table gives x before z, but names put north or south first: (2, -3) becomes "North-East
  // 3·2".
  const names = [
    [0, 0, 'The way in'],
    [2, -3, 'North-East 3·2'],
    [0, 5, 'South 5'],
    [-1, 0, 'West 1'],
    [-4, 1, 'South-West 1·4'],
  ] as const
  for (const [bx, bz, name] of names) expect(hallsPlaceName(bx, bz)).toBe(name)
  // Negative places must be rounded down: -0.1 lies in cell -1 and block -1, and cutting off the
  // decimals would put it in block 0.
  expect(blockOf(-0.1, 17)).toEqual({ bx: -1, bz: 1 })
})

test('a picture frame hangs on its wall and faces its cell', () => {
  // The middle of this cell is (10, -2), and a frame hangs 2 - 0.12 - 0.02 = 1.86 from it. The one
  // that faces east is on the west wall, at 10 - 1.86 = 8.14.
  const points = (['e', 'w', 's', 'n'] as const).map((facing) => framePoint({ x: 2, z: -1, facing, key: 0 }))
  expect(points.map(({ x, z, nx, nz }) => [x, z, nx, nz].map((one) => Math.round(one * 100) / 100))).toEqual([
    [8.14, -2, 1, 0],
    [11.86, -2, -1, 0],
    [10, -3.86, 0, 1],
    [10, -0.14, 0, -1],
  ])
})
