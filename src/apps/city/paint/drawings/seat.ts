// The town hall: a block with a clock tower.
import { hexRgb, type Rgb } from '../../map/sprites/colours.ts'
import type { ByEra, Era } from '../../sim/rules/calendar.ts'
import type { IsoPen } from '../pen/iso-pen.ts'

const WALLS: ByEra<Rgb> = [hexRgb('#efe8d8'), hexRgb('#cdbb98'), hexRgb('#d9d6cf'), hexRgb('#cfdbe4')]
const ROOFS: ByEra<Rgb> = [hexRgb('#7a3b2c'), hexRgb('#4f6f5f'), hexRgb('#8a8c8e'), hexRgb('#5f7f99')]

export function drawSeatHall(pen: IsoPen, era: Era, w: number, h: number, seed: number): void {
  const wall = WALLS[era]
  const roof = ROOFS[era]
  // The tower uses this for both u and v, so it stands in the middle of a lot that is as deep as
  // it is wide.
  const middle = w / 2
  pen.box([0.5, w - 0.5], [0.5, h - 0.5], [0, 24], wall)
  const panes = { up: [0, 24], lit: 25, many: 4, step: 8 } as const
  pen.windows({
    ...panes,
    side: 'S',
    along: [0.6, w - 0.6],
    at: h - 0.5,
    seed,
    dark: 'rgba(46,56,70,.8)',
    bright: '#f6e7a0',
  })
  // The next seed gives this side its own pattern of lit windows, and its colours are a little
  // darker than the south side's.
  pen.windows({
    ...panes,
    side: 'E',
    along: [0.6, h - 0.6],
    at: w - 0.5,
    seed: seed + 1,
    dark: 'rgba(40,48,60,.85)',
    bright: '#ead98e',
  })
  pen.hip([0.45, w - 0.45], [0.45, h - 0.45], 24, era < 2 ? 10 : 3, roof)

  const tower = [middle - 0.45, middle + 0.45] as const
  pen.box(tower, tower, [24, 56], wall)
  const left = middle - 0.2
  const right = middle + 0.2
  const face = middle + 0.45
  // The clock face lies on the tower's front wall, between 44 and 50, so it has to be drawn after
  // the tower.
  pen.fill(
    [
      [left, face, 44],
      [right, face, 44],
      [right, face, 50],
      [left, face, 50],
    ],
    '#f4f0e0',
  )
  const eaves = [middle - 0.5, middle + 0.5] as const
  // In era 1 the tower ends in a dome. In other eras it gets a hipped roof, 16 high in era 0 and 6
  // later.
  if (era === 1) pen.dome([middle, middle], 0.5, 56, roof)
  else pen.hip(eaves, eaves, 56, era === 0 ? 16 : 6, roof)
}
