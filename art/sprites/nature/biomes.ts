// Every thing of the biomes with its size; each fills its rectangle.
import { type Build, look } from '../../solid/model.ts'
import { type Vec, WORLD } from '../../solid/place.ts'
import { ball, bone, both, box, plate, ring, scatter, turned } from '../../solid/shapes.ts'
import type { Drawing, Drawings } from '../drawing.ts'
import { BLACK, chance, IRON, RED, STEEL, WOOD } from '../materials.ts'
import {
  BARK,
  BONE,
  barky,
  CLAY,
  DARK_LEAVES,
  DRY_WOOD,
  EARTH,
  GRASS,
  icy,
  LEAVES,
  leafy,
  MOSS,
  PALE_BARK,
  PETALS,
  plain,
  ROCK,
  rough,
  SANDSTONE,
  SNOW,
  STRAW,
  UNDERGROUND,
  VIEW,
  WATER,
} from './materials.ts'
import {
  bare,
  blades,
  bloom,
  branching,
  bush,
  type CoralKind,
  type Crown,
  conifer,
  coral,
  fern,
  log,
  roots,
  stump,
  tree,
  weed,
} from './plants.ts'
import {
  anchor,
  chairOf,
  cobweb,
  crate,
  crystals,
  fence,
  frozen,
  hung,
  idol,
  lantern,
  lines,
  pillar,
  pool,
  post,
  rocks,
  rune,
  shack,
  sign,
  skull,
  tent,
} from './things.ts'

/**
 * The one place where the shared settings of these pictures are set; only size and build differ
 * from one to the next, so a change here reaches them all.
 */
const thing = (w: number, h: number, build: Build): Drawing => ({ w, h, scale: 1, near: 200, fit: true, build })
/**
 * Each entry is x, y, z and radius. Several trees take their crowns from this list by mapping or
 * extending it, which leaves it unchanged: the mist tree turns [0, 122, -6, 30] into [0, 134, -6,
 * 27].
 */
const ROUND: readonly Crown[] = [
  [-30, 96, 4, 26],
  [28, 98, 2, 27],
  [0, 122, -6, 30],
  [-10, 92, 20, 24],
  [18, 88, 18, 19],
  [-48, 82, 0, 16],
  [48, 84, 4, 17],
]
/**
 * The tuples are spread into `thing`, so their order must match its parameters. A key becomes the
 * picture's name behind `b-`, and renaming one renames the picture. Shapes are centred on x 0 and
 * stand on y 0: the spine of the bones runs from -50 to 50 in a width of 116. A build is either
 * written out here or returned by a helper that takes the settings.
 */
