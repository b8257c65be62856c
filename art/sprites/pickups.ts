// What the player picks up; each thing fills its rectangle.
import { type Build, look, type Model, type Part } from '../solid/model.ts'
import { type Place, WORLD } from '../solid/place.ts'
import { ball, bone, both, box, plate, ring, turned } from '../solid/shapes.ts'
import type { Drawing, Drawings } from './drawing.ts'
import { BLACK, BRASS, DARK, IRON, LEATHER, ORANGE, RED, STEEL, WOOD } from './materials.ts'
import { ammoBullets, can, cell, clip, rocket, round, shellBox, tin } from './pickups/ammo.ts'
import { BOOSTS, boostSpeed, medkit, star } from './pickups/boosts.ts'
import { coin, genesis, rig, scroll, tablet, treasure, vyk } from './pickups/finds.ts'
import { backpack, flashlight, goggles, hazmat, key, stimpack, vest } from './pickups/gear.ts'
import { BLUE, FRONT, GOLD, GREEN, SIDE, TIN, YELLOW } from './pickups/materials.ts'

const thing = (w: number, h: number, build: Build): Drawing => ({ w, h, scale: 1, near: 200, fit: true, build })
const many =
  (make: Part, places: readonly (readonly [number, number, number?])[]): Build =>
  (m) => {
    for (const [x, z, turn = 0] of places) make(m, SIDE.move(x, 0, z).turn(0, turn, 0))
  }
