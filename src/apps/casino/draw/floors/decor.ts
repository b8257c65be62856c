// What makes a floor a room: lamps and pictures where a wall is bare, stars laid into the ground, rugs, and light
// around the tables. All of it lies flat or hangs, so nobody walks into it.

import { type CasinoFloor, FLOOR_COLS } from '../../floor/records.ts'
import { brushAt, fillEllipse, fillPolygon, type Pen, type Point } from '../base/pen.ts'
import { drawRunner } from '../things/tiles.ts'

interface RoseColours {
  readonly ground: string
  readonly ring: string
  readonly light: string
  readonly dark: string
}
const MARBLE_ROSE = { ground: '#e2d6c0', ring: '#a8784a', light: '#c99a5a', dark: '#8a5a34' }
const RUG_ROSE = { ground: '#3a1650', ring: '#c9a040', light: '#d8b060', dark: '#7a2a5a' }

/** A star of eight points in two rings; each point has a light side and a dark one. */
function rose(ctx: Pen, cx: number, cy: number, r: number, { ground, ring, light, dark }: RoseColours) {
  for (const [radius, colour] of [
    [r, ring],
    [r - 2, ground],
    [r - 5, ring],
    [r - 6, ground],
  ] as const)
    fillEllipse(ctx, cx, cy, radius, radius, colour)
  for (const [first, long, broad] of [
    [Math.PI / 4, 0.56 * r, 0.2 * r],
    [0, 0.84 * r, 0.22 * r],
  ] as const)
    for (let i = 0; i < 4; i++) {
      const angle = first + (i * Math.PI) / 2
      const at = (a: number, far: number): Point => [cx + far * Math.cos(a), cy + far * Math.sin(a)]
      for (const side of [-1, 1])
        fillPolygon(ctx, side < 0 ? light : dark, [[cx, cy], at(angle, long), at(angle + (side * Math.PI) / 4, broad)])
    }
  fillEllipse(ctx, cx, cy, 2, 2, ring)
}

/** Lamplight on the ground. */
function pool(ctx: Pen, cx: number, cy: number, rx: number, ry: number, strength = 0.055) {
  for (const part of [1, 0.91, 0.82, 0.73, 0.64, 0.55, 0.46])
    fillEllipse(ctx, cx, cy, Math.round(rx * part), Math.round(ry * part), `rgba(255,214,140,${0.45 * strength})`)
}

function lamp(ctx: Pen, x: number) {
  for (const [r, strength] of [
    [15, 0.06],
    [10, 0.09],
    [6, 0.14],
  ] as const)
    fillEllipse(ctx, x, 11, r, Math.min(r, 13), `rgba(255,206,120,${strength})`)
  pool(ctx, x, 42, 22, 9, 0.045)
  const fill = brushAt(ctx, x, 8)
  fill('#8a6a2a', 0, 5, 1, 6)
  fill('#c9a040', -2, 5, 5)
  fill('#fff0b8', -2, 0, 5, 5)
  fill('#ffd070', -2, 3, 5, 2)
  fill('#c9a040', -1, -1, 3)
}

