// The pictures of the Maze; each thing fills its rectangle.
import { type Build, look, type Model } from '../solid/model.ts'
import { Place, WORLD } from '../solid/place.ts'
import { ball, bone, both, box, plate, ring, turned } from '../solid/shapes.ts'
import type { Drawing, Drawings } from './drawing.ts'
import {
  ARMS,
  BONE,
  barrel,
  boards,
  bookshelf,
  CLOTH,
  cage,
  candle,
  chain,
  chest,
  crate,
  door,
  FRONT,
  GOLD,
  grille,
  hanging,
  knob,
  lamp,
  lever,
  limbBone,
  lock,
  skull,
  statue,
  TEAL,
  torch,
  torchStand,
} from './dungeon-models.ts'
import { BLACK, BRASS, DARK, flame, IRON, ORANGE, RED, STEEL, WHITE, WOOD } from './materials.ts'

/**
 * With `fit` the view is worked out from the model, so builds need not care where they stand or
 * how large they are, only about their proportions.
 */
const thing = (w: number, h: number, build: Build): Drawing => ({ w, h, scale: 1, near: 200, fit: true, build })
/**
 * Here the scale is not fitted. The world's origin sits in the middle of the bottom edge, at [80,
 * 144] for a doorway, so a build has to cover x from -80 to 80 and y from 0 to 144 or leave gaps.
 */
const filled = (w: number, h: number, build: Build): Drawing => ({
  w,
  h,
  at: [w / 2, h],
  scale: 1,
  near: 60,
  outline: false,
  build,
})
/**
 * Each entry only holds a recipe. Nothing is modelled until `drawn` calls its build with a fresh
 * model.
 */