export const PICTURES: Drawings = {
  'ammo-belt': thing(118, 74, (m) => {
    for (let i = 0; i < 9; i++)
      round(
        m,
        WORLD.turn(20)
          .move((i - 4) * 13, 8 - 0.9 * (i - 4) ** 2, 0)
          .turn(0, 0, (4 - i) * 5),
        44,
        5.4,
      )
  }),
  'ammo-bolts': thing(96, 90, (m) => {
    for (let i = 0; i < 5; i++) {
      const p = FRONT.turn(0, 0, (i - 2) * 9)
      m.add(WOOD, [bone(p, [0, 14, i * 2], [0, 80, i * 2], 2.2)])
      m.add(STEEL, [bone(p, [0, 80, i * 2], [0, 96, i * 2], 4.4, 0.5)])
      m.add(
        ORANGE,
        both((s) =>
          plate(
            p.move(0, 0, i * 2),
            [
              [0, 2],
              [s * 7, -2],
              [s * 7, 16],
              [0, 22],
            ],
            0.8,
          ),
        ),
      )
    }
    m.add(LEATHER, [box(FRONT, [0, 38, 4], [15, 4, 8], 3)])
  }),
  'ammo-box': thing(96, 78, (m) => tin(m, SIDE, [40, 20, 22])),
  'ammo-bullets': thing(102, 90, ammoBullets),
  'ammo-cells': thing(
    92,
    84,
    many(cell, [
      [-22, -6],
      [0, -10],
      [22, -6],
      [-11, 10],
      [11, 10],
    ]),
  ),
  'ammo-crate': thing(118, 96, (m) => {
    m.add(
      WOOD,
      [10, 26, 42].map((y) => box(SIDE, [0, y, 0], [46, 7, 28], 1.4)),
    )
    m.add(
      IRON,
      both((s) => box(SIDE, [s * 36, 26, 0], [4.4, 25, 29.4], 1)),
    )
    clip(m, SIDE.move(0, 40, 8), 5, 14, 36, 6)
    m.add(YELLOW, [plate(SIDE.move(0, 26, 29), star(4, 12, 5), 1.6)])
  }),
  'ammo-fuel': thing(78, 96, (m) => can(m, FRONT, RED)),
  'ammo-minigun': thing(124, 86, (m) => {
    tin(m, SIDE, [32, 20, 20], YELLOW)
    for (let i = 0; i < 8; i++)
      round(
        m,
        SIDE.move(-36 - i * 1.4 + (i > 4 ? (i - 4) * 12 : 0), 40 - i * 6 + (i > 4 ? (i - 4) * 5 : 0), 14).turn(
          0,
          0,
          78,
        ),
        30,
        4.6,
      )
  }),
  'ammo-rifle': thing(90, 94, (m: Model) =>
    both((s) => {
      const p = FRONT.move(s * 19, 0, s * 6).turn(0, 0, s * -8)
      m.add(s < 0 ? IRON : DARK, [box(p, [0, 34, 0], [12, 34, 8], 3)], {
        cuts: [20, 32, 44].map((y) => box(p, [0, y, 8.4], [8, 2.4, 1.6])),
      })
      round(m, p.move(0, 64, 0), 24, 4.4)
      m.add(ORANGE, [box(p, [0, 8, 0], [12.6, 4, 8.6], 1.4)])
    }),
  ),
  'ammo-rockets': thing(
    92,
    112,
    many(rocket, [
      [-16, -4, 10],
      [18, 4, 40],
    ]),
  ),
  'ammo-rounds': thing(104, 72, (m: Model) =>
    (
      [
        [-30, -4],
        [0, -8],
        [30, -4],
        [-15, 14],
        [15, 14],
      ] as const
    ).forEach(([x, z]) => {
      round(m, SIDE.move(x, 0, z), 44, 12, RED, TIN)
    }),
  ),
  'ammo-shells': thing(96, 82, (m) => shellBox(m, SIDE)),
  'shells-2': thing(66, 68, (m: Model) =>
    (
      [
        [-14, 0],
        [8, 6],
        [20, -10],
      ] as const
    ).forEach(([x, z], i) => {
      round(m, SIDE.move(x, 0, z).turn(0, 0, i === 2 ? -70 : 0), 46, 9, RED)
    }),
  ),
  'cells-2': thing(
    62,
    76,
    many(cell, [
      [-12, 0],
      [14, 4],
    ]),
  ),
  grenades: thing(104, 78, (m: Model) =>
    (
      [
        [-26, -4],
        [26, -4],
        [0, 12],
      ] as const
    ).forEach(([x, z]) => {
      const p = SIDE.move(x, 0, z)
      m.add(
        TIN,
        [
          turned(
            p,
            [
              [14, 0],
              [17, 4],
              [17, 32],
              [13, 38],
            ],
            2,
          ),
        ],
        { cuts: [10, 20, 30].map((y) => ring(p, [0, y, 0], 19.4, 2)) },
      )
      m.add(ORANGE, [
        turned(
          p,
          [
            [18, 13],
            [18, 21],
          ],
          0.6,
        ),
      ])
      m.add(BRASS, [
        turned(
          p,
          [
            [8, 39],
            [6, 48],
          ],
          1,
        ),
        box(p.turn(0, 0, 12), [-12, 36, 0], [1.8, 14, 4], 1),
      ])
      m.add(STEEL, [ring(p.move(11, 48, 0).turn(90, 30, 0), [0, 0, 0], 6, 1.5)])
    }),
  ),
  rockets: thing(
    120,
    108,
    many(rocket, [
      [-32, -6, 10],
      [0, 4, 40],
      [32, -6, 70],
    ]),
  ),
  tanks: thing(88, 112, (m) => {
    both((s) => {
      m.add(s < 0 ? RED : ORANGE, [bone(FRONT, [s * 18, 20, 0], [s * 18, 74, 0], 16.4)])
      m.add(STEEL, [
        ring(FRONT, [s * 18, 24, 0], 15.6, 2),
        ring(FRONT, [s * 18, 68, 0], 15.6, 2),
        turned(
          FRONT.move(s * 18, 88, 0),
          [
            [5, 0],
            [5, 10],
          ],
          1,
        ),
      ])
    })
    m.add(BRASS, [bone(FRONT, [-18, 98, 0], [18, 98, 0], 3), ball(FRONT, [0, 99, 0], 6)])
  }),
  'boost-speed': thing(154, 127, boostSpeed),
  ...Object.fromEntries(Object.entries(BOOSTS).map(([id, build]) => [`boost-${id}`, thing(132, 127, build)])),
  medkit: thing(106, 92, (m) => medkit(m, WORLD.turn(20).turn(0, -20))),
  'medkit-big': thing(140, 112, (m) => {
    medkit(m, WORLD.turn(20).turn(0, -20))
    m.add(
      GREEN,
      both((s) => box(WORLD.turn(20).turn(0, -20), [s * 46, 24, 0], [8, 20, 12], 4)),
    )
  }),
  stimpack: thing(84, 78, stimpack),
  backpack: thing(92, 108, backpack),
  goggles: thing(108, 66, goggles),
  hazmat: thing(98, 168, hazmat),
  armor: thing(
    92,
    94,
    vest(STEEL, (m: Model, p: Place) => {
      m.add(ORANGE, [box(p, [0, -24, 9], [31, 5, 9], 2)])
      m.add(GOLD, [plate(p.move(0, 2, 16), star(5, 12, 5), 2.4, 4, 0.6)])
    }),
  ),
  vest: thing(
    88,
    94,
    vest(look('blue', { tone: -1.2, fill: 0.2 }), (m: Model, p: Place) => {
      m.add(
        BLACK,
        both((s) => [box(p, [s * 14, -16, 15], [10, 10, 4], 2), box(p, [s * 14, 6, 14], [9, 7, 4], 2)]),
      )
      m.add(STEEL, [box(p, [0, -2, 16.4], [1, 32, 1])])
    }),
  ),
  flashlight: thing(96, 66, flashlight),
  key: thing(72, 84, key(STEEL)),
  'key-blue': thing(72, 84, key(BLUE)),
  'key-red': thing(72, 84, key(RED)),
  'key-yellow': thing(72, 84, key(YELLOW)),
  'egg-coin': thing(88, 88, coin),
  'egg-vyk': thing(88, 106, vyk),
  'egg-genesis': thing(124, 124, genesis),
  'egg-rig': thing(126, 118, rig),
  'egg-scroll': thing(92, 88, scroll(BLUE)),
  'egg-tablet': thing(116, 186, tablet),
  scroll: thing(92, 88, scroll(RED)),
  treasure: thing(132, 88, treasure),
}
