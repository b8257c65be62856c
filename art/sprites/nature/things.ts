// Stones, ice, and what people left behind.
import { type Build, type Look, look, type Model, type Part } from '../../solid/model.ts'
import { type Place, WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, type Flat, plate, ring, turned } from '../../solid/shapes.ts'
import { BLACK, BRASS, chance, DARK, IRON, LIT, WOOD } from '../materials.ts'
import { BONE, CLAY, DRY_WOOD, icy, MOSS, plain, ROCK, rough, SNOW, STRAW, stony, VIEW } from './materials.ts'

interface Rocks {
  /** What lies on top of them, and how high up. */
  cap?: Look
  /**
   * Fraction of the block's height; the cap's centre lies another 0.14 above it. By default a
   * block 50 high has it at 47, reaching 10 up and down, so it wraps the top edge.
   */
  capAt?: number
  edge?: number
  deep?: number
}
type Block = readonly [x: number, y: number, z: number, wide: number, high: number, lean?: number]

/** Blocks broken from one stone. */
export const rocks =
  (skin: Look, parts: readonly Block[], { cap, capAt = 0.8, edge = 6, deep = 7 }: Rocks = {}): Build =>
  (m) => {
    const grain = rough(deep, 15)
    for (const [x, y, z, wide, high, lean = 0] of parts) {
      // The shared turn comes before the move, so x and z run along turned axes and the group
      // stays together. The lean comes last and pivots on the block's foot; lean 10 turns it by 4,
      // 30 and 10.
      const p = VIEW.turn(0, 24, 0)
        .move(x, y, z)
        .turn(lean * 0.4, lean * 3, lean)
      m.add(skin, [box(p, [0, high / 2, 0], [wide / 2, high / 2, wide * 0.42], edge)], { grain })
      if (cap)
        m.add(cap, [ball(p, [0, high * capAt + high * 0.14, 0], wide * 0.5, high * 0.12 + 4, wide * 0.44)], {
          grain: rough(3, 9),
        })
    }
  }
export const post = (m: Model, p: Place, high: number, skin = WOOD) =>
  m.add(skin, [box(p, [0, high / 2, 0], [5, high / 2, 5], 1.4)])
