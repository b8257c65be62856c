// The boosts.
import { type Look, look, type Model } from '../../solid/model.ts'
import { type Place, WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, type Flat, plate, ring, turned } from '../../solid/shapes.ts'
import { BLACK, BRASS, flame, LEATHER, LIT, ORANGE, RED, STEEL, WHITE, WOOD } from '../materials.ts'
import { clip, tin } from './ammo.ts'
import { BLUE, FRONT, GLASS, GLOW, GOLD, GREEN, PURPLE, SIDE, SILVER, YELLOW } from './materials.ts'

export const boostSpeed = (m: Model) => {
  // a winged boot
  const p = WORLD.turn(10).turn(0, -24)
  const shaft = bone(p, [-16, 62, 0], [-16, 26, 0], 19, 16)
  const foot = [
    ball(p, [-14, 20, 0], 19, 17, 17),
    bone(p, [-4, 20, 0], [32, 14, 0], 16, 13),
    ball(p, [36, 13, 0], 15, 11, 14),
  ]
  m.add(LEATHER, [shaft, ...foot], { melt: 8, cuts: [bone(p, [-16, 80, 0], [-16, 60, 0], 13)] })
  m.add(ORANGE, [ring(p, [-16, 66, 0], 17.4, 4.6)])
  m.add(ORANGE, [box(p, [10, 3.5, 0], [41, 4, 16], 3.6)])
  m.add(
    BRASS,
    [0, 1, 2].map((i) => bone(p, [-2 + i * 9, 37 - i * 5.5, -10], [-2 + i * 9, 37 - i * 5.5, 10], 2.4)),
  )
  const wing = p.move(-20, 40, 18).turn(0, 10)
  const feathers = (n: number, long: number, from: number, by: number, lift: number, tone: number) => {
    for (let i = 0; i < n; i++) {
      const f = wing.move(0, 0, lift - i * 0.7).turn(0, 0, 180 - from - i * by)
      const l = long * (1 - i * 0.07)
      const white = look('white', { gloss: 0.15, tone: tone - (i % 2) * 0.5 })
      m.add(white, [ball(f, [l * 0.55, 0, 0], l * 0.5, 8.5, 2.6), ball(f, [l * 0.86, 1.6, 0], l * 0.2, 5, 2)], {
        melt: 3,
      })
    }
  }
  feathers(6, 76, 8, 15, 0, 0.2)
  feathers(5, 46, 4, 20, 4, 0.9)
  m.add(BRASS, [ball(wing, [0, 2, 7], 9, 9, 6)])
}

export const medkit = (m: Model, p: Place) => {
  m.add(WHITE, [box(p, [0, 28, 0], [43, 27, 15], 8)])
  m.add(RED, [box(p, [0, 28, 0], [43.6, 3.2, 15.6], 3)])
  m.add(LEATHER, [
    bone(p, [-12, 64, 0], [12, 64, 0], 3.8),
    ...both((s) => bone(p, [s * 14, 54, 0], [s * 12, 64, 0], 3.6)),
  ])
  m.add(
    STEEL,
    both((s) => box(p, [s * 28, 29, 15.6], [4.4, 6, 2], 1.2)),
  )
  m.add(
    RED,
    both((s) => [ball(p, [s * 7, 34, 16.6], 8.4, 8.4, 4), bone(p, [s * 6, 31, 16.6], [0, 17, 16.6], 6, 2)]),
    { melt: 2.5 },
  )
}

const heart = (m: Model, p: Place, skin: Look, size: number) => {
  const q = p.grow(size / 20)
  m.add(
    skin,
    both((s) => [ball(q, [s * 8, 6, 0], 10, 10, 8), bone(q, [s * 7, 3, 0], [0, -14, 0], 8, 2.4)]),
    { melt: 3 },
  )
}
export const star = (n: number, r: number, inner: number) =>
  Array.from({ length: n * 2 }, (_, i): Flat => {
    const a = Math.PI / 2 + (i * Math.PI) / n
    const k = i % 2 ? inner : r
    return [k * Math.cos(a), k * Math.sin(a)]
  })
