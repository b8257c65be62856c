// Keys, clothes and tools.
import { type Look, look, type Model, type Part } from '../../solid/model.ts'
import { WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, type Flat, plate, ring, turned } from '../../solid/shapes.ts'
import { BLACK, BRASS, DARK, LEATHER, ORANGE, RED, STEEL } from '../materials.ts'
import { FRONT, GLASS, GOLD, GREEN, SCREEN, SUIT, TIN } from './materials.ts'

export const key = (skin: Look) => (m: Model) => {
  const p = WORLD.turn(0, 20, -38)
  m.add(skin, [
    ring(p.move(0, 40, 0).turn(90), [0, 0, 0], 13, 5),
    bone(p, [0, 26, 0], [0, -34, 0], 4.6),
    box(p, [10, -30, 0], [8, 4, 3.4], 1.4),
    box(p, [8, -18, 0], [6, 3.4, 3.4], 1.4),
  ])
  m.add(GOLD, [ring(p, [0, 22, 0], 4.4, 2), ball(p, [0, 56, 0], 4.4)])
}
export const backpack = (m: Model) => {
  const p = FRONT
  m.add(TIN, [box(p, [0, 42, 0], [34, 40, 19], 13), box(p, [0, 24, 20], [23, 17, 8], 6)], { melt: 2 })
  m.add(look('olive', { tone: -1 }), [box(p, [0, 70, 6], [34, 13, 21], 8)])
  m.add(
    LEATHER,
    both((s) => box(p, [s * 15, 56, 24], [3.4, 20, 3], 1.4)),
  )
  m.add(
    BRASS,
    both((s) => box(p, [s * 15, 46, 28], [5, 5, 1.6], 1)),
  )
  m.add(ORANGE, [bone(p, [-34, 92, 0], [34, 92, 0], 10)])
  m.add(
    LEATHER,
    both((s) => ring(p.move(s * 20, 92, 0).turn(0, 0, 90), [0, 0, 0], 9.6, 2)),
  )
}
export const vest = (skin: Look, plates: Part) => (m: Model) => {
  const half: readonly Flat[] = [
    [0, -38],
    [26, -36],
    [30, -20],
    [30, 6],
    [23, 18],
    [22, 40],
    [12, 42],
    [9, 26],
    [0, 20],
  ]
  const edge = [...half, ...half.map(([x, y]): Flat => [-x, y]).reverse()]
  const p = FRONT.move(0, 42, 0)
  m.add(skin, [plate(p, edge, 16, 14, 6)])
  plates(m, p)
}
export const hazmat = (m: Model) => {
  // a suit that stands by itself
  const p = FRONT
  m.add(
    SUIT,
    [
      ball(p, [0, 86, 0], 30, 32, 22),
      ...both((s) => [
        bone(p, [s * 13, 66, 0], [s * 16, 16, 0], 15, 12),
        bone(p, [s * 27, 104, 0], [s * 40, 62, 8], 11, 9),
      ]),
      ball(p, [0, 138, 0], 22, 25, 21),
    ],
    { melt: 7 },
  )
  m.add(BLACK, [
    box(p, [0, 140, 16], [15, 11, 7], 5),
    ...both((s) => [ball(p, [s * 18, 7, 6], 13, 8, 18), ball(p, [s * 42, 54, 10], 9, 11, 9)]),
  ])
  m.add(GLASS, [box(p, [0, 141, 20], [12, 8, 5], 4)])
  m.add(ORANGE, [ring(p, [0, 74, 0], 24, 4)])
  m.add(STEEL, [bone(p, [0, 122, 18], [0, 122, 28], 6.4)])
  m.add(
    BLACK,
    [0, 120, 240].map((a) => ball(p.move(8, 96, 21).turn(0, 0, a), [0, 5, 0], 3.4, 4, 2)),
  )
}
export const goggles = (m: Model) => {
  const p = FRONT
  m.add(LEATHER, [ring(p.move(0, 22, -22).turn(10), [0, 0, 0], 40, 5)])
  m.add(
    DARK,
    both((s) =>
      turned(
        p.move(s * 19, 22, 10).turn(90, 0, 0),
        [
          [17, -8],
          [18, 8],
          [15, 14],
        ],
        1,
      ),
    ),
  )
  m.add(
    BRASS,
    both((s) => ring(p.move(s * 19, 22, 25).turn(90), [0, 0, 0], 14, 2.6)),
  )
  m.add(
    SCREEN,
    both((s) => ball(p, [s * 19, 22, 24], 13, 13, 5)),
  )
}
export const stimpack = (m: Model) => {
  const p = WORLD.turn(0, 20, 50)
  m.add(GLASS, [bone(p, [0, -16, 0], [0, 20, 0], 9.4)])
  m.add(GREEN, [bone(p, [0, -14, 0], [0, 8, 0], 7.8)])
  m.add(STEEL, [
    turned(
      p,
      [
        [12, 22],
        [12, 27],
      ],
      1,
    ),
    turned(
      p,
      [
        [3.4, 27],
        [3.4, 42],
      ],
      0.6,
    ),
    turned(
      p,
      [
        [10, 42],
        [10, 46],
      ],
      1,
    ),
    turned(
      p,
      [
        [6, -30],
        [9, -24],
      ],
      1,
    ),
    bone(p, [0, -30, 0], [0, -54, 0], 1.6, 0.6),
  ])
  m.add(RED, [box(p, [0, 0, 9.4], [2, 6, 1.4]), box(p, [0, 0, 9.4], [6, 2, 1.4])])
}
export const flashlight = (m: Model) => {
  const p = WORLD.turn(0, 30, 62)
  m.add(BLACK, [
    turned(
      p,
      [
        [8, -40],
        [8, 10],
        [14, 22],
        [14, 34],
      ],
      1,
    ),
  ])
  m.add(ORANGE, [ring(p, [0, 14, 0], 9, 2.4)])
  m.add(look('fire', { glow: 6.4 }), [ball(p, [0, 35, 0], 12, 4, 12)])
}
