// Hidden finds.
import { type Look, look, type Model } from '../../solid/model.ts'
import { WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, plate, ring, turned } from '../../solid/shapes.ts'
import { BLACK, BRASS, IRON, LIT, RED, STEEL, WOOD } from '../materials.ts'
import { GOLD, GREEN, PAPER, SCREEN, SIDE, SILVER, STONE } from './materials.ts'

export const coin = (m: Model) => {
  const p = WORLD.turn(0, -24, 8)
  m.add(
    GOLD,
    [
      turned(
        p.turn(90),
        [
          [40, -5],
          [40, 5],
        ],
        2,
      ),
    ],
    {
      cuts: both((s) =>
        turned(p.move(0, 0, s * 6).turn(90), [
          [33, -2.4],
          [33, 2.4],
        ]),
      ),
    },
  )
  m.add(GOLD, [
    plate(
      p,
      [
        [-15, -19],
        [13, -19],
        [-3, 0],
        [13, 19],
        [-15, 19],
        [-15, 12],
        [-1, 12],
        [-12, 0],
        [-1, -12],
        [-15, -12],
      ],
      6,
      3,
      3,
    ),
  ])
}
export const tablet = (m: Model) => {
  // a carved stone, taller than a man
  const p = WORLD.turn(8).turn(0, -14)
  m.add(
    STONE,
    [
      box(p, [0, 8, 0], [54, 8, 24], 3),
      box(p, [0, 78, 0], [40, 66, 12], 4),
      turned(
        p.move(0, 140, 0).turn(90),
        [
          [38, -11],
          [38, 11],
        ],
        2,
      ),
    ],
    {
      melt: 2,
      cuts: Array.from({ length: 9 }, (_, i) =>
        box(p, [(i % 3) * 3 - 3, 126 - i * 11, 14], [28 - ((i * 7) % 11), 2, 4]),
      ),
    },
  )
  m.add(GOLD, [ring(p.move(0, 148, 13).turn(90), [0, 0, 0], 9, 2.6)])
  m.add(look('moss'), [ball(p, [-30, 18, 16], 16, 4, 8), ball(p, [34, 17, 18], 12, 3.4, 7)])
}
export const genesis = (m: Model) => {
  // the first block, in a frame for the wall
  m.add(WOOD, [box(WORLD, [0, 0, -6], [58, 58, 6], 3)], { cuts: [box(WORLD, [0, 0, 0], [48, 48, 4])] })
  m.add(PAPER, [box(WORLD, [0, 0, -5], [49, 49, 3])])
  const p = WORLD.turn(28, 0).turn(0, 42)
  m.add(GOLD, [box(p, [0, 0, 4], [21, 21, 21], 2.5)], {
    cuts: [0, 90, 180, 270].flatMap((a) => [box(p.turn(0, a, 0).move(0, 0, 4), [0, 0, 21], [13, 13, 2])]),
  })
  m.add(
    BRASS,
    both((s) => both((t) => ball(WORLD, [s * 51, t * 51, 1], 4, 4, 3))),
  )
}
export const rig = (m: Model) => {
  // an open frame of fans that works day and night
  const p = SIDE
  for (const x of [-44, 44]) for (const z of [-20, 20]) m.add(IRON, [box(p, [x, 44, z], [3, 44, 3])])
  m.add(
    IRON,
    [3, 46, 86].flatMap((y) => [-20, 20].map((z) => box(p, [0, y, z], [46, 2.6, 2.6]))),
  )
  for (const y of [24, 66])
    for (const x of [-26, 0, 26]) {
      m.add(BLACK, [box(p, [x, y, 4], [11.6, 16, 14], 2)])
      m.add(STEEL, [ring(p.move(x, y, 18).turn(90), [0, 0, 0], 8.4, 1.5)])
      m.add(
        STEEL,
        [0, 60, 120].map((a) => box(p.move(x, y, 18).turn(0, 0, a + x), [0, 0, 0], [7.6, 1.6, 1])),
      )
      m.add(x ? SCREEN : LIT, [ball(p, [x + 8, y + 13, 18.6], 1.8)])
    }
}
export const vyk = (m: Model) => {
  // the mascot, a sitting fox, with its tail around its feet
  const p = WORLD.turn(8).turn(0, -20)
  const fur = look('orange', { gloss: 0.1, tone: -0.9, fill: 0.25 })
  const pale = look('white', { gloss: 0.1, tone: 0.3, fill: 0.3 })
  m.add(
    fur,
    [
      ball(p, [0, 24, -4], 20, 25, 20),
      ball(p, [0, 46, 4], 13, 16, 12),
      ...both((s) => [bone(p, [s * 8, 36, 12], [s * 7, 14, 18], 6, 5), ball(p, [s * 15, 9, 4], 9, 9, 13)]),
    ],
    { melt: 5 },
  )
  m.add(pale, [ball(p, [0, 44, 13], 8, 14, 6)])
  m.add(
    BLACK,
    both((s) => bone(p, [s * 7, 13, 18], [s * 7, 4, 20], 5.2, 5)),
  )
  m.add(
    fur,
    [
      ball(p, [0, 70, 10], 18, 14, 14),
      bone(p, [0, 66, 18], [0, 62, 31], 8, 3.4),
      ...both((s) => bone(p, [s * 11, 76, 8], [s * 15, 94, 5], 7, 3)),
    ],
    { melt: 3 },
  )
  m.add(
    BLACK,
    both((s) => bone(p, [s * 14.6, 91, 5.4], [s * 16.4, 101, 4], 4.2, 0.9)),
  )
  m.add(pale, [...both((s) => ball(p, [s * 10, 63, 17], 7.4, 5.4, 6.4)), bone(p, [0, 60.4, 20], [0, 60, 30], 5.4, 2.6)])
  m.add(BLACK, [ball(p, [0, 63, 34], 2.6, 2.2, 2), ...both((s) => ball(p, [s * 7.4, 72, 22.4], 2, 3, 1.6))])
  m.add(fur, [bone(p, [16, 8, -12], [36, 9, 2], 7, 9), bone(p, [36, 9, 2], [30, 9, 20], 9, 8)], { melt: 3 })
  m.add(pale, [bone(p, [28, 9, 23], [14, 8, 28], 7.4, 2)])
}
export const scroll = (seal: Look) => (m: Model) => {
  const p = WORLD.turn(14, -14, -10)
  m.add(PAPER, [box(p, [0, 34, 0], [30, 32, 1.6])])
  m.add(
    PAPER,
    [3, 66].map((y) => bone(p, [-31, y, 3], [31, y, 3], 6)),
  )
  m.add(
    WOOD,
    [3, 66].flatMap((y) => both((s) => bone(p, [s * 32, y, 3], [s * 40, y, 3], 3.6))),
  )
  m.add(seal, [ball(p, [16, 16, 3], 7.4, 7.4, 3)])
}
export const treasure = (m: Model) => {
  const p = SIDE
  for (let i = 0; i < 46; i++) {
    const a = i * 2.4
    const far = 46 * Math.sqrt(1 - i / 46)
    m.add(GOLD, [
      turned(
        p.move(far * Math.cos(a), 4 + (46 - far) * 0.62, far * 0.7 * Math.sin(a)).turn(i * 53, i * 31, i * 17),
        [
          [9, -1.6],
          [9, 1.6],
        ],
        0.6,
      ),
    ])
  }
  m.add(RED, [ball(p, [-16, 26, 20], 7)])
  m.add(GREEN, [ball(p, [22, 20, 22], 6)])
  m.add(SILVER, [
    turned(
      p.move(6, 30, -6).turn(0, 0, -16),
      [
        [10, 0],
        [4, 4],
        [4, 14],
        [12, 22],
        [13, 34],
        [11, 34],
      ],
      1,
    ),
  ])
}
