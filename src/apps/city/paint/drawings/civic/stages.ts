// Places for shows, games and things to see, and the radio station.
import { hexRgb, shadeRgb } from '../../../map/sprites/colours.ts'
import type { CivicDrawings } from '../lot.ts'
import { board, byEra, columns, front, YARD_GRASS, YARD_PAVING, YARD_SQUARE } from './pieces.ts'

/**
 * One wall colour for each of the four eras, picked with `THEATER[era]`, where index 0 is the
 * 1880s. The three tables below are read the same way.
 */
const THEATER = byEra('#d8b48a', '#e0d2b4', '#e8dcc8', '#c8ccd4')
const DANCEHALL = byEra('#a8603f', '#b4533f', '#e6b8a8', '#5a4f78')
const HALL = byEra('#f0e8d4', '#c8b088', '#d8d4c4', '#d4dce0')
const ARENA = byEra('#9a4436', '#b9b0a0', '#d4d8d8', '#b8c8d4')
/**
 * Unlit panes get a translucent CSS colour instead of an Rgb, so the wall shows through a little.
 * The science and aquarium drawings pass bluer glass of their own.
 */
const DARK = 'rgba(40,50,60,.8)'

/**
 * Places on the lot are in tiles, with v growing towards the front, and heights are in pixels. On
 * the map later shapes cover earlier ones, so a sign has to come after the wall it hangs on. Many
 * edges are measured from w and h, which lets walls stretch with the lot. A building's `lift` has
 * to cover its highest part: a point at height z needs z - 16 * (u + v) pixels, the sum that
 * drawings.test.ts checks.
 */
