// The guns; each barrel runs along -z.

import { look, type Model } from '../../solid/model.ts'
import type { Place, Vec } from '../../solid/place.ts'
import { ball, bone, both, box, ring, turned } from '../../solid/shapes.ts'
import { BRASS, DARK, IRON, LIT, OLIVE, ORANGE, RED, STEEL, WOOD } from '../materials.ts'

const BEAM = look('glass', { glow: 5.4 })
const BARREL = look('steel', { gloss: 0.5, tight: 18, tone: -1.4 })

/** What a gun does: just shot, empty, its barrels turned by some degrees, slide or fore grip drawn back. */
export interface GunState {
  /**
   * Read by the crossbow alone, though `gunFrames` sets it for every gun it fires.
   */
  shot?: boolean
  empty?: boolean
  /**
   * In degrees. The six barrels of the minigun are alike, so 60 looks the same as 0, and 30 is the
   * largest visible change.
   */
  spun?: number
  /**
   * Distance along +z, away from the muzzle. The pistol applies it to its slide, the shotgun to
   * its fore grip.
   */
  back?: number
}

export const pistol = (m: Model, p: Place, { back = 0 }: GunState) => {
  // Parts drawn in `s` travel with the slide, parts drawn in `p` stay with the frame. The slide,
  // barrel, sights and hammer use `s`; the grip, the trigger and its guard use `p`.
  const s = p.move(0, 0, back)
  const ribs = [0.6, -0.9, -2.4].flatMap((z) => both((k) => box(s, [k * 2.5, 0.2, z], [0.5, 1.6, 0.4])))
  // The first cut opens a port in the right side, and the brass round added next shows through it.
  // Both are placed in `s`, so they stay together when the slide is drawn back. The ribs are six
  // shallow cuts, three to a side.
  m.add(IRON, [box(s, [0, 0.2, -5.4], [2.3, 2.1, 7.6], 0.7)], {
    cuts: [box(s, [1.7, 2, -6], [1.2, 1.4, 2.4], 0.1), ...ribs],
  })
  m.add(BRASS, [bone(s, [0.9, 1.2, -8], [0.9, 1.2, -4], 0.8)])
  // The bore starts inside the barrel and runs on past its end, from -14 to -18, so that it breaks
  // through the rounded tip. Cut only to -15, it would leave a skin over the muzzle. The other
  // barrels here are bored in the same way.
  m.add(IRON, [bone(s, [0, 0.6, -11], [0, 0.6, -15], 1.9)], { cuts: [bone(s, [0, 0.6, -14], [0, 0.6, -18], 1)] })
  m.add(DARK, [box(s, [0, 2.9, 0.8], [1.9, 0.9, 0.8], 0.2)], { cuts: [box(s, [0, 3.4, 0.8], [0.6, 0.8, 1.4])] })
  m.add(
    LIT,
    both((k) => ball(s, [k * 1.25, 3, 1.7], 0.5)),
  )
  m.add(LIT, [ball(s, [0, 3.4, -13.4], 0.62)])
  m.add(BRASS, [box(p, [0, -2.4, -6.4], [1.9, 1, 7.6], 0.5)])
  m.add(WOOD, [box(p.move(0, -2.6, -0.4).turn(-14), [0, -4.4, 0.2], [1.6, 5, 2.3], 0.8)])
  m.add(IRON, [ring(p.move(0, -5.2, -4.6).turn(0, 0, 90), [0, 0, 0], 2.1, 0.5)])
  m.add(STEEL, [bone(p, [0, -3.4, -4], [0, -5.8, -4.9], 0.45)])
  m.add(STEEL, [box(s.move(0, 1.2, 2.4).turn(20), [0, 0, 0], [0.75, 1.3, 0.8], 0.3)])
}
export const shotgun = (m: Model, p: Place, { back = 0 }: GunState) => {
  m.add(IRON, [bone(p, [0, 1.2, -10], [0, 1.2, -44], 2)], { cuts: [bone(p, [0, 1.2, -42], [0, 1.2, -50], 1.2)] })
  m.add(DARK, [bone(p, [0, -2.4, -10], [0, -2.4, -38], 1.7)])
  const vents = [0, 1, 2].map((i) => box(p, [0, 3.6, -20 - i * 6], [1, 1.4, 2], 0.5))
  m.add(BRASS, [box(p, [0, 1.8, -26], [2.8, 1.9, 10.4], 1.2)], { cuts: vents })
  m.add(LIT, [ball(p, [0, 4, -42.4], 0.9)])
  m.add(IRON, [box(p, [0, -0.4, -5], [2.9, 3.4, 9], 1)], {
    cuts: [box(p, [2.6, 1.8, -6], [1.2, 1.8, 3.4], 0.2), box(p, [0, 3.6, 1.5], [0.9, 0.8, 5])],
  })
  // Four shells in a row on the left side, at z = 1.4, -2.1, -5.6 and -9.1. One turned frame
  // serves both parts of a shell, so the brass stays on the end of the red case.
  for (let i = 0; i < 4; i++) {
    const s = p.move(-3.9, -0.6, 1.4 - i * 3.5).turn(0, 0, 58)
    m.add(RED, [bone(s, [0, -1, 0], [0, 2.6, 0], 1.25)])
    m.add(BRASS, [bone(s, [0, 3, 0], [0, 3.8, 0], 1.4)])
  }
  // `back` is added to the grooves and to the wood alike. Leave it out of one and the grooves
  // would slide along the grip when it is pumped.
  const grip = [0, 1, 2].map((i) => ring(p.move(0, -2.4, back - 22.6 - i * 3.4).turn(90), [0, 0, 0], 3.6, 0.5))
  m.add(WOOD, [bone(p, [0, -2.4, back - 20], [0, -2.4, back - 32], 3.3)], { cuts: grip })
  m.add(WOOD, [box(p.move(0, -2, 5).turn(-24), [0, -3, 1], [1.9, 5, 2.6], 1)])
}
/**
 * Shared by the guns below, so a change here moves the grip of all of them, while their right
 * hands and icons are placed by numbers of their own.
 */
