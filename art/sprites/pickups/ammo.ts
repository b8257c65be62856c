// Cartridges, rockets, cells and what they come in.
import type { Look, Model } from '../../solid/model.ts'
import { type Place, type Vec, WORLD } from '../../solid/place.ts'
import { bone, both, box, plate, ring, turned } from '../../solid/shapes.ts'
import { BRASS, DARK, ORANGE, RED, STEEL } from '../materials.ts'
import { GLOW, LEAD, TIN, YELLOW } from './materials.ts'

export const round = (m: Model, p: Place, long: number, r: number, tip = LEAD, shell = BRASS) => {
  // one cartridge along y
  m.add(shell, [
    turned(
      p,
      [
        [r * 1.1, 0],
        [r * 1.1, r * 0.3],
        [r * 0.92, r * 0.4],
        [r, r * 0.6],
        [r, long * 0.62],
      ],
      0.3,
    ),
  ])
  m.add(tip, [bone(p, [0, long * 0.62, 0], [0, long - r * 0.4, 0], r * 0.85, r * 0.3)])
}
export const clip = (m: Model, p: Place, n: number, wide: number, long: number, r: number, ...skins: Look[]) => {
  for (let i = 0; i < n; i++) round(m, p.move((i - (n - 1) / 2) * wide, 0, 0), long, r, ...skins)
}
export const tin = (m: Model, p: Place, [w, h, d]: Vec, band = ORANGE) => {
  // a closed tin with a handle
  m.add(TIN, [box(p, [0, h, 0], [w, h, d], 4)])
  m.add(band, [box(p, [0, h * 0.8, 0], [w + 0.8, h * 0.22, d + 0.8], 1)])
  m.add(
    STEEL,
    both((s) => box(p, [s * w * 0.55, h * 1.6, d], [w * 0.1, h * 0.3, 2], 1)),
  )
  m.add(DARK, [
    bone(p, [-w * 0.4, 2 * h + 7, 0], [w * 0.4, 2 * h + 7, 0], 2.8),
    ...both((s) => bone(p, [s * w * 0.5, 2 * h, 0], [s * w * 0.4, 2 * h + 7, 0], 2.6)),
  ])
}
export const cell = (m: Model, p: Place) => {
  // a charged glass tube
  m.add(GLOW, [bone(p, [0, 8, 0], [0, 46, 0], 9)])
  m.add(
    STEEL,
    (
      [
        [0, 8],
        [46, 54],
      ] as const
    ).map(([a, b]) =>
      turned(
        p,
        [
          [11, a],
          [11, b],
        ],
        1,
      ),
    ),
  )
  m.add(BRASS, [
    turned(
      p,
      [
        [4, 54],
        [4, 59],
      ],
      0.6,
    ),
    ...both((s) => box(p, [s * 10, 27, 0], [1.4, 22, 2])),
  ])
}
export const rocket = (m: Model, p: Place) => {
  m.add(TIN, [
    turned(
      p,
      [
        [7, 0],
        [7, 44],
        [9, 48],
        [9, 56],
      ],
      1,
    ),
  ])
  m.add(RED, [bone(p, [0, 58, 0], [0, 78, 0], 8.6, 1.6)])
  m.add(
    STEEL,
    [0, 90, 180, 270].map((a) =>
      plate(
        p.turn(0, a + 30, 0),
        [
          [6, 0],
          [16, -3],
          [16, 8],
          [6, 20],
        ],
        1.2,
      ),
    ),
  )
  m.add(BRASS, [ring(p, [0, 46, 0], 8, 1.6)])
}
export const can = (m: Model, p: Place, skin: Look) => {
  // a jerrycan
  m.add(skin, [box(p, [0, 36, 0], [28, 34, 13], 6)], {
    cuts: both((s) => bone(p, [s * 16, 20, 15.4], [-s * 16, 52, 15.4], 2.4)),
  })
  m.add(DARK, [
    bone(p, [-18, 78, 0], [6, 78, 0], 3.4),
    bone(p, [-18, 78, 0], [-20, 68, 0], 3.2),
    bone(p, [6, 78, 0], [8, 68, 0], 3.2),
  ])
  m.add(STEEL, [
    turned(
      p.move(20, 68, 0).turn(0, 0, -24),
      [
        [6, 0],
        [6, 9],
      ],
      1,
    ),
  ])
}
export const shellBox = (m: Model, p: Place) => {
  m.add(RED, [box(p, [0, 20, 0], [34, 20, 20], 2)], { cuts: [box(p, [0, 40, 0], [30, 12, 16], 1)] })
  m.add(YELLOW, [box(p, [0, 16, 20], [34.4, 5, 1])])
  for (const z of [-8, 7]) clip(m, p.move(0, 16, z), 4, 15, 34, 6.6, RED)
}
export const ammoBullets = (m: Model) => {
  // an open tin of cartridges
  const p = WORLD.turn(24).turn(0, -24)
  m.add(TIN, [box(p, [0, 21, 0], [44, 21, 20], 4)], { cuts: [box(p, [0, 38, 0], [39, 18, 15], 2)] })
  m.add(TIN, [box(p.move(0, 42, -20).turn(-58), [0, 3, 21], [45, 4, 21], 3)])
  m.add(ORANGE, [box(p, [0, 16, 20], [44.6, 5, 1], 0.6)])
  m.add(
    STEEL,
    both((s) => box(p, [s * 24, 33, 21], [5, 7, 2], 1.5)),
  )
  for (let i = 0; i < 6; i++)
    for (const z of [-7, 6]) {
      const q = p.move(-31 + i * 12.4, 30, z)
      m.add(BRASS, [bone(q, [0, 0, 0], [0, 15, 0], 5.4)])
      m.add(LEAD, [bone(q, [0, 17, 0], [0, 28, 0], 4.6, 1.2)])
    }
}