export const STAGES: CivicDrawings = {
  bandstand: {
    lift: 40,
    yard: YARD_GRASS,
    trees: 2,
    draw({ pen, w, h }) {
      const middle = [w / 2, h / 2] as const
      pen.cyl(middle, 0.48, [0, 4], hexRgb('#e8e0cc'), hexRgb('#c9a878'))
      // The half step puts the posts at 22.5, 67.5 degrees and so on, so none stands on the axis
      // of u or v. Radius 0.42 keeps them on the floor, which reaches 0.48, and they run from its
      // top at 4 to the rim of the roof at 16.
      for (let k = 0; k < 8; k++) {
        const turn = ((k + 0.5) / 8) * 2 * Math.PI
        const u = w / 2 + 0.42 * Math.cos(turn)
        const v = h / 2 + 0.42 * Math.sin(turn)
        pen.line(
          [
            [u, v, 4],
            [u, v, 16],
          ],
          '#f8f4ea',
          1.5,
        )
      }
      pen.cyl(middle, 0.52, [16, 18], hexRgb('#f8f4ea'))
      pen.dome(middle, 0.5, 18, hexRgb('#5f9a84'))
    },
  },
  theater: {
    lift: 52,
    yard: YARD_SQUARE,
    draw({ pen, w, h, era, seed }) {
      const wall = THEATER[era]
      pen.box([0.2, w - 0.2], [0.2, h - 0.4], [0, 24], wall)
      // This block stands on the roof of the main one, so it starts at 24, where that ends. Change
      // both heights together, or it floats or sinks.
      pen.box([0.45, w - 0.45], [0.25, 0.9], [24, 36], shadeRgb(wall, 0.94))
      front(pen, [0.3, w - 0.3], h - 0.4, [9, 24], { seed, lit: 55, dark: DARK, bright: '#ffe49a' })
      columns(pen, [0.3, w - 0.3], h - 0.22, 12, 6, '#fbf8f0')
      pen.box([0.22, w - 0.22], [h - 0.4, h - 0.16], [12, 15], hexRgb('#9a2f38'))
      // The canopy's front face is at h - 0.16, so the sign sits 0.005 in front of it. Moved back
      // past that plane, it would lie inside the canopy.
      board(pen, [0.35, w - 0.35], h - 0.155, [12.6, 14.4], '#ffe9a8')
    },
  },
  dancehall: {
    lift: 42,
    yard: YARD_PAVING,
    draw({ pen, w, h, era, seed }) {
      const wall = DANCEHALL[era]
      pen.box([0.2, w - 0.2], [0.25, h - 0.35], [0, 15], wall)
      front(pen, [0.3, w - 0.3], h - 0.35, [3, 15], { seed, lit: 75, dark: DARK, bright: '#ffcf7a' })
      pen.gable([0.15, w - 0.15], [0.2, h - 0.3], 15, 12, 'u', hexRgb(era < 2 ? '#5a4438' : '#3f4658'), wall)
      board(pen, [w / 2 - 0.14, w / 2 + 0.14], h - 0.34, [0, 8], '#5a2f2a')
      // Nine lamps split the front into eight equal gaps. On a lot 2 wide, lamp 0 is at 0.2, lamp
      // 4 at 1.0 and lamp 8 at 1.8. The colours repeat after three, and the fallback is there for
      // the type checker, as k % 3 stays within the list.
      for (let k = 0; k < 9; k++) {
        const u = 0.2 + (k * (w - 0.4)) / 8
        board(pen, [u - 0.03, u + 0.03], h - 0.29, [14, 16], ['#ffe49a', '#ff9a8a', '#9ad8ff'][k % 3] ?? '#ffe49a')
      }
    },
  },
  hall: {
    lift: 36,
    yard: YARD_GRASS,
    trees: 1,
    draw({ pen, w, h, era, seed }) {
      const wall = HALL[era]
      pen.box([0.3, w - 0.3], [0.25, h - 0.55], [0, 14], wall)
      front(pen, [0.4, w - 0.4], h - 0.55, [1, 14], { seed, lit: 25, dark: DARK, bright: '#f6e7a0', many: 3 })
      pen.gable([0.25, w - 0.25], [0.2, h - 0.5], 14, 10, 'u', hexRgb('#7a4a3a'), wall)
      // The porch starts on the hall's front wall at h - 0.55 and comes forward to h - 0.32. It is
      // drawn after the main roof because it stands in front of that roof's eaves, and its own
      // gable is turned the other way.
      pen.box([w / 2 - 0.25, w / 2 + 0.25], [h - 0.55, h - 0.32], [0, 10], wall)
      pen.gable([w / 2 - 0.29, w / 2 + 0.29], [h - 0.55, h - 0.28], 10, 6, 'v', hexRgb('#7a4a3a'), wall)
      board(pen, [w / 2 - 0.1, w / 2 + 0.1], h - 0.315, [0, 7], '#4a3428')
    },
  },
  arena: {
    lift: 66,
    yard: YARD_PAVING,
    draw({ pen, w, h, era, seed }) {
      const wall = ARENA[era]
      const middle = [w / 2, h / 2] as const
      // In the 1880s, the arena is a plain hall without a dome.
      if (era === 0) {
        // This branch must return, or the round arena would be drawn over the hall. Its roof peaks
        // at 18 + 16 = 34, well below the dome of later eras.
        pen.box([0.2, w - 0.2], [0.3, h - 0.6], [0, 18], wall)
        front(pen, [0.3, w - 0.3], h - 0.6, [3, 18], { seed, lit: 55, dark: DARK, bright: '#ffe49a' })
        pen.gable([0.15, w - 0.15], [0.25, h - 0.55], 18, 16, 'u', hexRgb('#5a6470'), wall)
        return
      }
      // With a radius of 1.2 here and ribs at 1.21, the lot must be at least 2.42 tiles wide and
      // deep.
      pen.cyl(middle, 1.2, [0, 20], wall, shadeRgb(wall, 0.8))
      for (let k = 0; k < 20; k++) {
        const turn = (k / 20) * 2 * Math.PI
        const u = w / 2 + 1.21 * Math.cos(turn)
        const v = h / 2 + 1.21 * Math.sin(turn)
        // A line is not hidden by the wall in front of it, so ribs on the far side are left out.
        // The sum is greatest towards the front corner. Of 20 ribs, 10 pass: k = 7 at 126 degrees
        // gives 0.22 and is drawn, while k = 8 at 144 degrees gives -0.22 and is not.
        if (Math.cos(turn) + Math.sin(turn) > -0.2)
          pen.line(
            [
              [u, v, 0],
              [u, v, 20],
            ],
            '#f4f0e6',
            2,
          )
      }
      pen.dome(middle, 1.1, 20, hexRgb(era < 2 ? '#7a8a80' : '#a4b4bc'))
    },
  },
  bowling: {
    lift: 44,
    yard: YARD_PAVING,
    draw({ pen, w, h, seed }) {
      pen.box([0.2, w - 0.2], [0.25, h - 0.35], [0, 13], hexRgb('#d8b08a'))
      front(pen, [0.3, w - 0.3], h - 0.35, [1, 13], { seed, lit: 60, dark: DARK, bright: '#ffe49a', many: 3 })
      pen.box([0.15, w - 0.15], [h - 0.35, h - 0.2], [10, 13], hexRgb('#3a7a8a'))
      const pin = hexRgb('#f8f4ec')
      // The pin is three cylinders stacked on the roof at 13: body to 24, red neck to 28, head to
      // 32. Each starts where the last ends, so a change to one height moves the next.
      pen.cyl([w - 0.6, h - 0.7], 0.11, [13, 24], pin)
      pen.cyl([w - 0.6, h - 0.7], 0.06, [24, 28], hexRgb('#c0392b'))
      pen.cyl([w - 0.6, h - 0.7], 0.08, [28, 32], pin)
    },
  },
  cinema: {
    lift: 54,
    yard: YARD_PAVING,
    draw({ pen, w, h, era, seed }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.35], [0, 26], hexRgb(era < 2 ? '#c8a078' : '#c4b0b8'))
      // The windows begin at 14, just above the canopy, which fills 9 to 13. The doors below it
      // stop at 8.
      front(pen, [0.35, w - 0.35], h - 0.35, [14, 26], { seed, lit: 30, dark: DARK, bright: '#ffe49a', many: 3 })
      pen.box([0.3, w - 0.3], [h - 0.35, h - 0.08], [9, 13], hexRgb('#a82f38'))
      board(pen, [0.38, w - 0.38], h - 0.075, [9.8, 12.2], '#fff4d0')
      board(pen, [0.45, w - 0.45], h - 0.345, [0, 8], '#3a2c3a')
      // The upright sign rises from the top of the canopy at 13 to 42, which is 16 above the roof.
      // It comes last because it stands in front of the windows.
      pen.box([w / 2 - 0.07, w / 2 + 0.07], [h - 0.35, h - 0.15], [13, 42], hexRgb('#e0b040'))
    },
  },
  radio: {
    lift: 84,
    yard: YARD_GRASS,
    draw({ pen, w, h, seed }) {
      pen.box([0.25, w - 0.25], [0.95, h - 0.25], [0, 14], hexRgb('#d8c8a8'))
      front(pen, [0.35, w - 0.35], h - 0.25, [0, 14], { seed, lit: 40, dark: DARK, bright: '#ffe49a' })
      const u = 0.6
      const v = 0.5
      const legs = [
        [-0.16, -0.16],
        [0.16, -0.16],
        [-0.16, 0.16],
        [0.16, 0.16],
      ] as const
      for (const [a, b] of legs)
        for (let z = 0; z < 70; z += 10) {
          // Both factors shrink the legs' distance from the middle, which would reach zero at
          // height 76. At the foot a leg is 0.16 away, and at 70, where the mast ends, about
          // 0.013. One piece's `high` equals the next one's `low`, so the pieces join. Colours
          // swap every 10 pixels, starting and ending with red.
          const low = 1 - z / 76
          const high = 1 - (z + 10) / 76
          pen.line(
            [
              [u + a * low, v + b * low, z],
              [u + a * high, v + b * high, z + 10],
            ],
            z % 20 ? '#f0f0ec' : '#c8402f',
            1.5,
          )
        }
      pen.box([u - 0.03, u + 0.03], [v - 0.03, v + 0.03], [70, 78], hexRgb('#e05040'))
    },
  },
  arcade: {
    lift: 30,
    yard: YARD_PAVING,
    draw({ pen, w, h, seed }) {
      pen.box([0.14, w - 0.14], [0.14, h - 0.2], [0, 14], hexRgb('#6a4f8a'))
      front(pen, [0.18, w - 0.18], h - 0.2, [0, 9], { seed, lit: 85, dark: DARK, bright: '#8ae0ff', many: 6 })
      // The sign stands above the little roof over the entrance, which ends at 10, and 0.01 in
      // front of the wall.
      board(pen, [0.2, w - 0.2], h - 0.19, [10, 13], '#ffcf4a')
      pen.box([0.1, w - 0.1], [h - 0.2, h - 0.12], [9, 10], hexRgb('#e0508a'))
    },
  },
  science: {
    lift: 58,
    yard: YARD_GRASS,
    trees: 2,
    draw({ pen, w, h, seed }) {
      const wall = hexRgb('#dfe6e8')
      // The main block keeps a fixed depth, from 0.4 to 1.7, while the domed hall and the tower
      // are measured from the front edge. A deeper lot therefore widens the gap between them.
      pen.box([0.3, w - 0.3], [0.4, 1.7], [0, 20], wall)
      front(pen, [0.4, w - 0.4], 1.7, [0, 20], {
        seed,
        lit: 35,
        dark: 'rgba(40,70,100,.7)',
        bright: '#fff2b0',
        many: 6,
      })
      pen.cyl([w - 1, h - 0.95], 0.62, [0, 10], hexRgb('#c4d0d4'))
      pen.dome([w - 1, h - 0.95], 0.6, 10, hexRgb('#7f9fc0'))
      pen.box([0.5, 0.58], [h - 0.8, h - 0.72], [0, 34], hexRgb('#f4f4f0'))
      // The roof juts out 0.08 beyond the tower on each side and peaks at 34 + 10 = 44.
      pen.hip([0.42, 0.66], [h - 0.88, h - 0.64], 34, 10, hexRgb('#c8402f'))
    },
  },
  aquarium: {
    lift: 44,
    yard: YARD_SQUARE,
    draw({ pen, w, h, seed }) {
      pen.box([0.3, w - 0.3], [0.3, 1.6], [0, 18], hexRgb('#bcdce4'))
      front(pen, [0.4, w - 0.4], 1.6, [0, 18], {
        seed,
        lit: 45,
        dark: 'rgba(30,90,120,.75)',
        bright: '#a8f0f0',
        many: 5,
      })
      pen.cyl([1, h - 0.85], 0.6, [0, 14], hexRgb('#5fa8c0'), hexRgb('#3f8ab0'))
      pen.cyl([w - 0.7, h - 0.7], 0.36, [0, 4], hexRgb('#e0dccc'), hexRgb('#4f9ac4'))
      pen.gable([0.25, w - 0.25], [0.25, 1.65], 18, 7, 'u', hexRgb('#3f88a4'), hexRgb('#bcdce4'))
    },
  },
}
