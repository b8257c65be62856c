// What the player throws, lays down or burns with.
import { look, type Model } from '../../solid/model.ts'
import type { Place } from '../../solid/place.ts'
import { ball, bone, both, box, plate, ring, scatter, turned } from '../../solid/shapes.ts'
import { BLACK, BRASS, DARK, flame, IRON, LIT, OLIVE, ORANGE, RED, STEEL, WHITE, WOOD, WRAP } from '../materials.ts'

const GLASS = look('green', { gloss: 1, tight: 8, tone: -0.4 })
const RAG = look('white', { tone: -0.6, mark: (x, y) => Math.sin(2 * x + y) })
const SCREEN = look('green', { glow: 6 })
const SAND = look('sand', { tone: -0.8, mark: (x, y, z) => 1 - 2 * scatter(x, y, z) })
const SIGNAL = look('red', { glow: 5 })

export const charge = (m: Model, p: Place, lit = false) => {
  // a stubby banded canister, its cap up
  m.add(
    look('olive', { gloss: 0.2 }),
    [
      turned(
        p,
        [
          [3, -4.2],
          [3.5, -3.4],
          [3.5, 3],
          [2.8, 4.2],
        ],
        0.3,
      ),
    ],
    { cuts: [-2, 0.2, 2.2].map((y) => ring(p, [0, y, 0], 4, 0.42)) },
  )
  m.add(look('orange', { gloss: 0.2 }), [
    turned(
      p,
      [
        [3.75, -0.9],
        [3.75, 1.2],
      ],
      0.12,
    ),
  ])
  m.add(BRASS, [
    turned(
      p,
      [
        [2, 4.4],
        [2, 5.6],
        [1.2, 6.4],
      ],
      0.2,
    ),
  ])
  m.add(STEEL, [ring(p.move(2.6, 6, 0).turn(90, 30, 0), [0, 0, 0], 1.5, 0.34)])
  m.add(STEEL, [box(p.move(-1.4, 5.8, 0.4).turn(0, 0, 22), [-1.2, -1.6, 0], [0.36, 2.8, 0.9], 0.2)])
  if (lit) m.add(LIT, [ball(p, [0, 7.6, 0], 1)])
}
export const molotov = (m: Model, p: Place, lit = false) => {
  // a green bottle with a burning rag
  m.add(GLASS, [
    turned(
      p,
      [
        [2.6, -6.6],
        [3, -6],
        [3, 1.6],
        [1.3, 5],
        [1.3, 8],
        [1.6, 8.6],
      ],
      0.3,
    ),
  ])
  m.add(ORANGE, [
    turned(
      p,
      [
        [3.15, -4.6],
        [3.15, -0.6],
      ],
      0.12,
    ),
  ])
  m.add(RAG, [bone(p, [0, 8, 0], [0.6, 11, 0.4], 1.3, 1), bone(p, [0.4, 9, 0], [2.4, 6, 0.8], 0.9, 0.5)], { melt: 0.6 })
  if (lit) flame(m, p.move(0.8, 11.4, 0), 4.4, 3)
}
export const spear = (m: Model, p: Place) => {
  // the shaft along y
  m.add(WOOD, [bone(p, [0, -34, 0], [0, 22, 0], 1.05)])
  m.add(STEEL, [
    plate(
      p.move(0, 24, 0),
      [
        [-1.1, -2],
        [1.1, -2],
        [2.9, 2.4],
        [0, 13],
        [-2.9, 2.4],
      ],
      1,
      2.4,
      0.05,
    ),
  ])
  m.add(
    WRAP,
    [0, 1, 2, 3].map((i) => ring(p, [0, 16 + i * 1.4, 0], 0.9, 0.7)),
  )
  m.add(
    RED,
    both((s) => bone(p, [0, 15, 0.6], [s * 2.6, 9.4, 1.4], 0.9, 0.5)),
  )
}
export const flashbang = (m: Model, p: Place) => {
  // a steel tube full of holes
  const holes = [-3, 0, 3].flatMap((y, j) =>
    Array.from({ length: 8 }, (_, i) => ball(p.turn(0, i * 45 + j * 22, 0), [0, y, 3.3], 0.8)),
  )
  m.add(
    STEEL,
    [
      turned(
        p,
        [
          [3, -5.4],
          [3, 5.2],
        ],
        0.3,
      ),
    ],
    { cuts: holes },
  )
  m.add(
    DARK,
    both((s) =>
      turned(
        p,
        [
          [3.5, s * 5.4 - 0.7],
          [3.5, s * 5.4 + 0.7],
        ],
        0.2,
      ),
    ),
  )
  m.add(look('blue', { gloss: 0.3 }), [
    turned(
      p,
      [
        [3.2, -1.8],
        [3.2, -1],
      ],
      0.15,
    ),
  ])
  m.add(BRASS, [
    turned(
      p,
      [
        [1.4, 6],
        [1.4, 7.6],
      ],
      0.2,
    ),
    box(p.turn(0, 0, 10), [-2.6, 5, 0], [0.4, 3.4, 0.9], 0.2),
    ring(p.move(2.4, 7.4, 0).turn(90, 20, 0), [0, 0, 0], 1.4, 0.34),
  ])
}
export const timebomb = (m: Model, p: Place) => {
  // three red sticks, a clock, a coil of wire
  m.add(
    RED,
    [-2.5, 0, 2.5].map((x) =>
      turned(
        p.move(x, 0, x ? 0 : 1),
        [
          [1.3, -5.6],
          [1.3, 5.6],
        ],
        0.3,
      ),
    ),
  )
  m.add(
    BLACK,
    [-3.4, 3.4].map((y) => box(p, [0, y, 0.4], [4.4, 0.7, 2.3], 0.6)),
  )
  m.add(IRON, [box(p, [0, 0, 2.8], [3, 2.3, 1], 0.5)])
  m.add(DARK, [box(p, [0, 0.2, 3.6], [2.4, 1.4, 0.4])])
  m.add(
    SIGNAL,
    [-1.5, -0.5, 0.7, 1.7].map((x) => box(p, [x, 0.2, 4], [0.34, 0.95, 0.3])),
  )
  m.add(BRASS, [bone(p, [-2.5, 6, 0], [-0.6, 8, 0.6], 0.4), bone(p, [-0.6, 8, 0.6], [2.4, 6, 0], 0.4)], { melt: 0.4 })
}
export const proxmine = (m: Model, p: Place) => {
  // a disc on three claws that watches
  m.add(
    DARK,
    [0, 120, 240].map((a) => bone(p.turn(0, a, 0), [2, -1, 0], [6, -2.6, 0], 0.9, 0.6)),
  )
  m.add(OLIVE, [
    turned(
      p,
      [
        [5, -1.8],
        [5.6, -0.8],
        [4.6, 1],
        [3, 1.8],
      ],
      0.3,
    ),
  ])
  m.add(BRASS, [ring(p, [0, 0.2, 0], 4.9, 0.5)])
  m.add(SIGNAL, [ball(p, [0, 1.8, 0], 1.9, 1.7, 1.9)])
  m.add(STEEL, [bone(p, [-3, 1, -1.6], [-4.4, 5.6, -2.4], 0.35), ball(p, [-4.4, 5.8, -2.4], 0.7)])
}
export const landmine = (m: Model, p: Place) => {
  // a pressure plate in a steel pan
  m.add(
    IRON,
    [
      turned(
        p,
        [
          [6, -1.8],
          [6.4, -1],
          [6.2, 0.8],
        ],
        0.3,
      ),
    ],
    { cuts: Array.from({ length: 8 }, (_, i) => ball(p.turn(0, i * 45, 0), [0, -0.4, 6.8], 0.8)) },
  )
  m.add(ORANGE, [
    turned(
      p,
      [
        [4.5, 0.8],
        [4.3, 1.6],
      ],
      0.2,
    ),
  ])
  m.add(
    BLACK,
    [0, 60, 120].map((a) => box(p.turn(0, a, 0), [0, 1.7, 0], [4, 0.26, 0.6])),
  )
  m.add(STEEL, [
    turned(
      p,
      [
        [1.5, 1.4],
        [1.3, 2.6],
      ],
      0.2,
    ),
  ])
}
export const remotemine = (m: Model, p: Place) => {
  // a brick of clay with an aerial and a screen
  m.add(SAND, [box(p, [0, 0, 0], [5.4, 3.2, 2.2], 0.9)])
  m.add(
    BLACK,
    [-3, 3].map((x) => box(p, [x, 0, 0], [0.7, 3.5, 2.5], 0.4)),
  )
  m.add(IRON, [box(p, [0, 0.4, 2.2], [2.1, 1.9, 0.9], 0.3)])
  m.add(SCREEN, [box(p, [0, 0.8, 3], [1.4, 0.8, 0.3])])
  m.add(SIGNAL, [ball(p, [-1, -0.9, 3.1], 0.5)])
  m.add(STEEL, [bone(p, [4, 2.6, 0], [5.4, 8.6, 0], 0.35), ball(p, [5.4, 8.8, 0], 0.75)])
}
/** The torch of the flamethrower, its barrel along -z. */
export const flamer = (m: Model, p: Place) => {
  m.add(
    IRON,
    [
      bone(p, [0, 0, 4], [0, 0, -24], 2.2),
      turned(
        p.move(0, 0, -27).turn(-90),
        [
          [2.4, -4],
          [3.8, 3],
          [3, 4],
        ],
        0.3,
      ),
    ],
    { cuts: [bone(p, [0, 0, -30], [0, 0, -36], 2.8)] },
  )
  m.add(
    BRASS,
    [-8, -14, -20].map((z) => ring(p.move(0, 0, z).turn(90), [0, 0, 0], 2.5, 0.7)),
  )
  m.add(RED, [
    turned(
      p.move(0, 5.2, -3).turn(90),
      [
        [2, -8],
        [3.3, -6.4],
        [3.3, 6.4],
        [2, 8],
      ],
      0.4,
    ),
  ])
  m.add(WHITE, [ring(p.move(0, 5.2, -3).turn(90), [0, 0, 0], 3, 0.8)])
  m.add(DARK, [
    bone(p, [3.6, -1, -26], [3.6, -1, -4], 0.7),
    bone(p, [-2.4, 3, 4], [-7, -4, 9], 1.3),
    box(p.move(0, -3, 6).turn(-22), [0, -3, 1], [1.9, 5, 2.6], 1),
  ])
}