const skull = (m: Model, p: Place, skin: Look, eyes = BLACK) => {
  const sockets = both((s) => ball(p, [s * 9, 24, 20], 6.6, 6, 9))
  m.add(skin, [ball(p, [0, 28, 0], 23, 21, 22), ball(p, [0, 8, 8], 14, 10, 12)], {
    melt: 5,
    cuts: [
      ...sockets,
      ball(p, [0, 14, 22], 3, 4.4, 5),
      ...[-7, -2.4, 2.4, 7].map((x) => box(p, [x, 1, 20], [0.7, 5, 7])),
    ],
  })
  m.add(
    eyes,
    both((s) => ball(p, [s * 9, 24, 13], 6, 5.4, 5)),
  )
}
const flask = (m: Model, p: Place, skin: Look) => {
  m.add(skin, [
    turned(
      p,
      [
        [20, 0],
        [27, 8],
        [28, 22],
        [18, 38],
      ],
      2,
    ),
  ])
  m.add(GLASS, [
    turned(
      p,
      [
        [15, 40],
        [9, 50],
        [9, 62],
        [12, 64],
      ],
      1,
    ),
  ])
  m.add(WOOD, [
    turned(
      p,
      [
        [8, 64],
        [9, 74],
      ],
      1,
    ),
  ])
}
export const BOOSTS = {
  ammo: (m: Model) => {
    tin(m, SIDE, [38, 18, 20], BRASS)
    clip(m, SIDE.move(0, 38, 14), 5, 13, 40, 5.6)
    m.add(LIT, [
      plate(
        SIDE.move(0, 18, 22),
        [
          [-12, -3],
          [0, 10],
          [12, -3],
          [5, -3],
          [5, -12],
          [-5, -12],
          [-5, -3],
        ],
        2,
      ),
    ])
  },
  berserk: (m: Model) => {
    // a horned helmet
    m.add(RED, [ball(FRONT, [0, 30, 0], 32, 34, 30)], {
      cuts: [box(FRONT, [0, -14, 0], [60, 22, 60]), ...both((s) => ball(FRONT, [s * 12, 22, 30], 8, 6, 12))],
    })
    m.add(BLACK, [ball(FRONT, [0, 24, 0], 27, 20, 25)])
    m.add(GOLD, [ring(FRONT, [0, 10, 0], 30, 3.6), bone(FRONT, [0, 12, 31], [0, 62, 8], 3.6)])
    m.add(
      WHITE,
      both((s) => [
        bone(FRONT, [s * 28, 40, 0], [s * 52, 50, 4], 9, 7),
        bone(FRONT, [s * 52, 50, 4], [s * 62, 82, 8], 7, 1.6),
      ]),
      { melt: 4 },
    )
  },
  invincible: (m: Model) => {
    // a golden star in a ring
    m.add(GOLD, [plate(FRONT.move(0, 56, 0), star(5, 44, 20), 11, 18, 1)])
    m.add(BRASS, [ring(FRONT.move(0, 56, 0).turn(90), [0, 0, 0], 50, 4)])
    m.add(RED, [ball(FRONT, [0, 56, 10], 9, 9, 7)])
  },
  invisible: (m: Model) => {
    // a hooded cloak with nobody in it
    const cloak = look('purple', { fill: 0.2, tone: -0.4 })
    const folds = (x: number, y: number) =>
      1.6 * Math.sin(0.28 * x + 0.04 * y) * Math.min(1, Math.max(0, (70 - y) / 40))
    m.add(cloak, [bone(FRONT, [0, 8, 0], [0, 62, 0], 36, 22), ball(FRONT, [0, 88, 0], 22, 25, 22)], {
      melt: 14,
      grain: folds,
      cuts: [ball(FRONT, [0, 86, 20], 14, 19, 14), box(FRONT, [0, -20, 0], [80, 20, 80])],
    })
    m.add(BLACK, [ball(FRONT, [0, 86, 4], 16, 19, 13)])
    m.add(
      GLOW,
      both((s) => ball(FRONT, [s * 6, 88, 17], 3.4, 2.2, 2)),
    )
    m.add(GOLD, [ball(FRONT, [0, 62, 24], 6, 6, 4)])
  },
  rage: (m: Model) => {
    // a burning skull
    flame(m, FRONT.move(0, 36, -6), 56, 2)
    skull(m, FRONT.move(0, 6, 0), WHITE, LIT)
  },
  rapid: (m: Model) => {
    // a bolt of lightning over three rounds
    clip(m, FRONT.turn(0, 0, 14).move(0, 8, -14), 3, 24, 84, 9)
    m.add(YELLOW, [
      plate(
        FRONT.move(0, 52, 14),
        [
          [8, 46],
          [-26, -4],
          [-4, -4],
          [-14, -46],
          [26, 10],
          [4, 10],
          [22, 46],
        ],
        7,
        6,
        2,
      ),
    ])
  },
  regen: (m: Model) => {
    // a green draught with a heart
    flask(m, FRONT.grow(1.3), GREEN)
    heart(m, FRONT.move(0, 26, 37), RED, 24)
  },
  shield: (m: Model) => {
    const edge: readonly Flat[] = [
      [-38, 40],
      [0, 48],
      [38, 40],
      [36, 2],
      [22, -28],
      [0, -46],
      [-22, -28],
      [-36, 2],
    ]
    const p = FRONT.move(0, 54, 0)
    m.add(GOLD, [plate(p, edge, 8, 6, 2)])
    m.add(BLUE, [
      plate(
        p.move(0, 0, 5),
        edge.map(([x, y]): Flat => [x * 0.82, y * 0.82]),
        9,
        20,
        2,
      ),
    ])
    m.add(SILVER, [plate(p.move(0, 4, 12), star(4, 22, 7), 5, 8, 1)])
  },
  vampire: (m: Model) => {
    // a cup of blood with bat's wings
    const p = WORLD.turn(16)
    const wing = (s: number) =>
      plate(
        p.move(s * 16, 62, -6).turn(0, s * -14, 0),
        [
          [0, 14],
          [s * 30, 30],
          [s * 56, 22],
          [s * 50, 2],
          [s * 40, 8],
          [s * 30, -10],
          [s * 18, 0],
          [0, -12],
        ],
        2.4,
      )
    m.add(
      look('purple', { tone: -1.6 }),
      both((s) => wing(s)),
    )
    m.add(GOLD, [
      turned(
        p,
        [
          [24, 0],
          [22, 5],
          [6, 12],
          [5, 30],
          [14, 40],
          [25, 54],
          [26, 80],
          [23, 80],
        ],
        1.5,
      ),
    ])
    m.add(RED, [ball(p, [0, 78, 0], 22, 5, 22), ball(p, [10, 64, 24], 4, 10, 3)])
    m.add(PURPLE, [ball(p, [0, 60, 25], 6, 8, 4)])
  },
}