/** Hills at dusk, a sailing boat, a red sun, a vase: small pictures in gold frames. */
const PICTURES: readonly ((fill: ReturnType<typeof brushAt>) => void)[] = [
  (fill) => {
    fill('#e08a5a', 0, 0, 18, 5)
    fill('#f6c878', 11, 2, 3, 3)
    fill('#5a3a6a', 0, 5, 18, 5)
    fill('#7a4a7a', 3, 4, 6, 2)
    fill('#2e4a3a', 0, 8, 18, 2)
  },
  (fill) => {
    fill('#8ac0e0', 0, 0, 18, 6)
    fill('#2f6fb0', 0, 6, 18, 4)
    fill('#f6f4ef', 8, 1, 1, 5)
    fill('#f6f4ef', 9, 2, 3, 4)
    fill('#6b3a1f', 6, 6, 7)
    fill('#bfe8ff', 2, 8, 4)
  },
  (fill) => {
    fill('#1a2a4a', 0, 0, 18, 10)
    fill('#d0383a', 6, 2, 6, 6)
    fill('#d0383a', 5, 3, 8, 4)
    fill('#f0c040', 0, 8, 18)
  },
  (fill) => {
    fill('#3a5a44', 0, 0, 18, 10)
    fill('#e8e0c8', 8, 5, 3, 4)
    for (const [u, v, colour] of [
      [6, 2, '#e86fb3'],
      [9, 1, '#f0c040'],
      [12, 3, '#f6f4ef'],
    ] as const)
      fill(colour, u, v, 2, 2)
    fill('#6b3a1f', 0, 9, 18)
  },
]
function picture(ctx: Pen, x: number, n: number) {
  brushAt(ctx, x - 11, 3)('rgba(0,0,0,.35)', 1, 2, 22, 14)
  brushAt(ctx, x - 11, 3)('#c9a040', 0, 0, 22, 14)
  brushAt(ctx, x - 11, 3)('#7a5a1a', 1, 1, 20, 12)
  PICTURES[n % PICTURES.length]?.(brushAt(ctx, x - 9, 5))
}

/** The columns of the back wall where lamps and pictures can hang. */
function bareColumns({ n, things }: CasinoFloor) {
  const taken = new Set(
    things
      .filter(({ y, kind }) => y <= 3 && kind !== 'pillar')
      .flatMap(({ x, w }) => Array.from({ length: w + 2 }, (_, i) => x + i - 1)),
  )
  // The casino's name hangs over the lobby's elevator.
  if (n === 1) for (let column = 11; column < 19; column++) taken.add(column)
  return Array.from({ length: FLOOR_COLS - 4 }, (_, i) => i + 2).filter((column) => !taken.has(column))
}

function wall(ctx: Pen, floor: CasinoFloor) {
  const bare = bareColumns(floor)
  let from = bare[0] ?? 0
  for (const [i, column] of bare.entries()) {
    if (bare[i + 1] === column + 1) continue
    // Along a bare stretch, lamps and pictures take turns, beginning with a lamp.
    const left = from * 16 + 8
    const right = column * 16 + 8
    from = bare[i + 1] ?? 0
    const parts = Math.max(0, Math.round((right - left) / 32))
    for (let k = 0; k <= parts; k++) {
      const x = parts ? Math.round(left + ((right - left) * k) / parts) : left
      if (k % 2) picture(ctx, x, floor.n + (k - 1) / 2 + i)
      else lamp(ctx, x)
    }
  }
}

const TABLES = new Set(['blackjack', 'baccarat', 'roulette', 'craps', 'moneywheel'])

export function paintDecor(ctx: Pen, floor: CasinoFloor) {
  if (floor.n === 1)
    for (const x of [88, 392]) {
      rose(ctx, x, 152, 30, MARBLE_ROSE)
      pool(ctx, x, 152, 44, 44, 0.04)
    }
  if (floor.n === 5) {
    rose(ctx, 384, 206, 42, RUG_ROSE)
    pool(ctx, 384, 206, 60, 54)
    pool(ctx, 384, 92, 78, 18)
  }
  for (const { kind, x, y, w, h } of floor.things) {
    if (kind === 'booth') {
      drawRunner(ctx, x * 16 - 8, y * 16 + 24, w * 16 + 16, 38, 'red')
      pool(ctx, x * 16 + w * 8, y * 16 + 40, 40, 22)
    }
    if (TABLES.has(kind)) pool(ctx, x * 16 + w * 8, y * 16 + h * 8 + 8, w * 8 + 24, h * 8 + 20)
    if (kind === 'lowtable') pool(ctx, x * 16 + 16, y * 16 - 4, 32, 24, 0.04)
  }
  wall(ctx, floor)
}
