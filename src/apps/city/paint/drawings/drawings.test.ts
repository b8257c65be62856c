import { expect, test } from 'vitest'
import { CIVIC_BUILDINGS } from '../../sim/rules/civic.ts'
import type { IsoPen, LotPoint } from '../pen/iso-pen.ts'
import { layPanes } from '../pen/iso-pen.ts'
import { civicDrawing, drawCivic } from './civic/civic.ts'
import { drawZoneBuilding, zoneBuildingLook, zoneLotOf } from './zone-buildings.ts'

/** A pen that notes the corners of what it draws, except for windows. */
function notingPen() {
  const corners: LotPoint[] = []
  const note = (...points: readonly LotPoint[]) => corners.push(...points)
  // A box is noted by two opposite corners. The back one is taken at the top and the front one at
  // the bottom, which covers both the lot's edges and the highest point on the picture.
  const pen: IsoPen = {
    fill: (points) => note(...points),
    line: (points) => note(...points),
    box: (u, v, z) => note([u[0], v[0], z[1]], [u[1], v[1], z[0]]),
    windows: () => {},
    gable: (u, v, z, rise) => note([u[0], v[0], z], [u[1], v[1], z + rise]),
    hip: (u, v, z, rise) => note([u[0], v[0], z], [(u[0] + u[1]) / 2, (v[0] + v[1]) / 2, z + rise], [u[1], v[1], z]),
    cyl: ([u, v], r, z) => note([u - r, v - r, z[1]], [u + r, v + r, z[0]]),
    // A dome counts as 38 pixels high for each tile of radius: radius 1.1 on a wall of 20 reaches
    // 61.8.
    dome: ([u, v], r, z) => note([u, v, z + 38 * r]),
  }
  return { pen, corners }
}

test('every public building has a drawing that keeps to its lot and fits its picture', () => {
  const wrong = CIVIC_BUILDINGS.flatMap(({ kind, size: [w, h] }) =>
    ([0, 1, 2, 3] as const).flatMap((era) => {
      const { pen, corners } = notingPen()
      const isDrawn = drawCivic(kind, { pen, paper: null, w, h, era, seed: 5 })
      const lift = civicDrawing(kind)?.lift ?? 0
      // A tile along u or v moves a point 16 pixels down the picture, so that much is taken off
      // its height. A point at (0.5, 0.5, 40) needs a lift of 24.
      const isOut = ([u, v, z = 0]: LotPoint) => u < 0 || v < 0 || u > w || v > h || z - 16 * (u + v) > lift
      // Failures become texts in one list, so a single run shows every building and era that
      // breaks the rule.
      return isDrawn && !corners.some(isOut) ? [] : [`${kind} ${era}: ${corners.filter(isOut).join(' | ')}`]
    }),
  )
  expect(wrong).toEqual([])
})

// Name; wall and roof in pixels; whether it smokes.
const looks = [
  ['b-R1-e0-1x1-1', 11, 9, false],
  ['b-R3-e3-3x3-2', 190, 0, false],
  ['b-I1-e0-1x1-0', 11, 9, true],
  ['b-I1-e0-1x1-1', 12, 9, false],
  ['b-I2-e3-2x2-0', 18, 0, false],
  ['b-C1-e0-1x1-1', 14, 9, false],
  ['b-C1-e1-1x1-1', 12, 0, false],
  ['b-I3-e1-1x1-1', 16, 0, true],
] as const
test.each(looks)('%s is %i high, with a roof of %i', (name, tall, rise, smokes) => {
  const lot = zoneLotOf(name)
  if (!lot) throw new Error(name)
  expect(zoneBuildingLook(lot)).toMatchObject({ tall, rise })
  expect(drawZoneBuilding(notingPen().pen, lot, 1) !== null).toBe(smokes)
})

test('windows fill a wall in rows, and the same ones are lit each time', () => {
  const lit = (seed: number) => {
    const all: boolean[] = []
    const row = { along: [0.2, 1.8], up: [0, 20], many: 5, lit: 30, seed } as const
    layPanes({ side: 'S', at: 1, dark: '', bright: '', ...row }, (_along, _up, isLit) => all.push(isLit))
    return all
  }
  // The wall is 1.6 long, which at 5 panes to a tile makes 8 across, in 3 rows.
  expect(lit(4)).toHaveLength(8 * 3)
  expect(lit(4)).toEqual(lit(4))
  expect(lit(4)).not.toEqual(lit(5))
})
