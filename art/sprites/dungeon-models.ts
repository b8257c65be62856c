// What stands, hangs and burns in the Maze, and its doors. About one unit to a pixel; y 0 is the floor.
import { type Look, look, type Model, type Part } from '../solid/model.ts'
import { type Place, WORLD } from '../solid/place.ts'
import { ball, bone, both, box, type Flat, plate, ring, scatter, turned } from '../solid/shapes.ts'
import { BLACK, BRASS, DARK, flame, IRON, RED, STEEL, WOOD } from './materials.ts'

const DRUM = look('red', {
  gloss: 0.3,
  tight: 9,
  tone: -0.6,
  mark: (x, y, z) => 0.5 * Math.sin(0.2 * y + 2 * Math.sin(0.08 * x)) * Math.sin(0.17 * x + 0.2 * z),
})
const STONE = look('stone', {
  mark: (x, y, z) => 0.7 * Math.sin(0.5 * x + 2 * Math.sin(0.23 * y)) * Math.sin(0.41 * y + z * 0.3),
})
const MOSS = look('green', { tone: -0.6, mark: (x, y) => Math.sin(0.9 * x) * Math.sin(1.1 * y) })
const EMBERS = look('fire', { glow: 1.6, mark: (x, _, z) => 1.5 * Math.sin(x) * Math.sin(z) })
export const BONE = look('white', { gloss: 0.2, tone: -0.4 })
const WAX = look('white', { tone: 0.6, fill: 0.3 })
const GLOW = look('fire', { glow: 6 })
/**
 * Scatter's value is turned about, so 0.5 leaves the tone alone, less lightens it and more darkens
 * it. Dividing by 6 stretches the pattern into patches instead of single specks.
 */
const RUST = look('iron', { tone: -1, mark: (x, y, z) => 0.8 - 1.6 * scatter(x / 6, y / 6, z / 6) })
export const CLOTH = look('red', { tone: -0.8, fill: 0.2 })
export const TEAL = look('canvas', { fill: 0.2 })
export const GOLD = look('brass', { gloss: 0.8, tone: 0.6 })
const PLANKS = look('wood', {
  tone: -0.4,
  // Boards are 17 wide, and the outer 0.06 on both sides of each is joint, about 2 units in all.
  // At x = 8, 408 / 17 is exactly 24, so the remainder 0 gives -2.4; at x = 0 it is 0.53, which is
  // grain. The 400 keeps the remainder positive: left of x = -400 it would turn negative and
  // everything would count as joint.
  mark: (x, y) =>
    Math.abs((((x + 400) / 17) % 1) - 0.5) > 0.44
      ? -2.4
      : 0.8 * Math.sin(Math.floor((x + 400) / 17) * 5) + 0.6 * Math.sin(0.8 * x + 1.6 * Math.sin(0.06 * y)),
})

/**
 * Tilted by 12 first and then turned by -18 about the upright axis. Many builds share this one
 * place, so they rely on move and turn giving a new place and leaving this one as it is.
 */
export const FRONT = WORLD.turn(12).turn(0, -18)

/** Boards `high` each, with dark joints, every board of another tone and grain. */
export const boards = (high: number) =>
  look('wood', {
    mark: (x, y, z) => {
      // Joints lie at multiples of `high`. With 15, y = 7 gives board 100 and no joint, while y =
      // 15 begins board 101 and is dark. The board number also shifts both sines, which is what
      // sets neighbours apart.
      const board = Math.floor(y / high + 100)
      const joint = Math.abs(y / high + 100 - board - 0.5) > 0.44 ? -2 : 0
      return joint + 0.7 * Math.sin(board * 5.1) + 0.7 * Math.sin(1.1 * y + 1.6 * Math.sin(0.09 * x + board) + z * 0.2)
    },
  })