export const lantern = (m: Model, p: Place) => {
  m.add(DARK, [
    turned(
      p,
      [
        [9, 0],
        [9, 3],
      ],
      0.6,
    ),
    turned(
      p,
      [
        [11, 22],
        [3, 30],
      ],
      0.6,
    ),
    ring(p.move(0, 33, 0).turn(90), [0, 0, 0], 3.4, 1),
    ...[45, 135, 225, 315].map((a) => bone(p.turn(0, a, 0), [8, 2, 0], [8, 22, 0], 1)),
  ])
  // The flame's radius, at most 6.6, stays inside the bars, which stand at 8 with radius 1.
  m.add(look('fire', { glow: 6 }), [
    turned(
      p,
      [
        [6, 3],
        [6.6, 21],
      ],
      1,
    ),
  ])
}
export const skull = (m: Model, p: Place) => {
  // horned, long dead
  m.add(BONE, [ball(p, [0, 26, 0], 15, 13, 13), bone(p, [0, 22, 6], [0, 4, 18], 10, 6)], {
    melt: 4,
    cuts: both((s) => ball(p, [s * 9, 24, 12], 4.4, 4.4, 7)),
  })
  m.add(
    BLACK,
    both((s) => ball(p, [s * 9, 24, 7], 4.4, 4.4, 4)),
  )
  m.add(
    plain('sand', 0.6),
    both((s) => [bone(p, [s * 13, 32, 0], [s * 32, 34, 2], 5, 4), bone(p, [s * 32, 34, 2], [s * 40, 52, 6], 4, 0.8)]),
    { melt: 2 },
  )
}
export const sign = (m: Model, p: Place) => {
  post(m, p, 66)
  m.add(WOOD, [
    plate(
      p.move(0, 50, 7),
      [
        [-26, -9],
        [22, -9],
        [32, 0],
        [22, 9],
        [-26, 9],
      ],
      2.4,
    ),
  ])
  // The strokes begin at z 9.4, exactly the board's face at 7 + 2.4; a thicker board would start
  // to swallow them.
  m.add(BLACK, [box(p, [-6, 52, 10], [13, 1, 0.6]), box(p, [-4, 47, 10], [11, 1, 0.6])])
}
export const crate = (m: Model, p: Place) => {
  m.add(WOOD, [box(p, [0, 26, 0], [26, 25, 24], 1.4)], { cuts: [18, 34].map((y) => box(p, [0, y, 25], [24, 0.9, 2])) })
  // Bands are 1 larger than the wood in height and depth, so they stand out from it rather than
  // share its surface.
  m.add(
    IRON,
    both((s) => box(p, [s * 21, 26, 0], [3.4, 26, 25], 1)),
  )
}
/** Ice around a thing: frost on its top and spikes at its foot. */
export const frozen = (part: Part, wide: number, high: number) => (m: Model) => {
  // The part gets a turned place of its own, while frost and spikes stay in VIEW; high has to be
  // the part's top for the frost to lie on it.
  part(m, VIEW.turn(6, -20, 0))
  m.add(SNOW, [ball(VIEW, [0, high, 0], wide * 0.55, 5, 12)])
  for (let i = 0; i < 7; i++)
    m.add(icy, [
      bone(VIEW, [(i - 3) * wide * 0.28, 0, 22], [(i - 3) * wide * 0.34, 12 + 20 * chance(i, 2), 20], 7, 0.8),
    ])
}
export const crystals = (skin: Look, n: number, high: number, seed: number) => (m: Model) => {
  for (let i = 0; i < n; i++) {
    // Crystals fan out from the middle: with n 5, i 0 stands at x -26 tilted by 22, i 2 at x 0
    // upright.
    const p = VIEW.move((i - (n - 1) / 2) * 13, 0, 12 * (chance(i, seed) - 0.5)).turn(0, 30 * i, (n / 2 - i - 0.5) * 11)
    const tall = high * (0.5 + 0.5 * chance(i, seed + 4))
    m.add(skin, [
      plate(
        p,
        [
          [-7, 0],
          [7, 0],
          [8, tall * 0.76],
          [0, tall],
          [-8, tall * 0.76],
        ],
        8,
        8,
        0.6,
      ),
    ])
  }
}
export const pool = (skin: Look, rim: Look) => (m: Model) => {
  const p = WORLD.turn(24)
  // Thirteen stones at 27.7 degrees make 360.1, a closed ring. Centred at 48 and reaching 11 to
  // either side, they overlap the liquid's edge at 46 and hide it.
  m.add(
    rim,
    Array.from({ length: 13 }, (_, i) => ball(p.turn(0, i * 27.7, 0), [48, 0, 0], 11, 5 + 3 * chance(i, 2), 10)),
    { melt: 4, grain: rough(3, 8) },
  )
  m.add(skin, [ball(p, [0, 0, 0], 46, 4, 46)])
}
export const pillar = (m: Model) => {
  const p = VIEW.turn(6)
  // Cutters at 19.4 with radius 2.4 reach in to 17. The shaft narrows from 18 to 17, so the flutes
  // are deepest at the foot and fade upwards.
  const flutes = Array.from({ length: 12 }, (_, i) => bone(p.turn(0, i * 30, 0), [19.4, 16, 0], [19.4, 120, 0], 2.4))
  m.add(
    ROCK,
    [
      turned(
        p,
        [
          [18, 12],
          [17, 96],
        ],
        1,
      ),
    ],
    { cuts: [...flutes, box(p.move(4, 104, 0).turn(0, 0, 28), [0, 12, 0], [50, 18, 50])], grain: rough(2, 9) },
  )
  m.add(
    ROCK,
    [box(p, [0, 6, 0], [27, 6, 27], 2), box(p.move(38, 8, 14).turn(10, 30, 64), [0, 0, 0], [11, 13, 11], 5)],
    { grain: rough(3, 9) },
  )
  m.add(MOSS, [ball(p, [-14, 14, 18], 13, 4, 8)])
}
export const rune = (skin: Look, signs: Look) => (m: Model) => {
  const p = VIEW.turn(4, -16, 3)
  m.add(
    ROCK,
    [
      plate(
        p,
        [
          [-25, 0],
          [25, 0],
          [23, 76],
          [10, 98],
          [-12, 92],
          [-24, 70],
        ],
        12,
        8,
        5,
      ),
    ],
    { grain: rough(4, 12) },
  )
  const marks: readonly (readonly Flat[])[] = [
    [
      [-8, 74],
      [8, 64],
      [-8, 54],
    ],
    [
      [0, 46],
      [0, 30],
      [9, 38],
    ],
    [
      [-8, 24],
      [8, 24],
      [0, 12],
    ],
  ]
  m.add(
    signs,
    marks.flatMap((line) =>
      line.slice(1).map(([x, y], i) => {
        // slice(1) shifts the index by one, so line[i] is the point before [x, y]; three points
        // give two strokes. At z 12.6 they lie just proud of the slab's face at 12.
        const [u, v] = line[i] ?? [x, y]
        return bone(p, [u, v, 12.6], [x, y, 12.6], 1.7)
      }),
    ),
  )
  m.add(skin, [ball(p, [-18, 4, 12], 18, 6, 9), ball(p, [20, 3, 12], 14, 5, 8)], { grain: rough(3, 7) })
}
export const idol = (m: Model) => {
  // a squat clay figure with round eyes
  const p = VIEW.turn(0, -14)
  m.add(
    CLAY,
    [
      ball(p, [0, 22, 0], 23, 22, 19),
      ball(p, [0, 56, 0], 20, 19, 17),
      ...both((s) => [
        bone(p, [s * 20, 32, 4], [s * 10, 18, 20], 7, 6),
        ball(p, [s * 13, 4, 12], 11, 6, 11),
        ball(p, [s * 21, 58, 0], 6, 9, 5),
      ]),
    ],
    { melt: 3 },
  )
  m.add(
    DARK,
    both((s) => ring(p.move(s * 8, 60, 16).turn(80), [0, 0, 0], 5, 1.6)),
  )
  m.add(
    LIT,
    both((s) => ball(p, [s * 8, 60, 16], 2.6)),
  )
  m.add(BLACK, [box(p, [0, 48, 17], [8, 2, 2], 1)])
  // At radius 10 the head's surface lies at about y 72, which is why the ring rests there.
  m.add(BRASS, [ring(p, [0, 72, 0], 10, 2.6)])
}
export const anchor = (m: Model) => {
  const p = VIEW.turn(0, -14, 18)
  const rust = stony('iron', -0.6)
  m.add(
    rust,
    [
      bone(p, [0, 6, 0], [0, 96, 0], 5),
      ring(p.move(0, 106, 0).turn(90), [0, 0, 0], 9, 3),
      bone(p, [-22, 84, 0], [22, 84, 0], 3.6),
    ],
    { melt: 2 },
  )
  m.add(
    rust,
    both((s) => [
      bone(p, [0, 6, 0], [s * 26, 14, 0], 6, 5),
      bone(p, [s * 26, 14, 0], [s * 38, 36, 0], 5, 3),
      bone(p, [s * 38, 36, 0], [s * 26, 32, 0], 3, 2),
    ]),
    { melt: 3 },
  )
  m.add(MOSS, [ball(p, [0, 8, 5], 16, 5, 5), bone(p, [0, 60, 5], [2, 40, 6], 3, 1)])
}
export const chairOf = (skin: Look, cushion: Look) => (m: Model) => {
  // a seat of stone that waits for somebody
  const p = VIEW.turn(6, -22, 0)
  m.add(
    skin,
    [
      box(p, [0, 16, 0], [32, 16, 27], 3),
      box(p, [0, 62, -20], [30, 54, 7], 4),
      ...both((s) => box(p, [s * 28, 36, 2], [6, 12, 25], 3)),
    ],
    { melt: 2, grain: rough(2.4, 11) },
  )
  m.add(
    skin,
    both((s) => bone(p, [s * 24, 110, -20], [s * 30, 134, -20], 7, 2)),
  )
  // Both cushions sink a little into the stone: the seat's top is at 32 and its cushion starts at
  // 31, so no gap shows.
  m.add(cushion, [box(p, [0, 35, 3], [21, 4, 20], 3), box(p, [0, 70, -12], [18, 28, 3], 3)])
  m.add(BRASS, [ball(p, [0, 104, -12], 6, 6, 3)])
}
export const shack = (m: Model) => {
  const p = VIEW.turn(4)
  // Boards 12.8 wide every 14 leave gaps of 1.2, and i % 3 makes their tops uneven: 88, 87, 86.
  for (let i = 0; i < 9; i++) m.add(WOOD, [box(p, [-56 + i * 14, 44 - (i % 3), -6], [6.4, 44, 3], 1)])
  // The doorway is a dark slab in front of the boards, not a hole: the boards' face is at z -3,
  // this one's at 1.
  m.add(BLACK, [box(p, [10, 32, -1], [15, 31, 2])])
  m.add(DRY_WOOD, [
    ...both((s) => box(p, [10 + s * 17, 32, 0], [3, 33, 3], 1)),
    box(p, [10, 66, 0], [21, 3, 3], 1),
    box(p, [-34, 54, 0], [13, 2.4, 3]),
    box(p, [-34, 54, 0], [2.4, 13, 3]),
  ])
  m.add(look('fire', { glow: 4 }), [box(p, [-34, 54, -2], [11, 11, 1.4])])
  // Sheets 22 wide every 20 overlap by 2. The remainder keeps the sign of x, so the left three
  // hang at y 94 and the right three at 98.
  m.add(
    stony('iron', -0.4),
    [-50, -30, -10, 10, 30, 50].map((x) => box(p.move(x, 96 + (x % 4), 4).turn(34), [0, 0, 0], [11, 17, 1.6], 1)),
  )
}
export const fence = (m: Model, xs: readonly number[]) =>
  xs.forEach((x, i) => {
    // The foot reaches 1 below ground, so a leaning stake does not lift off it.
    m.add(DRY_WOOD, [box(VIEW.move(x, 0, 0).turn(0, 0, (chance(i, 3) - 0.5) * 16), [0, 27, 0], [4.4, 28, 4], 1.4)])
  })