const BIOMES: Readonly<Record<string, readonly [w: number, h: number, build: Build]>> = {
  'acacia-tree': [
    164,
    132,
    tree({
      high: 62,
      r: 8,
      flat: 0.34,
      leaves: leafy('moss', 0.8),
      bark: DRY_WOOD,
      crowns: [
        [-42, 92, 0, 30],
        [40, 96, 4, 32],
        [0, 106, -4, 38],
        [-14, 94, 18, 26],
        [24, 90, 16, 22],
      ],
    }),
  ],
  'alpine-flowers': [92, 64, blades(GRASS, 17, 40, 70, { tip: bloom(8, [PETALS[3], PETALS[5], PETALS[4]]) })],
  'alpine-trim': [128, 36, blades(plain('moss', 0.6), 27, 26, 190, { lean: 0.1 })],
  'berry-bush': [98, 76, bush(LEAVES, { dots: RED })],
  'bleached-bones': [
    116,
    58,
    (m) =>
      m.add(
        BONE,
        [
          bone(VIEW, [-50, 6, 0], [50, 6, 0], 4.4),
          ...lines(-38, 40, 7).flatMap((x, i) =>
            both((s) => [
              bone(VIEW, [x, 8, 0], [x + 2, 28 - Math.abs(i - 3) * 2, s * 14], 2.4),
              bone(VIEW, [x + 2, 28 - Math.abs(i - 3) * 2, s * 14], [x + 4, 4, s * 24], 2.2, 1),
            ]),
          ),
        ],
        { melt: 1 },
      ),
  ],
  'bleached-skull': [96, 66, hung(skull)],
  'bog-pool': [128, 48, pool(look('moss', { gloss: 0.8, tone: -1.6 }), DARK_LEAVES)],
  'broadleaf-tree': [146, 158, tree({ high: 60, r: 11, crowns: ROUND, leaves: leafy('green', 0.7) })],
  'broken-fence': [
    128,
    64,
    (m) => {
      fence(m, [-48, -24, 22, 46])
      // The centres are given inside the turned frames, so a change of angle also swings a board
      // around the ground origin and not just around its own middle.
      m.add(DRY_WOOD, [
        box(VIEW.turn(0, 0, 3), [-30, 40, 5], [30, 3.4, 2], 1),
        box(VIEW.turn(0, 0, -16), [26, 32, 5], [30, 3.4, 2], 1),
      ])
    },
  ],
  'broken-pillar': [84, 116, pillar],
  'buried-pot': [
    84,
    72,
    (m) => {
      // Pot, band and mouth share this frame and tilt as one.
      const p = VIEW.turn(6, 0, -24).move(0, 6, 0).grow(1.25)
      // The profile is a list of radius and height: 20 at the foot, 27 at the belly, 11 at the
      // neck, and a lip that goes out to 16 and back in to 13.
      m.add(CLAY, [
        turned(
          p,
          [
            [20, 0],
            [27, 18],
            [22, 36],
            [11, 44],
            [11, 52],
            [16, 56],
            [13, 56],
          ],
          1.5,
        ),
      ])
      m.add(RED, [ring(p, [0, 22, 0], 26, 1.8)])
      // A flat black disc at the height of the lip serves as the opening. Its radius of 11 keeps
      // it inside the lip's 13.
      m.add(BLACK, [ball(p, [0, 56, 0], 11, 1.6, 11)])
      // Uses VIEW and not the pot's frame, so the sand stays level while the pot leans. At z 22 it
      // lies in front and covers the foot.
      m.add(SANDSTONE, [ball(VIEW, [0, 0, 22], 46, 13, 20)], { grain: rough(2, 9) })
    },
  ],
  cactus: [
    84,
    124,
    (m) => {
      // The mark depends only on the angle around the upright axis, so the ribs run from bottom to
      // top. The angle is zero towards positive z and jumps at the back, which is where the
      // pattern has its seam.
      const skin = look('green', { tone: -0.6, mark: (x, _, z) => 1.4 * Math.sin(1.1 * Math.atan2(x, z) * 8) })
      m.add(skin, [bone(VIEW, [0, 0, 0], [0, 96, 0], 15, 13)])
      // `s` mirrors the arms and also sets them at different heights: for 1 the arm leaves the
      // stem at 44 and ends at 80, for -1 at 28 and 60. Both bones of an arm share the elbow
      // point, so they melt into one.
      m.add(
        skin,
        both((s) => [
          bone(VIEW, [0, 36 + s * 8, 0], [s * 28, 40 + s * 8, 0], 7.4),
          bone(VIEW, [s * 28, 40 + s * 8, 0], [s * 30, 70 + s * 10, 0], 7.6, 6.6),
        ]),
        { melt: 3 },
      )
      // `bloom` returns a function that places a flower on a frame; here it is called directly,
      // not as the tip of a blade. The stem ends at 96 with radius 13, so 110 is just at its
      // crown.
      bloom(9, [PETALS[4]])(m, VIEW.move(0, 110, 4), 0)
    },
  ],
  'carved-monolith': [
    82,
    156,
    (m) => {
      const p = VIEW.turn(2, -16, 0)
      // The carving repeats a ring and a bar in three rows, at heights 36 and 52, 68 and 84, 100
      // and 116. The bars shrink from 17.8 to 14.6 in half width to follow the taper of the slab.
      m.add(
        SANDSTONE,
        [
          plate(
            p,
            [
              [-27, 0],
              [27, 0],
              [20, 142],
              [0, 156],
              [-20, 142],
            ],
            17,
            5,
            12,
          ),
        ],
        {
          grain: rough(2.4, 12),
          cuts: [24, 56, 88].flatMap((y) => [
            ring(p.move(0, y + 12, 18).turn(90), [0, 0, 0], 9, 2),
            box(p, [0, y + 28, 18], [19 - y * 0.05, 1.6, 3]),
          ]),
        },
      )
    },
  ],
  cattails: [
    72,
    104,
    blades(plain('moss', 0.8), 13, 92, 44, {
      lean: 0.4,
      // Only odd blades get a head; for even ones the 0 stops the expression. The head starts 4
      // below the tip, so it wraps the end of the blade.
      tip: (m, p, i) => i % 2 && m.add(plain('leather', -1), [bone(p, [0, -4, 0], [0, 12, 0], 4)]),
    }),
  ],
  'clay-idol': [68, 92, idol],
  cobweb: [104, 104, cobweb],
  'collapsed-tent': [138, 72, tent],
  'coral-cluster': [
    136,
    92,
    (m) => {
      coral('pink', 'brain', 1)(m)
      // Only the bones of the branching are used. The two branched corals stand a little behind
      // the round one, and their different seeds keep them from growing alike.
      m.add(plain('yellow', 0.2), branching(VIEW.move(38, 0, -6), { long: 24, r: 6, depth: 3, seed: 4 }).bones, {
        melt: 2,
      })
      m.add(
        plain('purple', 0.4),
        branching(VIEW.move(-40, 0, -6), { long: 22, r: 6, depth: 3, fork: 3, spread: 80, seed: 9 }).bones,
        { melt: 2 },
      )
    },
  ],
  'cracked-chest': [
    112,
    78,
    (m) => {
      const p = VIEW.turn(8, -26, 8)
      // Boxes take a centre and half sizes. The body goes from 0 to 40 in height and the hollow
      // starts at 18, which leaves walls of 5 and a thick floor. The second cut is a jagged crack,
      // deep enough at 60 to pass through the whole chest.
      m.add(WOOD, [box(p, [0, 20, 0], [40, 20, 25], 2)], {
        cuts: [
          box(p, [0, 36, 0], [35, 18, 20]),
          plate(
            p,
            [
              [8, 44],
              [20, 44],
              [16, 30],
              [20, 20],
              [12, 26],
            ],
            60,
          ),
        ],
      })
      // Slightly larger than the body, 20.6 to 20 and 26 to 25, so the bands stand out from the
      // wood and don't share its faces.
      m.add(
        IRON,
        both((s) => box(p, [s * 32, 20, 0], [4, 20.6, 26], 1)),
      )
      // Moving to the upper back edge first and turning afterwards makes that edge the hinge.
      // Turned first, the lid would swing around the foot of the chest.
      m.add(WOOD, [box(p.move(0, 42, -26).turn(-64), [0, 4, 22], [40, 4, 24], 3)])
    },
  ],
  'dead-bush': [
    92,
    72,
    (m) =>
      [-52, -26, 0, 24, 50].forEach((a, i) => {
        // Five shoots fan out from one root by the angle `a`. The seed changes with `i`, otherwise
        // they would be the same shoot turned.
        m.add(DRY_WOOD, branching(VIEW.turn(0, 0, a), { long: 24, r: 2.8, depth: 3, spread: 70, seed: i + 2 }).bones, {
          melt: 0.8,
        })
      }),
  ],
  'dead-tree': [124, 152, bare(PALE_BARK, true, { long: 50, r: 11, depth: 4, spread: 66, seed: 5 })],
  'dry-grass': [82, 52, blades(STRAW, 21, 46, 60, { lean: 0.7 })],
  'eagle-nest': [
    112,
    62,
    (m) => {
      // Each twig is a chord along the rim. 47 shares no factor with 360, so no two of the 40 have
      // the same heading, and the remainders by 5 and 4 vary the heights of their ends between 8
      // and 25.
      for (let i = 0; i < 40; i++)
        m.add(i % 3 ? DRY_WOOD : BARK, [
          bone(VIEW.turn(10, i * 47, 0), [42, 8 + (i % 5) * 4, -16], [38, 10 + (i % 4) * 5, 18], 2.4, 1.6),
        ])
      m.add(STRAW, [ball(VIEW.turn(10), [0, 14, 0], 38, 8, 38)])
      // The straw reaches up to 22 and the eggs start at 15, so they sit sunk into it and don't
      // hover.
      m.add(
        plain('white', 0.6),
        (
          [
            [-12, 2],
            [10, 8],
            [2, -12],
          ] as const
        ).map(([x, z]) => ball(VIEW.turn(10), [x, 27, z], 9, 12, 9)),
      )
    },
  ],
  'fallen-log': [136, 62, log({})],
  'fence-post': [
    40,
    76,
    (m) => {
      // The wire ring follows the leaning post through this frame. The grass below is placed on
      // VIEW, so it stays upright and hides the foot.
      const p = VIEW.turn(0, -24, 6)
      post(m, p, 64, DRY_WOOD)
      m.add(STEEL, [ring(p, [0, 46, 0], 7.4, 1.2)])
      m.add(GRASS, [ball(VIEW, [0, 2, 6], 15, 5, 8)], { grain: rough(4, 5) })
    },
  ],
  'fish-in-ice': [
    108,
    86,
    (m) => {
      const p = VIEW.turn(6, -20, 0)
      // The body is centred at z 26 with a half depth of 4, so it spans 22 to 30, while the ice
      // ends at 24. The fish thus breaks through the front face.
      m.add(
        plain('orange', 0.6),
        [
          ball(p, [-4, 38, 26], 24, 13, 4),
          plate(
            p.move(0, 0, 26),
            [
              [16, 38],
              [34, 52],
              [30, 38],
              [34, 24],
            ],
            2,
          ),
        ],
        { melt: 2 },
      )
      m.add(BLACK, [ball(p, [-18, 42, 30], 2.6)])
      // Uses the same frame as the fish; turning one without the other would pull the fish out of
      // its place in the front face.
      m.add(icy, [box(p, [0, 38, 0], [48, 37, 24], 9)], { grain: rough(3, 14) })
    },
  ],
  'floating-log': [152, 58, log({ wet: true, moss: MOSS })],
  'frozen-banner': [
    84,
    132,
    frozen(
      (m, p) => {
        // Draws on the frame `p` that it is handed, not on VIEW, so the banner goes where `frozen`
        // puts it. The crossbar lies at 110, exactly where the cloth begins.
        m.add(WOOD, [bone(p, [0, 0, 0], [0, 118, 0], 3.4), bone(p, [-28, 110, 2], [28, 110, 2], 2.8)])
        // The lower edge jumps between 34 and 56 to look torn. The grain depends on x alone, which
        // gives upright folds about 31 units apart.
        m.add(
          look('blue', { tone: 0.4 }),
          [
            plate(
              p.move(0, 0, 5),
              [
                [-25, 110],
                [25, 110],
                [25, 48],
                [12, 34],
                [2, 52],
                [-10, 40],
                [-25, 56],
              ],
              2,
            ),
          ],
          { grain: (x: number) => 1.4 * Math.sin(0.2 * x) },
        )
      },
      60,
      114,
    ),
  ],
  'frozen-crate': [92, 82, frozen(crate, 56, 54)],
  'frozen-reeds': [
    70,
    92,
    blades(plain('ice', 0.8), 15, 80, 44, {
      lean: 0.4,
      r: 2.4,
      // Every third blade, starting with the first, carries snow; the others yield false and add
      // nothing.
      tip: (m, p, i) => i % 3 === 0 && m.add(SNOW, [bone(p, [0, -3, 0], [0, 10, 0], 4)]),
    }),
  ],
  'frozen-shrub': [92, 72, bush(leafy('ice', 0.4), { cap: SNOW })],
  'frozen-signpost': [82, 92, frozen(sign, 50, 68)],
  'giant-fern': [148, 92, fern],
  'giant-flower': [
    104,
    128,
    (m) => {
      m.add(GRASS, [bone(VIEW, [0, 0, 0], [4, 76, 0], 6, 5)])
      m.add(
        GRASS,
        both((s) => ball(VIEW.turn(0, 0, s * 28), [s * 26, 18, 4], 24, 7, 11)),
      )
      // Lies just above the end of the stem at [4, 76], so the two must be moved together. The
      // turn of 54 tips the face of the flower over; petals and heart are both placed on it.
      const p = VIEW.move(4, 88, 6).turn(54)
      // Six petals at steps of 60. The row ends at 300, because 360 would lay a petal on the first
      // one. Each reaches from 2 to 50 along its own x, and the yellow heart of radius 14 covers
      // the inner ends.
      m.add(
        plain('red', 0.2),
        lines(0, 300, 6).map((a) => ball(p.turn(0, a, 0), [26, 2, 0], 24, 5, 16)),
        { melt: 2, grain: rough(1.6, 7) },
      )
      m.add(plain('yellow', 0.4), [ball(p, [0, 6, 0], 14, 9, 14)], { grain: rough(3, 4) })
    },
  ],
  'hanging-lantern': [
    46,
    104,
    (m) => {
      lantern(m, VIEW.grow(1.5))
      // Every other link is turned by 80, so the rings look threaded through each other. They are
      // on the plain VIEW, so the lantern's 1.5 does not enlarge them.
      m.add(
        IRON,
        lines(54, 100, 6).map((y, i) => ring(VIEW.move(0, y, 0).turn(90, i % 2 ? 80 : 0, 0), [0, 0, 0], 3.6, 1.4)),
      )
    },
  ],
  'hanging-vines': [
    112,
    124,
    (m) =>
      lines(-48, 48, 11).forEach((x, i) => {
        // For a chance between 0 and 1 a vine is 50 to 116 long and ends between 70 and 4, clear
        // of the ground.
        const long = 50 + 66 * chance(i, 4)
        m.add(plain('moss', 0.4), [bone(WORLD, [x, 120, 0], [x + 6 * Math.sin(i), 120 - long, 0], 2.2, 1)])
        // There are seven leaves whatever the length, so short vines are denser: the spacing is 7
        // at a length of 50 and 18 at 116. The last leaf sits 4 above the end of the vine.
        m.add(
          LEAVES,
          lines(116, 124 - long, 7).map((y, j) => ball(WORLD, [x + (j % 2 ? 6 : -6), y, 3], 6.4, 4.6, 3)),
        )
      }),
  ],
  'highland-trim': [
    128,
    36,
    (m) => {
      // `blades` only returns the build, hence the second call with `m`. The blossoms are added to
      // the same model, 16 apart and at z 9.
      blades(plain('moss', 0.4), 23, 24, 190, { lean: 0.1 })(m)
      lines(-56, 56, 8).forEach((x, i) => {
        m.add(PETALS[2], [ball(VIEW, [x, 17 + 6 * chance(i, 1), 9], 3.4, 5, 3)])
      })
    },
  ],
  'ice-boulder': [
    104,
    82,
    rocks(
      icy,
      [
        [0, 0, 0, 74, 56, 4],
        [-36, 0, 12, 34, 28, -8],
        [36, 0, 12, 30, 22, 6],
      ],
      { edge: 12 },
    ),
  ],
  'ice-crystal': [92, 108, crystals(icy, 5, 100, 2)],
  'ice-floe': [
    146,
    46,
    (m) => {
      m.add(icy, [
        plate(
          WORLD.turn(-66),
          [
            [-66, -30],
            [-20, -42],
            [40, -36],
            [68, -6],
            [50, 30],
            [-10, 42],
            [-56, 22],
          ],
          9,
          4,
          6,
        ),
      ])
      // The snow is moved after the turn, so the 7 counts along the slab's own normal and lifts
      // the layer off the ice. Its outline is drawn in, for instance from 68 to 56, so that a rim
      // of ice stays visible.
      m.add(SNOW, [
        plate(
          WORLD.turn(-66).move(0, 0, 7),
          [
            [-54, -22],
            [-16, -32],
            [34, -28],
            [56, -4],
            [40, 22],
            [-8, 32],
            [-46, 16],
          ],
          5,
          6,
          1,
        ),
      ])
    },
  ],
  'ice-spikes': [124, 92, crystals(icy, 8, 88, 6)],
  'ice-stump': [86, 62, stump(icy, SNOW)],
  'jagged-rock': [
    112,
    104,
    rocks(
      ROCK,
      [
        [0, 0, 0, 46, 92, 7],
        [-30, 0, 8, 36, 58, -10],
        [28, 0, 10, 34, 42, 14],
      ],
      { edge: 3 },
    ),
  ],
  'kelp-strand': [52, 148, weed('moss', 3, 146, 2)],
  'lantern-post': [
    64,
    144,
    (m) => {
      post(m, VIEW.turn(0, 20, 0), 132)
      // The arm and, below it, a brace that meets it near x 18. The lantern hangs at x 26, just
      // short of the arm's end at 28, so a change to the arm has to move it too.
      m.add(WOOD, [bone(VIEW, [0, 122, 0], [28, 128, 0], 3), bone(VIEW, [0, 104, 0], [18, 124, 0], 2.2)])
      lantern(m, VIEW.move(26, 88, 0))
    },
  ],
  'lichen-rock': [
    104,
    74,
    (m) => {
      rocks(
        ROCK,
        [
          [0, 0, 0, 72, 50, 3],
          [32, 0, 14, 34, 26, -9],
        ],
        { edge: 11 },
      )(m)
      // Each row is x, y, z and radius. The patches are flat: one of radius 11 is 6.6 in half
      // height and 4 in half depth, set towards the front of the rock.
      m.add(
        plain('yellow', -0.4),
        (
          [
            [-20, 40, 24, 11],
            [8, 28, 33, 8],
            [-4, 52, 12, 12],
            [30, 24, 30, 6],
          ] as const
        ).map(([x, y, z, r]) => ball(VIEW, [x, y, z], r, r * 0.6, 4)),
        { grain: rough(2, 4) },
      )
    },
  ],
  'lily-pads': [
    128,
    48,
    (m) => {
      // Water, pads and flower all lie on this tilted frame. The water's surface is at 1 and the
      // pads begin at 2, so none of them sinks in.
      const p = WORLD.turn(26)
      m.add(WATER, [ball(p, [0, -2, 0], 62, 3, 44)])
      // Read these as x, z and radius, although the type is Vec: the middle number is no height.
      const pads: readonly Vec[] = [
        [-30, 8, 20],
        [20, -14, 22],
        [24, 24, 17],
        [-10, -24, 14],
      ]
      pads.forEach(([x, z, r], i) => {
        // The notch is a triangle turned flat, with its point at the centre of the pad and its
        // base 4 beyond the rim, so it cuts right through the edge. Pad and cut share the turn of
        // i * 80, which points the notches in different directions.
        m.add(
          plain('green', (i % 2) * 0.6),
          [
            turned(
              p.move(x, 2, z).turn(0, i * 80, 0),
              [
                [r, 0],
                [r, 2],
              ],
              0.6,
            ),
          ],
          {
            cuts: [
              plate(
                p
                  .move(x, 2, z)
                  .turn(0, i * 80, 0)
                  .turn(90),
                [
                  [0, 0],
                  [r + 4, 6],
                  [r + 4, -6],
                ],
                9,
              ),
            ],
          },
        )
      })
      bloom(13, [PETALS[4]])(m, p.move(20, 9, -12), 0)
    },
  ],
  'mangrove-roots': [
    144,
    96,
    (m) => {
      const arches = lines(-66, 66, 9).flatMap((x, i) => {
        // For a chance between 0 and 1 this lies between -9 and 21, so more roots come forward
        // than go back.
        const z = 30 * (chance(i, 2) - 0.3)
        // The outer roots bend lower: the knee is at 64 for x 0, but at about 41.6 for x 66.
        const knee: Vec = [x * 0.66, 64 - Math.abs(x) * 0.34, z * 0.8]
        // Each root is a chain of three bones that share their end points and the radii there, 4.4
        // and 3.6, so it tapers without a step.
        return [
          bone(VIEW, [0, 76, 0], knee, 6, 4.4),
          bone(VIEW, knee, [x, 22 - Math.abs(x) * 0.1, z], 4.4, 3.6),
          bone(VIEW, [x, 22 - Math.abs(x) * 0.1, z], [x * 1.04, 0, z], 3.6, 2.6),
        ]
      })
      // The trunk begins at 74, just below the 76 where the roots start. It goes in together with
      // them, because melting joins the shapes of one call.
      m.add(BARK, [bone(VIEW, [0, 74, 0], [2, 100, 0], 12, 10), ...arches], { melt: 3 })
    },
  ],
  'mist-tree': [
    136,
    162,
    tree({
      high: 76,
      r: 9,
      crowns: ROUND.map(([x, y, z, r]): Crown => [x, y + 12, z, r * 0.9]),
      leaves: leafy('canvas', 0.6),
      bark: PALE_BARK,
      hang: plain('snow', 0.2),
    }),
  ],
  'mossy-log': [136, 62, log({ moss: MOSS })],
  mushrooms: [
    84,
    72,
    (m) =>
      (
        [
          [-22, 34, 15],
          [10, 50, 21],
          [30, 24, 11],
          [-6, 20, 9],
        ] as const
      ).forEach(([x, y, r], i) => {
        m.add(BONE, [bone(VIEW, [x, 0, i * 4], [x, y, i * 4], r * 0.36, r * 0.26)])
        // The cut box has its top at `y`, which takes away the lower half of the ball and leaves a
        // dome with a flat underside: with y 50 and r 21 it removes 8 to 50. The stalk goes in
        // with its own call, since this cut would remove it.
        m.add(i % 2 ? RED : plain('orange'), [ball(VIEW, [x, y, i * 4], r, r * 0.66, r)], {
          cuts: [box(VIEW, [x, y - r, i * 4], [r + 2, r, r + 2])],
        })
        // Places and sizes are shares of the cap's radius, so the spots grow with the mushroom.
        m.add(
          PETALS[3],
          (
            [
              [-0.4, 0.4],
              [0.3, 0.5],
              [0, 0.28],
            ] as const
          ).map(([u, v], j) =>
            ball(VIEW, [x + u * r, y + v * r, i * 4 + r * (0.7 + j * 0.1)], r * 0.16, r * 0.14, r * 0.1),
          ),
        )
      }),
  ],
  'oak-tree': [144, 158, tree({ high: 58, r: 13, crowns: [...ROUND, [-20, 84, 18, 18]] })],
  orchid: [62, 86, blades(GRASS, 7, 70, 34, { r: 2.4, tip: bloom(11, [PETALS[4], PETALS[2], PETALS[3]]) })],
  'rock-spire': [
    76,
    164,
    rocks(
      SANDSTONE,
      [
        [0, 0, 0, 46, 70, 2],
        [2, 58, 0, 36, 56, -4],
        [0, 104, 0, 26, 44, 5],
        [-20, 0, 12, 28, 36, 8],
      ],
      { edge: 7 },
    ),
  ],
  'rubble-pile': [
    128,
    62,
    rocks(
      ROCK,
      [
        [-34, 0, 0, 38, 28, 12],
        [0, 0, -6, 44, 42, -7],
        [34, 0, 0, 34, 30, 22],
        [-14, 0, 22, 28, 20, -24],
        [18, 0, 22, 26, 18, 15],
        [52, 0, 12, 18, 13, 5],
        [-54, 0, 14, 17, 12, 8],
      ],
      { edge: 4, deep: 5 },
    ),
  ],
  'rune-stone': [74, 112, rune(MOSS, look('glass', { glow: 5.4 }))],
  'sand-dune': [
    164,
    52,
    (m) =>
      m.add(
        look('sand', {
          tone: 0.4,
          // Ripples mostly by height, about 9 units apart. The inner sine shifts them by up to 3
          // radians, some 4.4 units, which makes the lines wavy along x.
          mark: (x, y, z) => 0.9 * Math.sin(0.34 * y * 2 + 0.1 * x + Math.sin(0.07 * x) * 3 + z * 0.1),
        }),
        [ball(VIEW, [-16, 0, 0], 70, 34, 40), ball(VIEW, [44, 0, 8], 48, 20, 34)],
        { melt: 18, cuts: [UNDERGROUND] },
      ),
  ],
  'shack-front': [146, 128, shack],
  'snow-boulder': [
    104,
    78,
    rocks(
      ROCK,
      [
        [0, 0, 0, 74, 46, 3],
        [-34, 0, 14, 30, 22, -8],
      ],
      { edge: 12, cap: SNOW },
    ),
  ],
  snowdrift: [
    152,
    46,
    (m) =>
      m.add(
        SNOW,
        [ball(VIEW, [-20, 0, 0], 62, 30, 34), ball(VIEW, [40, 0, 8], 46, 19, 30), ball(VIEW, [-58, 0, 12], 26, 12, 20)],
        { melt: 14, grain: rough(1.4, 16), cuts: [UNDERGROUND] },
      ),
  ],
  'snowy-pine': [112, 172, conifer({ tiers: 6, wide: 50, skin: DARK_LEAVES, snow: true })],
  'snowy-rock': [
    112,
    104,
    rocks(
      ROCK,
      [
        [0, 0, 0, 50, 78, 6],
        [30, 0, 10, 34, 40, -9],
        [-30, 0, 10, 30, 32, 10],
      ],
      { edge: 4, cap: SNOW, capAt: 0.86 },
    ),
  ],
  'spruce-tree': [112, 172, conifer({ tiers: 6, wide: 50, skin: leafy('green', -0.9) })],
  'stone-cairn': [
    76,
    92,
    rocks(
      ROCK,
      [
        [0, 0, 0, 58, 24, 3],
        [3, 21, 0, 46, 20, -5],
        [-2, 39, 0, 36, 18, 6],
        [2, 55, 0, 26, 15, -7],
        [0, 68, 0, 16, 12, 9],
      ],
      { edge: 8, deep: 4 },
    ),
  ],
  'sunken-anchor': [104, 124, anchor],
  'swamp-tree': [
    148,
    164,
    tree({
      high: 74,
      r: 13,
      crowns: ROUND.map(([x, y, z, r]): Crown => [x * 1.1, y + 8, z, r * 0.86]),
      leaves: DARK_LEAVES,
      hang: plain('moss', 0.9),
    }),
  ],
  'termite-mound': [
    92,
    132,
    (m) =>
      m.add(
        EARTH,
        (
          [
            [0, 0, 110, 24],
            [-22, 4, 66, 17],
            [22, 6, 80, 18],
            [4, 18, 46, 18],
          ] as const
        ).map(([x, z, high, r]) => bone(VIEW, [x, 0, z], [x * 0.7, high, z * 0.4], r, 6)),
        {
          melt: 12,
          grain: rough(3, 9),
          cuts: (
            [
              [-8, 34, 22],
              [14, 56, 16],
              [-2, 78, 14],
            ] as const
          ).map(([x, y, z]) => ball(VIEW, [x, y, z + 3], 3.4, 4.4, 7)),
        },
      ),
  ],
  'the-seat': [88, 148, chairOf(ROCK, RED)],
  'thorn-bush': [98, 78, bush(leafy('moss', -0.6), { thorns: plain('sand', 0.6) })],
  'tree-stump': [86, 62, stump(BARK, plain('sand', 0.2))],
  'tropical-tree': [
    148,
    168,
    (m) => {
      // Eight pieces follow x = 26 * t * t - 10 up to 120. With the first value sliced off, `t` is
      // the end of a piece and i / 8 its start, so each begins where the last one stopped. A piece
      // starts 1.1 thicker than the one below ends, and the small melt keeps these steps visible
      // as rings.
      m.add(
        DRY_WOOD,
        lines(0, 1, 9)
          .slice(1)
          .map((t, i) =>
            bone(VIEW, [26 * (i / 8) ** 2 - 10, i * 15, 0], [26 * t ** 2 - 10, t * 120, 0], 7.4 - i * 0.3, 6 - i * 0.3),
          ),
        { melt: 0.6 },
      )
      // Matches the end of the trunk's curve, where x is 26 - 10 = 16 at height 120. Change the
      // curve and this must follow, or fronds and nuts come loose.
      const top = VIEW.move(16, 122, 0)
      lines(0, 315, 8).forEach((a, i) => {
        const p = top.turn(0, a + 14, 0)
        // The midrib of a frond: it climbs to 26 a little before the middle and droops to about -4
        // at the end.
        const at = (t: number): Vec => [60 * t, 26 * Math.sin(t * 3.3), 0]
        const steps = lines(0, 1, 7)
        // Since `slice` drops the first step, steps[j] is the point before `t`. The pairs of
        // leaflets hang 9 below the rib and narrow from about 13.4 near the trunk to 2.6 at the
        // tip.
        m.add(
          plain('green', (i % 3) * 0.6 - 0.6),
          steps
            .slice(1)
            .flatMap((t, j) => [
              bone(p, at(steps[j] ?? 0), at(t), 3),
              ...both((s) => bone(p, at(t), [at(t)[0] + 7, at(t)[1] - 9, s * 13 * (1.2 - t)], 3, 0.8)),
            ]),
          { melt: 1 },
        )
      })
      m.add(
        plain('leather', -0.6),
        (
          [
            [-6, 8],
            [8, 6],
            [2, 12],
          ] as const
        ).map(([x, z]) => ball(top, [x, -5, z], 6.4)),
      )
    },
  ],
  tumbleweed: [
    78,
    74,
    (m) => {
      // The unequal turns about the three axes keep the 17 hoops from lining up. Radii go round
      // 30, 26, 22 and 18, and the offset from -8 to 8 takes the hoops off a common centre.
      for (let i = 0; i < 17; i++)
        m.add(i % 2 ? DRY_WOOD : STRAW, [
          ring(VIEW.move(0, 34, 0).turn(i * 67, i * 41, i * 23), [0, (i % 5) * 4 - 8, 0], 30 - (i % 4) * 4, 1.5),
        ])
    },
  ],
  'twisted-tree': [
    132,
    148,
    (m) => {
      const { bones, tips } = branching(VIEW.turn(0, 0, 14), { long: 42, r: 13, depth: 3, spread: 96, seed: 11 })
      // Branches and roots go into one call so that they melt into a single trunk. The roots get
      // the same 13 as the branching's radius.
      m.add(barky('boot', -0.4), [...bones, ...roots(VIEW, 13)], { melt: 5 })
      tips.forEach((p, i) => {
        // Here `||` adds leaves at the even tips and skips the odd ones, the reverse of the `&&`
        // used for the cattails.
        i % 2 ||
          m.add(leafy('purple', 0.4), [ball(p, [0, 0, 0], 15, 11, 14)], {
            // The division stretches the noise into clumps, a little flatter in y than in x and z.
            // Taking off 2.6 about centres it if `scatter` runs from 0 to 1, so leaves both swell
            // and recede.
            grain: (x: number, y: number, z: number) => 5 * scatter(x / 8, y / 6, z / 8) - 2.6,
          })
      })
    },
  ],
  wildflowers: [98, 64, blades(GRASS, 19, 44, 74, { tip: bloom(8) })],
  'wind-rock': [
    124,
    104,
    rocks(
      SANDSTONE,
      [
        [0, 0, 0, 34, 46, 3],
        [4, 40, 0, 78, 24, -4],
        [-2, 60, 0, 58, 20, 3],
      ],
      { edge: 9 },
    ),
  ],
  'young-tree': [
    82,
    118,
    tree({
      high: 52,
      r: 5,
      crowns: [
        [0, 88, 0, 25],
        [-14, 74, 8, 17],
        [15, 76, 6, 18],
      ],
      leaves: leafy('green', 0.9),
    }),
  ],
}
/**
 * The position counts: it gives both the number in the picture's name and the last argument of
 * `coral`. Add new ones at the end, or the existing pictures change their names.
 */