export const chest = (m: Model) => {
  const p = WORLD.turn(18).turn(0, -26)
  // Its top is at 22 + 30 = 52, the height of the lid's axis, so cutting it from a round bar
  // leaves just the upper half. Move the axis and this box has to move with it.
  const below = box(p, [0, 22, 0], [90, 30, 60])
  m.add(boards(11), [box(p, [0, 26, 0], [52, 25, 31], 2)])
  m.add(boards(9), [bone(p, [-48, 52, 0], [48, 52, 0], 31)], { cuts: [below] })
  for (const x of [-43, 0, 43]) {
    m.add(IRON, [box(p, [x, 26, 0], [6, 26.5, 32.6], 1.5)])
    // The hoop over the lid has radius 33 against the lid's 31, so it stands out by 2. Its two
    // side cuts are centred 56 away and reach 50 back, which leaves a flat band from x - 6 to x +
    // 6.
    m.add(IRON, [bone(p, [x - 5, 52, 0], [x + 5, 52, 0], 33)], {
      cuts: [below, ...both((s) => box(p, [x + s * 56, 60, 0], [50, 60, 60]))],
    })
    m.add(
      STEEL,
      [8, 42].map((y) => ball(p, [x, y, 32.6], 3, 3, 2)),
    )
  }
  m.add(IRON, [box(p, [0, 51, 0], [53.5, 3.4, 32.8], 1.5)])
  // The keyhole is a round cut over a slot. Both reach back to z = 34 while the plate's face is at
  // 36.5, so the hole is 2.5 deep and does not go through.
  m.add(BRASS, [box(p, [0, 46, 33], [10, 12, 3.5], 2.5)], {
    cuts: [ball(p, [0, 48, 37], 3), box(p, [0, 42, 37], [1.3, 5, 3])],
  })
}

/**
 * The first cut is the dent in the wall. The second hollows the top down to y = 102, two below the
 * rim at 104, so that the rim stands up as an edge.
 */
export const barrel = (m: Model, p: Place) => {
  // a dented drum that warns of fire
  m.add(
    DRUM,
    [
      turned(
        p,
        [
          [37, 4],
          [37, 100],
          [34, 104],
        ],
        1.5,
      ),
    ],
    { cuts: [ball(p, [26, 80, 38], 18, 13, 8), ball(p, [0, 113, 0], 30, 11, 30)] },
  )
  m.add(
    IRON,
    [3, 36, 69, 102].map((y) => ring(p, [0, y, 0], 37.4, 3.2)),
  )
  // The turn stands between the two moves on purpose: the last move then goes out along the turned
  // direction, and the sign swings round the drum at 38 from its axis, just clear of the wall at
  // 37.
  const sign = p.move(0, 52, 0).turn(0, -14).move(0, 0, 38)
  m.add(BRASS, [
    plate(
      sign,
      [
        [0, 15],
        [15, 0],
        [0, -15],
        [-15, 0],
      ],
      1.4,
    ),
  ])
  m.add(BLACK, [bone(sign, [0, -6, 1.5], [0, -1, 1.5], 4.4, 3), bone(sign, [0, -2, 1.5], [1.6, 7.5, 1.5], 3, 0.5)], {
    melt: 1,
  })
}

export const torchStand = (m: Model) => {
  const p = WORLD.turn(10)
  m.add(IRON, [bone(p, [0, 8, 0], [0, 96, 0], 3.4)])
  m.add(
    BRASS,
    [30, 62, 92].map((y) => ball(p, [0, y, 0], 5.6, 4, 5.6)),
  )
  for (const a of [20, 140, 260]) {
    const q = p.turn(0, a)
    m.add(IRON, [bone(q, [0, 20, 0], [14, 12, 0], 3, 2.8), bone(q, [14, 12, 0], [20, 2.6, 0], 2.8, 3)], { melt: 2 })
  }
  m.add(IRON, [
    turned(
      p,
      [
        [6, 94],
        [19, 104],
        [21, 113],
        [17, 113],
      ],
      1.5,
    ),
  ])
  m.add(EMBERS, [ball(p, [0, 112, 0], 16, 6, 16)])
  const hot = look('fire', {
    glow: 7,
    // The flame is brightest at its root, with -1.2, and falls to -5.7 at the most. At x = 0, y =
    // 40 the distance is 24.8, which gives about -4.8. Sideways counts for more than upwards, so
    // the edges cool sooner than the tip, and anything below the middle is as hot as the middle's
    // own height.
    mark: (x, y) => -1.2 - 4.5 * Math.min(1, Math.max(0, Math.hypot(x * 1.5, Math.max(0, y) * 0.62) / 27 - 0.12)),
  })
  const q = p.move(0, 122, 0)
  // Each row is the start x and y, the end x and y, then the radius at both ends. The second
  // tongue starts where the first stops, with the same radius 3, so the two make one bent tongue.
  const tongues: readonly (readonly [number, number, number, number, number, number])[] = [
    [0, 3, -3, 24, 11, 3],
    [-3, 24, 2, 40, 3, 0.5],
    [5, 0, 11, 24, 6, 0.8],
    [-6, 0, -13, 17, 5, 0.5],
  ]
  m.add(
    hot,
    [ball(q, [0, 0, 0], 11, 11, 8), ...tongues.map(([a, b, c, d, r, s]) => bone(q, [a, b, 0], [c, d, 0], r, s))],
    { melt: 2.7 },
  )
}