/**
 * Both ends are included: lines(-90, 0, 6) gives -90, -72, -54, -36, -18, 0. With n - 1 gaps to
 * share, n has to be 2 or more.
 */
export const lines = (a: number, b: number, n: number) =>
  Array.from({ length: n }, (_, i) => a + ((b - a) * i) / (n - 1))
export const cobweb = (m: Model) => {
  const silk = look('white', { glow: 5 })
  const spokes = lines(-90, 0, 6).map((a): Flat => [Math.cos((a * Math.PI) / 180), Math.sin((a * Math.PI) / 180)])
  m.add(
    silk,
    spokes.map(([x, y], i) => bone(WORLD, [0, 0, 0], [x * (i % 2 ? 88 : 96), y * (i % 2 ? 88 : 96), 0], 0.8)),
  )
  // Threads join neighbouring spokes: spokes[i] is the one before the spoke in hand. The widest
  // ring, 80, stays inside the shorter spokes' 88.
  for (const r of [18, 34, 50, 66, 80])
    m.add(
      silk,
      spokes.slice(1).map(([x, y], i) => {
        const [u, v] = spokes[i] ?? [x, y]
        return bone(WORLD, [u * r, v * r, 0], [x * r, y * r, 0], 0.7)
      }),
    )
  m.add(BLACK, [ball(WORLD, [40, -38, 3], 5, 6, 4), ball(WORLD, [40, -30, 3], 3.4)])
}
/**
 * Turns a Part, which needs a place, into a Build by fixing the place to VIEW.
 */