const CORALS: readonly (readonly [ramp: string, kind: CoralKind])[] = [
  ['pink', 'branch'],
  ['orange', 'fan'],
  ['purple', 'tube'],
  ['yellow', 'brain'],
  ['red', 'branch'],
  ['blue', 'fan'],
  ['green', 'brain'],
  ['orange', 'tube'],
  ['white', 'branch'],
  ['pink', 'fan'],
]
/**
 * The size of the picture follows from the row: n 4 and high 84 make it 62 wide and 96 high. As
 * with the corals, the position sets the name.
 */
const WEEDS: readonly (readonly [ramp: string, n: number, high: number])[] = [
  ['green', 4, 84],
  ['moss', 6, 62],
  ['canvas', 3, 108],
  ['red', 5, 58],
  ['green', 7, 48],
  ['purple', 4, 76],
  ['yellow', 5, 66],
  ['canvas', 6, 92],
]
/**
 * The lists are numbered from 1, so the first coral is `b-coral-1`. Of two equal names the later
 * would silently win, so a key such as `coral-1` must not be used among the biomes. The `brain`
 * corals get a lower picture, 66 instead of 84.
 */
export const PICTURES: Drawings = Object.fromEntries([
  ...Object.entries(BIOMES).map(([name, size]) => [`b-${name}`, thing(...size)]),
  ...CORALS.map(([ramp, kind], i) => [
    `b-coral-${i + 1}`,
    thing(88, kind === 'brain' ? 66 : 84, coral(ramp, kind, i + 1)),
  ]),
  ...WEEDS.map(([ramp, n, high], i) => [
    `b-seaweed-${i + 1}`,
    thing(n * 11 + 18, high + 12, weed(ramp, n, high, i + 1)),
  ]),
])