export const statue = (m: Model) => {
  // a hooded keeper leaning on a pick
  const p = WORLD.turn(8).turn(0, -14)
  // The folds have full strength up to y = 50, half at 70 and none from 90 upwards, so the robe is
  // creased at the hem and smooth at the shoulders.
  const folds = (x: number, y: number) => 1.5 * Math.sin(0.5 * x + 0.05 * y) * Math.min(1, Math.max(0, (90 - y) / 40))
  m.add(STONE, [box(p, [0, 8, 0], [36, 8, 28], 2), box(p, [0, 20, 0], [30, 5, 23], 2)])
  m.add(
    STONE,
    [
      bone(p, [0, 36, 0], [0, 92, 0], 25, 16),
      bone(p, [0, 100, 0], [0, 112, 2], 14, 10),
      ...both((s) => ball(p, [s * 15, 104, 0], 12, 11, 11)),
    ],
    { melt: 9, grain: folds },
  )
  // The cut opens the hood at the front. The black ball added next fills the hollow but ends at z
  // = 12, four behind the hood's front at 16, so the face stays a shadow.
  m.add(STONE, [ball(p, [0, 128, 1], 15, 18, 15), bone(p, [0, 140, -4], [0, 150, -11], 9, 3)], {
    melt: 6,
    cuts: [ball(p, [0, 124, 14], 9.6, 13, 12)],
  })
  m.add(BLACK, [ball(p, [0, 124, 4], 10, 12, 8)])
  // Called for its effect, once for each arm. The upper arm and the forearm share the elbow point
  // and the radius 7.4 there, so they meet without a step.
  both((s) =>
    m.add(
      STONE,
      [bone(p, [s * 23, 102, 2], [s * 20, 84, 17], 8.6, 7.4), bone(p, [s * 20, 84, 17], [s * 4, 78, 27], 7.4, 6)],
      { melt: 2 },
    ),
  )
  // The `s * 4` sets one hand at y = 84 and the other at 76, one above the other on the shaft.
  m.add(
    STONE,
    both((s) => ball(p, [s * 3.4, 80 + s * 4, 30], 7.4, 6.4, 6.4)),
    { melt: 1 },
  )
  m.add(STONE, [bone(p, [0, 26, 29], [0, 84, 29], 3.4)])
  m.add(
    STONE,
    both((s) => bone(p, [0, 32, 29], [s * 24, 40, 28], 5, 1.6)),
    { melt: 2 },
  )
  m.add(MOSS, [
    ball(p, [-24, 25, 14], 11, 3.4, 9),
    ball(p, [27, 17, 20], 9, 3, 7),
    ball(p, [-18, 113, 2], 9, 4, 8),
    ball(p, [-32, 14, 24], 6, 5, 4),
  ])
}