export const hung =
  (part: Part): Build =>
  (m) =>
    part(m, VIEW)
export const tent = (m: Model) => {
  // The front still stands; the ridge has broken, and the cloth hangs from what is left of its poles.
  const folds = (x: number, y: number) => 1.2 * Math.sin(0.24 * x - 0.1 * y)
  const side: readonly Flat[] = [
    [-22, 47],
    [-4, 33],
    [12, 27],
    [27, 32],
    [42, 13],
    [62, 0],
    [-6, 0],
  ]
  const front: readonly Flat[] = [
    [-56, 0],
    [-22, 48],
    [2, 0],
  ]
  const way: readonly Flat[] = [
    [-36, 0],
    [-23, 30],
    [-14, 0],
  ]
  // Depth order does the work here: the side ends at z -1, the front covers -3 to 3, and the dark
  // doorway reaches 4 so that it shows on the front.
  m.add(look('sand', { tone: -1.4, fill: 0.2 }), [plate(VIEW.move(0, 0, -6), side, 5, 5, 1)], { grain: folds })
  m.add(look('sand', { tone: 0.6, fill: 0.3 }), [plate(VIEW, front, 3, 2, 1)])
  m.add(look('black', { tone: -2.6 }), [plate(VIEW.move(0, 0, 3), way, 1)])
  m.add(WOOD, [bone(VIEW, [-22, 42, 2], [-18, 62, 0], 2.4), bone(VIEW, [26, 24, 2], [31, 45, 0], 2.4)])
  m.add(STRAW, [bone(VIEW, [-54, 3, 4], [-65, 0, 12], 1.2), bone(VIEW, [-21, 48, 2], [-64, 2, 12], 0.9)])
}