export const PICTURES: Drawings = {
  chest: thing(136, 112, chest),
  crate: thing(112, 118, (m) => crate(m, WORLD.turn(18).turn(0, -32), boards(15), WOOD)),
  'crate-2': thing(112, 118, (m) => crate(m, WORLD.turn(18).turn(0, -32), look('olive', { tone: -0.6 }), IRON)),
  barrel: thing(90, 126, (m) => barrel(m, WORLD.turn(12))),
  'barrel-red': thing(90, 126, (m) => {
    const p = WORLD.turn(12)
    // The same outline as the other drum, but with only the hollow in the top and no dent. The
    // hoops below have radius 37.4 to lie round this wall of 37, so the two must change together.
    m.add(
      ORANGE,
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
      { cuts: [ball(p, [0, 113, 0], 30, 11, 30)] },
    )
    m.add(
      DARK,
      [3, 36, 69, 102].map((y) => ring(p, [0, y, 0], 37.4, 3.2)),
    )
    // The skull is 12 deep from its middle, so at z = 30 its face reaches 42, five in front of the
    // wall, while its back is sunk in the drum.
    skull(m, p.move(0, 42, 30).grow(1))
  }),
  'torch-1': thing(
    42,
    104,
    torch((m, p) => flame(m, p, 27, 1)),
  ),
  'torch-2': thing(
    42,
    104,
    torch((m, p) => flame(m, p, 27, 7)),
  ),
  'torch-out': thing(
    34,
    72,
    torch((m, p) => m.add(BLACK, [ball(p, [0, 0, 0], 8, 7, 8)])),
  ),
  'torch-stand': thing(64, 176, torchStand),
  'deco-statue': thing(92, 172, statue),
  'deco-banner': thing(92, 146, (m: Model) =>
    hanging(
      m,
      CLOTH,
      (p) =>
        m.add(GOLD, [
          plate(
            p,
            [
              [0, 22],
              [16, 0],
              [0, -22],
              [-16, 0],
            ],
            1.6,
          ),
        ]),
      [
        [-34, 140],
        [34, 140],
        [34, 30],
        [0, 6],
        [-34, 30],
      ],
    ),
  ),
  'deco-flag': thing(92, 130, (m: Model) =>
    hanging(m, TEAL, (p) => m.add(ORANGE, [ring(p.turn(90), [0, 0, 0], 15, 3.4)]), [
      [-34, 140],
      [34, 140],
      [30, 36],
      [17, 26],
      [0, 40],
      [-17, 24],
      [-30, 36],
    ]),
  ),
  'deco-bones': thing(104, 56, (m) => {
    const p = WORLD.turn(24).turn(0, -16)
    skull(m, p.move(-10, 0, 6).turn(0, 20, 10).grow(1.5))
    ;(
      [
        [26, -8, 20],
        [18, 14, -30],
        [-36, 12, 50],
        [6, -16, -10],
      ] as const
    ).forEach(([x, z, a]) => {
      // Each row is x, z and the heading; the height stays 0, so all the bones lie on the floor.
      limbBone(m, p.move(x, 0, z).turn(0, a, 0), 19)
    })
    // Three ribs, each set 4 further right and 7 further back than the one before, and thinner
    // towards the tip.
    m.add(
      BONE,
      [0, 1, 2].map((i) => bone(p, [36 + i * 4, 0, 10 - i * 7], [30 + i * 4, 20, 2 - i * 7], 2.2, 1.4)),
    )
  }),
  'deco-bookshelf': thing(116, 168, bookshelf),
  'deco-cage': thing(80, 164, cage),
  'deco-candelabra': thing(88, 156, (m) => {
    m.add(BRASS, [
      turned(
        FRONT,
        [
          [20, 0],
          [18, 5],
          [5, 10],
          [3.4, 60],
          [5, 62],
          [3.4, 96],
        ],
        1,
      ),
    ])
    // Each arm is two bars that share the point at 22, 74. It ends at height 94, inside the cup,
    // which spans 92 to 98. The stem likewise ends at 96, where the middle cup begins.
    m.add(
      BRASS,
      both((s) => [bone(FRONT, [0, 70, 0], [s * 22, 74, 0], 3), bone(FRONT, [s * 22, 74, 0], [s * 28, 94, 0], 3)]),
      { melt: 2 },
    )
    ;(
      [
        [-28, 96],
        [0, 100],
        [28, 96],
      ] as const
    ).forEach(([x, y], i) => {
      m.add(BRASS, [
        turned(
          FRONT.move(x, y, 0),
          [
            [3, -4],
            [9, 2],
          ],
          1,
        ),
      ])
      // The foot is at the cup's rim, 2 above its origin. The seeds 0, 5 and 10 keep the three
      // flames from being given the same one.
      candle(m, FRONT.move(x, y + 2, 0), 18, i * 5)
    })
  }),
  'deco-candle': thing(46, 58, (m) => {
    m.add(BRASS, [
      turned(
        FRONT,
        [
          [16, 0],
          [18, 4],
        ],
        1,
      ),
      ring(FRONT.move(20, 5, 0).turn(90), [0, 0, 0], 5, 1.6),
    ])
    candle(m, FRONT.move(0, 4, 0), 26, 3)
  }),
  'deco-chains': thing(60, 132, (m: Model) =>
    (
      [
        [-16, 8],
        [2, 10],
        [18, 6],
      ] as const
    ).forEach(([x, n]) => {
      // Turned before it is moved, so the three chains spread along the turned direction. Ten
      // links reach from 149 down to 14, eight to 40 and six to 66, which gives the ragged lower
      // end.
      chain(m, WORLD.turn(0, 24).move(x, 140, 0), n)
    }),
  ),
  'deco-chandelier': thing(132, 112, (m) => {
    const p = WORLD.turn(-8).turn(0, 14)
    // Four links from 88 end at 88 - 39 - 9 = 40, just inside the hub, whose top is at 42.
    chain(m, p.move(0, 88, 0), 4)
    m.add(IRON, [
      ring(p, [0, 22, 0], 44, 4),
      ball(p, [0, 34, 0], 8),
      ...ARMS.map((a) => bone(p.turn(0, a, 0), [0, 34, 0], [44, 22, 0], 2.4)),
    ])
    ARMS.forEach((a, i) => {
      // Only the point at the arm's end is handed on, not the tilt of `p` or the turn of the arm,
      // so that the candles do not lean with the ring.
      candle(m, new Place(p.turn(0, a, 0).point([44, 24, 0])), 13, i)
    })
  }),
  'deco-lamp-off': thing(52, 86, lamp(false)),
  'deco-lamp-on': thing(52, 86, lamp(true)),
  'deco-table': thing(142, 92, (m) => {
    // The top is at 52 + 4 = 56, and the candle and the cup stand at that height. The sheet at 57
    // is 0.8 thick to either side, so it lies just above the wood.
    const p = WORLD.turn(18).turn(0, -18)
    m.add(boards(12), [box(p, [0, 52, 0], [58, 4, 30], 1.4)])
    // The legs reach up to 49 and the board begins at 48, so they overlap and no gap shows.
    m.add(
      WOOD,
      both((s) => both((t) => box(p, [s * 48, 24, t * 22], [5, 25, 5], 1.4))),
    )
    candle(m, p.move(-30, 56, -4), 16, 2)
    m.add(STEEL, [
      turned(
        p.move(6, 56, 6),
        [
          [7, 0],
          [3, 3],
          [3, 8],
          [8, 13],
          [8, 20],
        ],
        0.6,
      ),
    ])
    m.add(WHITE, [box(p.turn(0, 16, 0), [30, 57, 4], [12, 0.8, 9])])
  }),
  'deco-torch': thing(
    42,
    96,
    torch((m, p) => flame(m, p, 22, 12)),
  ),
  door: filled(160, 144, door(knob)),
  'door-skull': filled(160, 144, door(lock(BONE))),
  'door-skull-red': filled(160, 144, door(lock(RED))),
  'door-bars': filled(160, 144, grille([-64, -32, 0, 32, 64], [24, 120], DARK)),
  gate: filled(160, 144, grille([-70, -50, -30, -10, 10, 30, 50, 70], [14, 72, 130], WOOD)),
  'switch-off': thing(52, 78, lever(false)),
  'switch-on': thing(52, 78, lever(true)),
}