export const crate = (m: Model, p: Place, skin: Look, rim: Look) => {
  m.add(skin, [box(p, [0, 40, 0], [38, 38, 38], 1)])
  // Only two neighbouring sides get a frame and nails; the other two stay bare, so the caller's
  // place has to turn these two towards the viewer.
  for (const side of [0, 90]) {
    const q = p.move(0, 40, 0).turn(0, side, 0)
    m.add(
      rim,
      both((s) => [box(q, [s * 36, 0, 38], [5, 40, 3], 1), box(q, [0, s * 36, 38], [40, 5, 3], 1)]),
    )
    // Half its length is 46, so at 45 degrees its ends reach about 32.5 across and up, just under
    // the frame, whose inner edge is at 31.
    m.add(rim, [box(q.turn(0, 0, 45), [0, 0, 38], [46, 4, 2.4], 1)])
    m.add(
      STEEL,
      both((s) => both((t) => ball(q, [s * 36, t * 36, 41], 2.4))),
    )
  }
  m.add(
    rim,
    both((s) => [box(p, [s * 36, 79, 0], [5, 2.4, 40], 1), box(p, [0, 79, s * 36], [40, 2.4, 5], 1)]),
  )
}
export const skull = (m: Model, p: Place, skin = BONE) => {
  m.add(skin, [ball(p, [0, 13, 0], 12, 11, 12), ball(p, [0, 3, 4], 7.4, 5.4, 7)], {
    melt: 3,
    cuts: [
      ...both((s) => ball(p, [s * 4.6, 11, 11], 3.4, 3.2, 5)),
      ball(p, [0, 6, 12], 1.6, 2.2, 3),
      ...[-2.6, 0, 2.6].map((x) => box(p, [x, 0, 10], [0.5, 3, 4])),
    ],
  })
  // The sockets are cut back to z = 6 and these balls fill them up to z = 10, which leaves the
  // eyes dark and two units deep.
  m.add(
    BLACK,
    both((s) => ball(p, [s * 4.6, 11, 7], 3.2, 3, 3)),
  )
}
/**
 * `long` is half the length: 19 puts the two ends 38 apart.
 */
export const limbBone = (m: Model, p: Place, long: number) =>
  m.add(
    BONE,
    [
      bone(p, [-long, 3, 0], [long, 3, 0], 2.4),
      ...both((s) => [ball(p, [s * long, 5.4, 0], 3.6), ball(p, [s * long, 1, 1], 3.6)]),
    ],
    { melt: 1.4 },
  )
/**
 * The place is the candle's foot. The drip of wax ends at `high` - 12, so `high` should stay above
 * 12; the shortest one in use, 13, leaves it 1 above the foot.
 */
export const candle = (m: Model, p: Place, high: number, seed: number) => {
  m.add(
    WAX,
    [
      turned(
        p,
        [
          [6, 0],
          [5.4, high],
        ],
        0.8,
      ),
      bone(p, [4, high - 2, 3], [5, high - 12, 4], 2, 1.6),
    ],
    { melt: 1.6 },
  )
  flame(m, p.move(0, high + 6, 0), 8, seed)
}
/** Half of a link's outline; the other half is its mirror image. */
const LINK: readonly Flat[] = [
  [0, 9],
  [3, 7.6],
  [4.4, 4],
  [4.4, -4],
  [3, -7.6],
  [0, -9],
]
/** Links that hang from each other, every second one seen from its edge. */
export const chain = (m: Model, p: Place, links: number) => {
  for (let i = 0; i < links; i++) {
    // A link is 18 high but the step is only 13, so neighbours overlap by 5 and seem to hook into
    // each other. The first is centred on `p` and so reaches 9 above it. No links means nothing is
    // added.
    const link = p.move(0, -i * 13, 0).turn(0, i % 2 ? 78 : 8, 0)
    const wire = both((s) =>
      LINK.slice(1).map(([x, y], at) => {
        // After the slice, `at` is one behind, so it finds the point before [x, y]: the first
        // piece runs from [0, 9] to [3, 7.6]. Both halves end at x = 0, which closes the link.
        const [fromX, fromY] = LINK[at] ?? [x, y]
        return bone(link, [s * fromX, fromY, 0], [s * x, y, 0], 1.9)
      }),
    )
    m.add(IRON, wire)
  }
}
/**
 * `tail` is the cloth's whole outline, in the coordinates of FRONT, so its top belongs at the
 * pole's height of 140. `mark` gets only a place, and has to add its emblem to the model itself.
 */