const butt = (m: Model, p: Place, skin = IRON) =>
  m.add(skin, [box(p.move(0, -3, 5).turn(-22), [0, -3, 1], [1.9, 5, 2.6], 1)]) // the pistol grip

export const smg = (m: Model, p: Place) => {
  // a stubby tin box with a fat perforated jacket
  const holes = [0, 1, 2].flatMap((i) =>
    both((s) => bone(p, [s * 1, 3.4, -13 - i * 4], [s * 4, 4.4, -13 - i * 4], 0.9)),
  )
  // Three pairs of holes at z = -13, -17 and -21, leaning outwards from the top of the jacket, and
  // then the bore at the front.
  m.add(BARREL, [bone(p, [0, 0.6, -8], [0, 0.6, -23], 3)], {
    cuts: [...holes, bone(p, [0, 0.6, -22], [0, 0.6, -27], 1.4)],
  })
  m.add(OLIVE, [box(p, [0, 0, -1], [3.4, 3.4, 9], 1.2)], { cuts: [box(p, [3.2, 1.4, -3], [1.2, 1.2, 3.6], 0.2)] })
  m.add(DARK, [box(p, [0, 3.8, 3.6], [1.7, 1, 1], 0.3)], { cuts: [box(p, [0, 4.4, 3.6], [0.6, 1, 2])] })
  m.add(LIT, [ball(p, [0, 4.4, -21], 0.8)])
  m.add(ORANGE, [box(p, [0, 0, -8.6], [3.7, 3.7, 1], 0.8)])
  m.add(IRON, [box(p.move(0, -4, -8).turn(8), [0, -6, 0], [1.6, 8, 2.6], 0.6)])
  m.add(
    STEEL,
    both((s) => bone(p, [s * 2.4, -1.4, 7], [s * 2.4, -2.4, 14], 0.7)),
  )
  butt(m, p)
}
export const rifle = (m: Model, p: Place) => {
  // a long olive rifle with a raised sight
  m.add(BARREL, [bone(p, [0, 0.4, -20], [0, 0.4, -42], 1.5), bone(p, [0, 0.4, -39], [0, 0.4, -43], 2.2)], {
    cuts: [bone(p, [0, 0.4, -42], [0, 0.4, -47], 1)],
  })
  // The five cutters are wider than the guard, 5 against 3.1, so each slot runs right across. They
  // sit high enough to score only its top.
  const ribs = [0, 1, 2, 3, 4].map((i) => box(p, [0, 3.8, -14 - i * 3.4], [5, 0.9, 0.7]))
  m.add(OLIVE, [box(p, [0, 0, -20], [3.1, 3.2, 10], 1.6)], { cuts: ribs })
  m.add(IRON, [box(p, [0, -0.2, -2], [2.7, 3.2, 9], 0.9)], { cuts: [box(p, [2.6, 0.8, -4], [1, 1.2, 3], 0.2)] })
  m.add(DARK, [box(p, [0, 4.6, -3], [1.1, 2, 6], 0.6)], { cuts: [box(p, [0, 3.8, -3], [3, 1, 4])] })
  // Two legs start on either side of the barrel and meet at [0, 6, -34], right below the bright
  // bead.
  m.add(
    DARK,
    both((s) => bone(p, [s * 1.5, 2, -34], [0, 6, -34], 0.6)),
  )
  m.add(LIT, [ball(p, [0, 6.4, -34], 0.8)])
  m.add(ORANGE, [box(p, [0, 0, -10.6], [3.3, 3.4, 0.9], 0.8)])
  m.add(BRASS, [box(p.move(0, -4, -7).turn(18), [0, -5, 0], [1.5, 7, 3], 0.8)])
  m.add(OLIVE, [box(p, [0, -1.4, 14], [2.1, 3.2, 7], 1.2)])
  butt(m, p)
}
export const sniper = (m: Model, p: Place) => {
  // a slim barrel under a long scope
  m.add(BARREL, [bone(p, [0, 0, -18], [0, 0, -50], 1.4), box(p, [0, 0, -49], [2.2, 1.8, 2.4], 0.5)], {
    cuts: [bone(p, [0, 0, -50], [0, 0, -54], 0.9)],
  })
  m.add(WOOD, [box(p, [0, -1.6, -12], [2.7, 2.8, 13], 1.5), box(p, [0, -2.2, 8], [2.4, 3.2, 9], 1.6)], { melt: 1 })
  m.add(IRON, [box(p, [0, 0.8, -2], [2.2, 2, 8], 0.6)])
  // The tube widens at both ends. The cut hollows out the eye end from behind, and the glass added
  // next lies at z = 8.6 inside that opening.
  m.add(
    DARK,
    [
      bone(p, [0, 6, 2], [0, 6, -14], 1.9),
      bone(p, [0, 6, -14], [0, 6, -19], 2.8),
      bone(p, [0, 6, 4], [0, 6, 8], 2.7, 3),
    ],
    { melt: 0.6, cuts: [bone(p, [0, 6, 9], [0, 6, 14], 2.3)] },
  )
  m.add(BEAM, [ball(p, [0, 6, 8.6], 2.3, 2.3, 0.9)])
  m.add(BRASS, [
    ring(p.move(0, 6, 0).turn(90), [0, 0, 0], 2, 0.6),
    ring(p.move(0, 6, -11).turn(90), [0, 0, 0], 2, 0.6),
    ball(p, [0, 8.4, -5], 1.3, 1, 1.3),
  ])
  m.add(STEEL, [bone(p, [2, 1, 1], [5.4, -0.4, 2], 0.7), ball(p, [5.6, -0.6, 2], 1.2)])
  butt(m, p, WOOD)
}
export const minigun = (m: Model, p: Place, { spun = 0 }: GunState) => {
  // six barrels about an axle
  for (let i = 0; i < 6; i++) {
    // The barrels stand 60 degrees apart and `spun` turns them all together. On a circle of radius
    // 3 neighbours are 3 apart, and each is 1.4 thick from its axis, which leaves a gap of 0.2.
    // Thicker barrels would merge.
    const a = ((i * 60 + spun) * Math.PI) / 180
    const x = 3 * Math.cos(a)
    const y = 3 * Math.sin(a)
    m.add(BARREL, [bone(p, [x, y, -8], [x, y, -36], 1.4)], { cuts: [bone(p, [x, y, -36], [x, y, -41], 0.8)] })
  }
  m.add(
    BRASS,
    [-15, -25, -34].map((z) => ring(p.move(0, 0, z).turn(90), [0, 0, 0], 4, 1)),
  )
  // The outline pairs a radius with a place along the axis, and the turn by 90 lays that axis
  // along the barrels: -7 becomes z = -10 and 7 becomes z = 4. The grooves go round the upper half
  // only, from 0 to 180 degrees.
  m.add(
    IRON,
    [
      turned(
        p.move(0, 0, -3).turn(90),
        [
          [5, -7],
          [5.8, -6],
          [5.8, 5],
          [4.4, 7],
        ],
        0.4,
      ),
    ],
    { cuts: [0, 45, 90, 135, 180].map((a) => bone(p.turn(0, 0, a), [6.8, 0, -8], [6.8, 0, 1], 1.2)) },
  )
  m.add(ORANGE, [ball(p, [0, 0, 4], 2.2, 2.2, 1)])
  m.add(ORANGE, [ring(p.move(0, 0, -9).turn(90), [0, 0, 0], 5.2, 1)])
  m.add(OLIVE, [box(p, [7.6, -3, -1], [3, 4.4, 5.4], 1)])
  for (let i = 0; i < 4; i++)
    m.add(BRASS, [bone(p, [7 - i * 0.4, 2 + i * 0.7, -3 + i], [4.6, 2.4 + i * 0.7, -3 + i], 0.8)])
  m.add(DARK, [
    bone(p, [-4, 6.4, -4], [4, 6.4, -4], 1.3),
    ...both((s) => bone(p, [s * 4, 6.4, -4], [s * 4, 3, -4], 1)),
    bone(p, [0, -2, 6], [0, -4, 13], 2),
  ])
  // The grip sits 6 further back than on the other guns, to clear the housing. The minigun's icon
  // matches this with a grip point at z = 13 where most others have 7.
  butt(m, p.move(0, 0, 6))
}
export const rpg = (m: Model, p: Place, { empty }: GunState) => {
  // an olive tube with a red-nosed rocket
  m.add(
    OLIVE,
    [
      turned(
        p.move(0, 0, -7).turn(90),
        [
          [3.4, -19],
          [3.4, 15],
          [4.6, 19],
        ],
        0.3,
      ),
    ],
    { cuts: [bone(p, [0, 0, -25], [0, 0, -32], 2.6), bone(p, [0, 0, 14], [0, 0, 18], 3.2)] },
  )
  m.add(WOOD, [bone(p, [0, 0, 1], [0, 0, -12], 4.1)], {
    cuts: [-1, -4.6, -8.2].map((z) => ring(p.move(0, 0, z).turn(90), [0, 0, 0], 4.6, 0.6)),
  })
  m.add(IRON, [
    ring(p.move(0, 0, -25).turn(90), [0, 0, 0], 3.4, 0.9),
    ring(p.move(0, 0, 8).turn(90), [0, 0, 0], 3.6, 0.9),
  ])
  // Leaving `empty` out counts as loaded, so the icon, which passes an empty state, shows the
  // rocket.
  if (!empty) {
    m.add(OLIVE, [bone(p, [0, 0, -25], [0, 0, -32], 2, 4.4), bone(p, [0, 0, -32], [0, 0, -37], 4.4, 3.6)], {
      melt: 0.6,
    })
    // The red nose starts with radius 3.6 at z = -37, exactly where the olive part ends, so the
    // two colours meet without a step.
    m.add(RED, [bone(p, [0, 0, -37], [0, 0, -44], 3.6, 0.8)])
    m.add(BRASS, [ring(p.move(0, 0, -32.4).turn(90), [0, 0, 0], 4, 0.8)])
  }
  m.add(DARK, [box(p, [-2.6, 5, -8], [0.9, 2.4, 0.8], 0.3), bone(p, [2.4, 4, -18], [2.4, 7, -18], 0.5)])
  m.add(LIT, [ball(p, [2.4, 7.4, -18], 0.8)])
  butt(m, p)
}
export const launcher = (m: Model, p: Place) => {
  // a drum of six rounds behind a wide barrel
  m.add(BARREL, [bone(p, [0, 1.6, -10], [0, 1.6, -28], 3.4)], { cuts: [bone(p, [0, 1.6, -27], [0, 1.6, -34], 2.5)] })
  m.add(ORANGE, [ring(p.move(0, 1.6, -26).turn(90), [0, 0, 0], 3.5, 0.8)])
  // Turning before moving spreads the six frames round the drum, 4.4 from its middle. The other
  // way round, all six would sit in one spot. The extra 30 degrees keep a round from standing
  // straight above the axis.
  const bores = Array.from({ length: 6 }, (_, i) => p.turn(0, 0, i * 60 + 30).move(0, 4.4, 0))
  m.add(
    OLIVE,
    [
      turned(
        p.move(0, 0, -5).turn(90),
        [
          [7, -5.4],
          [7.4, -4.6],
          [7.4, 4.6],
          [7, 5.4],
        ],
        0.5,
      ),
    ],
    { cuts: bores.map((q) => bone(q, [0, 0, 1], [0, 0, 8], 2)) },
  )
  // The brass uses the same frames as the holes and is slightly thinner, 1.8 against 2, so a dark
  // rim remains round each round.
  m.add(
    BRASS,
    bores.map((q) => bone(q, [0, 0, -1], [0, 0, 0.4], 1.8)),
  )
  m.add(DARK, [box(p, [0, 8.4, -6], [1.1, 0.9, 9], 0.5), box(p, [0, -0.4, 4], [2.6, 3.2, 5], 1)])
  m.add(
    LIT,
    both((s) => ball(p, [s * 1.4, 9.6, 2], 0.6)),
  )
  m.add(WOOD, [bone(p, [0, -3.4, -14], [0, -3.4, -25], 2.7)])
  butt(m, p)
}
export const laser = (m: Model, p: Place) => {
  // a glass heart between two rails
  m.add(BEAM, [bone(p, [0, 1, -2], [0, 1, -24], 1.9)])
  // Each window is one box wide enough to pass through both rails, and the glowing rod shows
  // behind it.
  const windows = [-7, -13, -19].map((z) => box(p, [0, 1, z], [6, 1.2, 2], 0.6))
  m.add(
    STEEL,
    both((s) => box(p, [s * 3.2, 1, -14], [1, 2.4, 13], 0.8)),
    { cuts: windows },
  )
  // The rings lie at z = -4, -10, -16 and -22, between the windows at -7, -13 and -19, so they do
  // not cover the openings.
  m.add(
    BRASS,
    [-4, -10, -16, -22].map((z) => ring(p.move(0, 1, z).turn(90), [0, 0, 0], 2.7, 0.8)),
  )
  m.add(IRON, [box(p, [0, 0, 3], [4.2, 3.8, 6], 1.6)], { cuts: [box(p, [0, 4, 3], [1.6, 1, 3], 0.4)] })
  m.add(BEAM, [box(p, [0, 3.4, 3], [1.3, 0.5, 2.6], 0.3)])
  m.add(BRASS, [bone(p, [0, 1, -25], [0, 1, -28], 3, 1.8)], { cuts: [bone(p, [0, 1, -27], [0, 1, -32], 1)] })
  m.add(
    ORANGE,
    both((s) => bone(p, [s * 4.4, -1.4, 4], [s * 3.6, -2, -8], 0.8)),
  )
  butt(m, p)
}
export const crossbow = (m: Model, p: Place, { empty, shot }: GunState) => {
  // a wooden stock, steel limbs, a cord
  m.add(WOOD, [box(p, [0, -0.6, -7], [2, 2, 18], 1), box(p, [0, -1.6, 12], [2.2, 3, 5], 1.4)], {
    melt: 1,
    cuts: [bone(p, [0, 1.7, 8], [0, 1.7, -26], 0.7)],
  })
  // The limbs and the cord both end here, so they stay joined. After a shot the tips spring
  // forward from z = -14 to -17.
  const tip = (s: number): Vec => [s * 17, 0.4, -14 + (shot ? -3 : 0)]
  m.add(
    STEEL,
    both((s) => [bone(p, [0, 0, -23], [s * 9, 0.2, -21.4], 1.5, 1.2), bone(p, [s * 9, 0.2, -21.4], tip(s), 1.2, 0.7)]),
    { melt: 0.8 },
  )
  // The middle of the cord. Loaded, it is drawn back to z = -1, behind the tips at -14, which
  // makes a deep V; shot or empty, it rests at -15, almost in line with them.
  const nut: Vec = [0, 1.8, shot || empty ? -15 : -1]
  m.add(
    look('white', { glow: 4 }),
    both((s) => bone(p, tip(s), nut, 0.45)),
  )
  m.add(BRASS, [box(p, [0, 0, -23], [2.6, 2.6, 1.5], 0.8), box(p, [0, 1.6, 0], [1.3, 1, 1.2], 0.5)])
  // `empty` wins over `shot`: with both set, no bolt is drawn. Otherwise a shot moves the bolt's
  // frame 30 ahead and enlarges it by half, and the shaft, feathers and head follow since all are
  // drawn in that frame.
  if (!empty) {
    // the bolt lies in its groove, or has just left it
    const bolt = p.move(0, 2.4, shot ? -30 : 0).grow(shot ? 1.5 : 1)
    m.add(ORANGE, [
      bone(bolt, [0, 0, -2], [0, 0, -25], 0.7),
      ...both((s) => box(bolt.turn(0, 0, s * 35), [s * 1.3, 0, -4], [1.3, 0.4, 2.4], 0.2)),
    ])
    m.add(STEEL, [bone(bolt, [0, 0, -25], [0, 0, -30], 1.6, 0.2)])
  }
  butt(m, p, WOOD)
}
