// Walls, pillars and doors of the Maze from above.
import { type Build, type Look, look } from '../../solid/model.ts'
import { type Vec, WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, scatter, turned } from '../../solid/shapes.ts'
import type { Drawing, Drawings } from '../drawing.ts'
import { BLACK, BRASS, chance, DARK, IRON, RED, WOOD } from '../materials.ts'

const STYLES = {
  stone: look('stone', { tone: -0.4 }),
  moss: look('stone', { tone: -0.8 }),
  dark: look('black', { tone: 0.4 }),
  dirt: look('leather', { tone: -1 }),
}
type Style = keyof typeof STYLES

/** Rows 0 to 15 are the cap, 15 to 37 the blocks, 37 to 55 the base; `end` breaks off on one side. */
const wall =
  (style: Style, end = 0): Build =>
  (m) => {
    const skin = STYLES[style]
    const rough = (x: number, y: number, z: number) => 1.4 * scatter(x / 5, y / 5, z / 5) - 0.7
    m.add(BLACK, [box(WORLD, [0, 0, -9], [40, 40, 2])])
    const course = (top: number, high: number, wide: number, shift: number) => {
      for (let x = -48 + shift; x < 48; x += wide)
        m.add(
          skin,
          [
            box(
              WORLD,
              [x + wide / 2, 27.5 - top - high / 2, -4],
              [wide / 2 - 0.7, high / 2 - 0.6, 4 + chance(x, top)],
              2,
            ),
          ],
          { grain: rough },
        )
    }
    course(0, 15, 32, 0)
    course(15, 11, 16, 0)
    course(26, 11, 16, 8)
    course(37, 18, 32, 16)
    if (style === 'moss')
      m.add(
        look('green', { tone: -0.8 }),
        (
          [
            [-24, 13, 9],
            [2, 10, 6],
            [22, 14, 10],
            [-10, -22, 8],
            [16, -24, 6],
          ] as const
        ).map(([x, y, r]) => ball(WORLD, [x, y, 1], r, 2.6, 2)),
        { melt: 2 },
      )
    if (end)
      m.add(
        skin,
        [14, 5, -4, -14, -23].map((y, i) =>
          box(WORLD, [end * (26 - (i % 2) * 2), y + 4, 1], [7 + (i % 2) * 2, 4.4, 4], 1.6),
        ),
        { grain: rough },
      )
  }
const KINDS = ['red', 'blue', 'yellow', 'wood', 'bars', 'secret'] as const
type Kind = (typeof KINDS)[number]
const PAINT: Partial<Record<Kind, Look>> = {
  red: RED,
  blue: look('blue', { gloss: 0.3 }),
  yellow: look('yellow', { gloss: 0.3 }),
}
const CRACK: readonly Vec[] = [
  [-4, 26, 3],
  [2, 12, 3],
  [-3, 2, 3],
  [4, -12, 3],
  [0, -26, 3],
]
const door =
  (kind: Kind): Build =>
  (m) => {
    if (kind === 'secret') {
      wall('stone')(m)
      m.add(
        BLACK,
        CRACK.slice(1).map((end, i) => bone(WORLD, CRACK[i] ?? end, end, 0.8)),
      )
      return
    }
    m.add(DARK, [box(WORLD, [0, 0, -8], [40, 40, 2])])
    if (kind === 'bars') {
      m.add(
        IRON,
        [-24, -12, 0, 12, 24].map((x) => bone(WORLD, [x, -30, 0], [x, 30, 0], 2.6)),
      )
      m.add(
        IRON,
        [-16, 16].map((y) => box(WORLD, [0, y, 2], [34, 2.6, 2], 1)),
      )
      return
    }
    m.add(
      PAINT[kind] ?? WOOD,
      [-26, -13, 0, 13, 26].map((x) => box(WORLD, [x, 0, -2], [6, 30, 4], 1)),
    )
    m.add(
      IRON,
      [-16, 16].map((y) => box(WORLD, [0, y, 2.4], [34, 3, 2], 1)),
    )
    if (PAINT[kind]) m.add(BRASS, [ball(WORLD, [0, 0, 2], 8, 8, 4)])
    m.add(BLACK, [ball(WORLD, [0, 1.4, 5], 2.2), box(WORLD, [0, -2, 5], [1, 3, 1.4])])
  }
const sill =
  (kind: Kind): Build =>
  (m) => {
    // an open doorway: jambs, lintel and the dark between them
    m.add(BLACK, [box(WORLD, [0, 0, -8], [40, 40, 2])])
    const skin = PAINT[kind] ?? (kind === 'bars' ? IRON : kind === 'secret' ? STYLES.stone : WOOD)
    m.add(skin, [...both((s) => box(WORLD, [s * 28, 0, 0], [4, 30, 4], 1.4)), box(WORLD, [0, 24, 1], [34, 4, 4], 1.4)])
    m.add(
      STYLES.stone,
      [-18, 0, 18].map((x) => box(WORLD, [x, -24, -2], [8.4, 3.6, 4], 1.4)),
    )
  }
const pillar =
  (style: Style): Build =>
  (m) => {
    const p = WORLD.turn(30)
    m.add(
      STYLES[style],
      [
        box(p, [0, 4, 0], [14, 4, 14], 1.6),
        turned(
          p,
          [
            [10, 8],
            [9, 52],
          ],
          1,
        ),
        box(p, [0, 56, 0], [13, 4, 13], 1.6),
      ],
      { grain: (x: number, y: number, z: number) => 1.6 * scatter(x / 5, y / 5, z / 5) - 0.8 },
    )
    if (style === 'moss')
      m.add(look('green', { tone: -0.6 }), [ball(p, [-6, 60, 6], 7, 2, 5), ball(p, [8, 9, 12], 6, 2, 4)])
  }
const flat = (w: number, h: number, build: Build): Drawing => ({
  w,
  h,
  at: [w / 2, h / 2],
  scale: 1,
  near: 60,
  outline: false,
  build,
})
const styles = Object.keys(STYLES) as Style[]

export const WALLS: Drawings = Object.fromEntries([
  ...styles.flatMap((style): [string, Drawing][] => [
    [`wall-${style}`, flat(64, 55, wall(style))],
    [`wall-${style}-l`, flat(64, 55, wall(style, -1))],
    [`wall-${style}-r`, flat(64, 55, wall(style, 1))],
    [`pillar-${style}`, { w: 36, h: 70, scale: 0.6, near: 200, fit: true, build: pillar(style) }],
  ]),
  ...KINDS.flatMap((kind): [string, Drawing][] => [
    [`door-${kind}`, flat(64, 55, door(kind))],
    [`sill-${kind}`, flat(64, 55, sill(kind))],
  ]),
])