export const hanging = (m: Model, skin: Look, mark: (place: Place) => void, tail: readonly Flat[]) => {
  // a cloth on a pole
  const folds = (x: number) => 1.8 * Math.sin(0.16 * x)
  m.add(WOOD, [bone(FRONT, [-38, 140, 0], [38, 140, 0], 3.4)])
  m.add(
    GOLD,
    both((s) => ball(FRONT, [s * 40, 140, 0], 5.4)),
  )
  m.add(skin, [plate(FRONT, tail, 2.4)], { grain: folds })
  mark(FRONT.move(0, 92, 4))
}
export const lamp = (lit: boolean) => (m: Model) => {
  m.add(DARK, [
    ring(FRONT.move(0, 70, 0).turn(90), [0, 0, 0], 9, 1.8),
    turned(
      FRONT,
      [
        [4, 62],
        [18, 50],
        [18, 46],
      ],
      1,
    ),
    turned(
      FRONT,
      [
        [20, 0],
        [20, 6],
        [15, 8],
      ],
      1,
    ),
    ...[45, 135, 225, 315].map((a) => bone(FRONT.turn(0, a, 0), [17, 6, 0], [17, 48, 0], 1.6)),
  ])
  // At its widest this is 14, within the bars at 17, so the cage stays visible in front of it.
  m.add(lit ? GLOW : look('glass', { tone: -2.4, gloss: 0.8 }), [
    turned(
      FRONT,
      [
        [13, 8],
        [14, 28],
        [12, 46],
      ],
      1,
    ),
  ])
}
export const torch = (part: Part) => (m: Model) => {
  const p = WORLD.turn(10)
  m.add(IRON, [
    box(p, [0, 20, -12], [8, 14, 2.4], 1),
    bone(p, [0, 18, -10], [0, 22, 6], 2.6),
    ring(p, [0, 26, 8], 7.4, 2),
  ])
  m.add(WOOD, [bone(p, [0, 0, 6], [0, 46, 9], 4.4, 6.4)])
  m.add(DARK, [
    turned(
      p.move(0, 44, 9),
      [
        [8, 0],
        [10, 10],
        [8, 12],
      ],
      1,
    ),
  ])
  // What burns, or has burnt out, is up to the caller. Its origin is 58 up, two above the rim of
  // the cup at 44 + 12.
  part(m, p.move(0, 58, 9))
}
export const door = (extra: Part) => (m: Model) => {
  // fills its rectangle: the box of a doorway is painted with it
  m.add(PLANKS, [box(WORLD, [0, 72, -10], [90, 80, 8])])
  m.add(
    IRON,
    [22, 120].map((y) => box(WORLD, [0, y, 0], [90, 8, 3], 1)),
  )
  m.add(
    STEEL,
    [22, 120].flatMap((y) => [-66, -40, -14, 14, 40, 66].map((x) => ball(WORLD, [x, y, 3], 3.6, 3.6, 2.6))),
  )
  m.add(
    IRON,
    both((s) => box(WORLD, [s * 76, 72, 1], [5, 80, 4], 1)),
  )
  // The origin for the extra is the middle of the door at half height, not the floor.
  extra(m, WORLD.move(0, 72, 0))
}
export const knob = (m: Model, p: Place) => {
  m.add(BRASS, [ring(p.move(44, -6, 4).turn(70), [0, 0, 0], 9, 2.2), ball(p, [44, 3, 2], 4)])
}
export const lock = (skin: Look) => (m: Model, p: Place) => {
  // Turned by 90, the round shape lies with its axis towards the viewer and becomes a disc.
  m.add(IRON, [
    turned(
      p.turn(90),
      [
        [31, -4],
        [31, 2],
      ],
      2,
    ),
  ])
  m.add(GOLD, [ring(p.move(0, 0, 3).turn(90), [0, 0, 0], 29, 2.4)])
  skull(m, p.move(0, -18, 6).grow(1.7), skin)
}
export const grille = (bars: readonly number[], rails: readonly number[], skin: Look) => (m: Model) => {
  // Bars and rails run past the doorway's 160 by 144, so that no loose end shows at an edge.
  m.add(
    skin,
    bars.map((x) => bone(WORLD, [x, -6, 0], [x, 150, 0], 4.6)),
  )
  m.add(
    skin,
    rails.map((y) => box(WORLD, [0, y, 3], [84, 5, 4], 1)),
  )
  m.add(
    STEEL,
    rails.flatMap((y) => bars.map((x) => ball(WORLD, [x, y, 7], 3, 3, 2))),
  )
}
export const lever = (up: boolean) => (m: Model) => {
  const p = FRONT
  m.add(IRON, [box(p, [0, 36, 0], [24, 36, 6], 4)])
  m.add(BLACK, [box(p, [0, 36, 5], [6, 24, 3], 2)])
  // The handle starts at y = 36 and ends 22 above or below it. The lights further down stay at 62
  // either way and change only their colour.
  m.add(STEEL, [bone(p, [0, 36, 6], [0, up ? 58 : 14, 26], 4)])
  m.add(up ? look('green', { gloss: 0.6 }) : RED, [ball(p, [0, up ? 62 : 10, 28], 9)])
  m.add(
    look(up ? 'green' : 'red', { glow: 5 }),
    both((s) => ball(p, [s * 15, 62, 7], 3.4, 3.4, 2)),
  )
}
export const bookshelf = (m: Model) => {
  const p = FRONT
  m.add(WOOD, [
    ...both((s) => box(p, [s * 42, 68, 0], [4, 68, 14], 1)),
    ...[3, 36, 69, 102, 134].map((y) => box(p, [0, y, 0], [42, 3, 14], 1)),
    box(p, [0, 68, -12], [42, 66, 2]),
  ])
  const skins = ['red', 'blue', 'green', 'leather', 'purple', 'yellow', 'canvas'].map((ramp) =>
    look(ramp, { tone: -0.6, mark: (_, y) => (Math.abs(y % 9) < 1.4 ? 1.6 : 0) }),
  )
  for (let row = 0; row < 4; row++) {
    // `x` is the left edge of the next book, and `wide` and `high` are half sizes. In row 0, i = 0
    // leaves a gap 6.8 wide. Then i = 1 gives wide 5.8 and high 9, so the book's middle is at x =
    // -23.4, y = 16. The step at the end is taken for a gap too; without it the loop would not end
    // properly spaced.
    let x = -36
    for (let i = 0; x < 34; i++) {
      const wide = 3.4 + ((i * 7 + row * 5) % 4) * 0.8
      const high = 9 + ((i * 5 + row * 3) % 5) * 1.2
      if ((i + row * 2) % 7)
        m.add(skins[(i * 3 + row * 2) % 7] ?? PLANKS, [
          box(p.move(x + wide, 7 + row * 33 + high, 3), [0, 0, 0], [wide - 0.4, high, 8], 0.8),
        ])
      x += wide * 2
    }
  }
  // 106 is where the fourth row of books stands: 7 + 3 * 33.
  skull(m, p.move(20, 106, 4).grow(0.8))
}
export const cage = (m: Model) => {
  const p = FRONT
  m.add(
    RUST,
    [0, 30, 60, 90, 120, 150, 180, 210, 240, 270, 300, 330].map((a) =>
      bone(p.turn(0, a, 0), [30, 4, 0], [30, 84, 0], 2),
    ),
  )
  m.add(
    RUST,
    (
      [
        [4, 30],
        [44, 30],
        [84, 30],
      ] as const
    ).map(([y, r]) => ring(p, [0, y, 0], r, 2.6)),
  )
  m.add(
    RUST,
    [0, 60, 120, 180, 240, 300].map((a) => bone(p.turn(0, a, 0), [30, 84, 0], [0, 108, 0], 2)),
  )
  // The third link is centred at 142 - 26 = 116 and ends at 107, where the roof bars meet at 108.
  chain(m, p.move(0, 142, 0), 3)
  skull(m, p.move(4, 6, 6))
  limbBone(m, p.move(-6, 4, 12).turn(0, 30, 0), 14)
}
export const ARMS = [0, 72, 144, 216, 288]
