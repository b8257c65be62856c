// Power, water and garbage, and the army's base.
import { hexRgb } from '../../../map/sprites/colours.ts'
import type { CivicDrawings } from '../lot.ts'
import { ground, YARD_GRASS, YARD_PAVING } from './pieces.ts'

/**
 * Smoke points are written apart from the drawing, so they must be moved by hand along with their
 * chimneys. They lie 1 or 2 pixels above the chimney's top: the first coal stack ends at 74 and
 * smokes from 76. `paper` is null in the streets, hence the optional calls.
 */
export const SUPPLY: CivicDrawings = {
  coal: {
    lift: 84,
    yard: hexRgb('#77736b'),
    draw({ pen, paper, w, h, era }) {
      // The heap lies behind the hall, so paint it first.
      paper?.coalHeap([0.6, 0.45])
      pen.box([0.2, w - 0.4], [0.9, h - 0.2], [0, 26], hexRgb(era === 0 ? '#8a5a44' : '#7d6a5d'))
      const stack = hexRgb('#b9b3a9')
      pen.cyl([w - 1, 0.6], 0.14, [0, 74], stack)
      pen.cyl([w - 0.5, 1.1], 0.14, [0, 70], stack)
    },
    // These get only the size of the lot, so a chimney that smokes cannot change its place or
    // height with the era.
    smokes: ({ w }) => [
      [w - 1, 0.6, 76],
      [w - 0.5, 1.1, 72],
    ],
  },
  oil: {
    lift: 70,
    yard: hexRgb('#7f7b72'),
    draw({ pen, w, h }) {
      pen.box([1.2, w - 0.2], [1.1, h - 0.2], [0, 22], hexRgb('#9a9c9e'))
      // The far tank comes first. With a radius of 0.32 they cover v from 0.38 to 1.02 and from
      // 1.58 to 2.22, and end at u = 0.92, clear of the hall that starts at 1.2.
      for (const v of [0.7, 1.9]) pen.cyl([0.6, v], 0.32, [0, 14], hexRgb('#d9d6cf'))
      pen.cyl([w - 0.6, 0.6], 0.12, [0, 60], hexRgb('#a8a49c'))
    },
    smokes: ({ w }) => [[w - 0.6, 0.6, 62]],
  },
  gas: {
    lift: 46,
    yard: hexRgb('#8f8b82'),
    draw({ pen, w, h }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 18], hexRgb('#c4c8cc'))
      // The chimney starts on the roof at 18. The lone smoke point is fixed at the same (0.5,
      // 0.5).
      pen.cyl([0.5, 0.5], 0.1, [18, 38], hexRgb('#9a9ea4'))
    },
    smokes: () => [[0.5, 0.5, 39]],
  },
  nuclear: {
    lift: 74,
    yard: hexRgb('#9a978e'),
    draw({ pen, paper, w, h }) {
      pen.box([1.6, w - 0.4], [2.4, h - 0.4], [0, 18], hexRgb('#d8d6d0'))
      // The dome rests on the ground and covers u from 0.4 to 1.6, so it just touches the hall.
      // Its place is fixed and it reaches v = 3.6, so the lot has to be at least that deep.
      pen.dome([1, 3], 0.6, 0, hexRgb('#e2e0da'))
      paper?.coolingTower([2.6, 1])
      paper?.coolingTower([1.1, 1.1])
    },
    // What rises from the towers is steam, not smoke.
    smokes: () => [],
  },
  wind: { lift: 72, yard: YARD_GRASS, draw: ({ paper }) => paper?.windmill([0.5, 0.5]) },
  solar: {
    lift: 12,
    yard: hexRgb('#b9b48a'),
    draw({ pen, w, h }) {
      // As many rows as fit, 0.55 apart, and at least one on a shallow lot. For h = 2, 1.7 / 0.55
      // gives 3 rows, at 0.25, 0.8 and 1.35. If more than one fits, the last ends at 0.55 * rows,
      // which is at least 0.3 short of the front.
      const rows = Math.max(1, Math.floor((h - 0.3) / 0.55))
      for (let k = 0; k < rows; k++) {
        const low = 0.25 + 0.55 * k
        const high = 0.55 + 0.55 * k
        pen.fill(
          [
            [0.2, low, 2],
            [w - 0.2, low, 2],
            [w - 0.2, high, 6],
            [0.2, high, 6],
          ],
          '#2f4f7f',
        )
      }
    },
  },
  pump: {
    lift: 24,
    yard: YARD_PAVING,
    draw({ pen }) {
      pen.box([0.2, 0.75], [0.25, 0.8], [0, 10], hexRgb('#b8b0a0'))
      pen.cyl([0.55, 0.4], 0.14, [0, 16], hexRgb('#5f8fbf'))
    },
  },
  tower: {
    lift: 50,
    yard: YARD_PAVING,
    draw({ pen, paper }) {
      // The legs are 30 pixels high, and the tank starts at 30 to rest on them. Change both
      // together.
      paper?.legs([0.5, 0.5])
      pen.cyl([0.5, 0.5], 0.2, [30, 44], hexRgb('#7fa8c8'))
    },
  },
  incinerator: {
    lift: 64,
    yard: hexRgb('#8a857a'),
    draw({ pen, w, h }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 18], hexRgb('#8c7f74'))
      pen.cyl([w - 0.5, 0.5], 0.12, [18, 56], hexRgb('#a49a8e'))
    },
    smokes: ({ w }) => [[w - 0.5, 0.5, 58]],
  },
  recycling: {
    lift: 30,
    yard: YARD_PAVING,
    draw({ pen, w, h }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 16], hexRgb('#5f9a6a'))
      pen.box([0.3, 0.9], [h - 0.8, h - 0.3], [0, 6], hexRgb('#3f6fbf'))
    },
  },
  base: {
    lift: 50,
    yard: hexRgb('#a39a7c'),
    draw({ pen, w, h, seed }) {
      const wall = hexRgb('#a8ad8c')
      const roof = hexRgb('#5d6648')
      // The barracks are drawn from back to front, so the nearer one covers the farther. They fill
      // v from 0.25 to 0.75 and from 1.05 to 1.55.
      for (const v of [0.25, 1.05]) {
        pen.box([0.3, 1.9], [v, v + 0.5], [0, 9], wall)
        // With `lit` at 0 no pane glows, and `bright` is passed just because the pen asks for it.
        const panes = { seed, lit: 0, dark: 'rgba(40,46,40,.8)', bright: '#fff2b0' } as const
        pen.windows({ side: 'S', along: [0.4, 1.8], at: v + 0.5, up: [0, 9], many: 4, ...panes })
        pen.gable([0.25, 1.95], [v - 0.05, v + 0.55], 9, 6, 'u', roof, wall)
      }
      ground(pen, [0.3, w - 0.3], [1.9, h - 0.3], '#8d8670')
      for (const u of [0.7, 1.3, 1.9]) {
        pen.box([u - 0.14, u + 0.14], [2.1, 2.5], [1, 5], hexRgb('#66704c'))
        pen.box([u - 0.09, u + 0.09], [2.16, 2.36], [5, 8], hexRgb('#58613f'))
      }
      const post = hexRgb('#7a6448')
      for (const [u, v] of [
        [2.3, 0.4],
        [2.6, 0.4],
        [2.3, 0.7],
        [2.6, 0.7],
      ] as const)
        pen.box([u - 0.02, u + 0.02], [v - 0.02, v + 0.02], [0, 26], post)
      // The cabin sits on the posts at 26 and juts out beyond them. Posts, cabin and roof share
      // fixed places, so move them as one.
      pen.box([2.22, 2.68], [0.32, 0.78], [26, 33], wall)
      pen.hip([2.17, 2.73], [0.27, 0.83], 33, 6, roof)
      pen.line(
        [
          [2.6, 2.6, 0],
          [2.6, 2.6, 30],
        ],
        '#e8e4d8',
        1.5,
      )
      // The flag hangs from the pole at v = 2.6 and runs back to 2.3, where it is one pixel lower,
      // so it seems to droop.
      pen.fill(
        [
          [2.6, 2.6, 29],
          [2.6, 2.3, 28],
          [2.6, 2.3, 22],
          [2.6, 2.6, 23],
        ],
        '#c0392b',
      )
    },
  },
}
