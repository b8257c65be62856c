// Parks, playgrounds, a beach and a harbour.
import { hexRgb, type Rgb } from '../../../map/sprites/colours.ts'
import type { IsoPen } from '../../pen/iso-pen.ts'
import type { CivicDrawings } from '../lot.ts'
import { ground, YARD_GRASS, YARD_SAND, YARD_SQUARE } from './pieces.ts'

/** A beach umbrella. */
function umbrella(pen: IsoPen, u: number, v: number, colour: Rgb): void {
  pen.line(
    [
      [u, v, 0],
      [u, v, 9],
    ],
    '#efe6d2',
    1.5,
  )
  pen.hip([u - 0.17, u + 0.17], [v - 0.17, v + 0.17], 8, 3, colour)
}

/** A moored boat, its bow towards +v. */
function boat(pen: IsoPen, u: number, v: number, colour: Rgb, mast: number): void {
  pen.box([u - 0.09, u + 0.09], [v, v + 0.36], [1, 4], colour, hexRgb('#e8dcc0'))
  if (mast) {
    pen.line(
      [
        [u, v + 0.16, 4],
        [u, v + 0.16, mast],
      ],
      '#e8dcc0',
      1,
    )
    pen.fill(
      [
        [u, v + 0.17, mast],
        [u, v + 0.35, 6],
        [u, v + 0.17, 6],
      ],
      '#f6f4ee',
    )
  } else pen.box([u - 0.06, u + 0.06], [v + 0.08, v + 0.2], [4, 7], hexRgb('#f4f2ec'))
}

export const PARKS: CivicDrawings = {
  park: { lift: 34, yard: YARD_GRASS, trees: 2, draw: ({ paper, w, h }) => paper?.bench([0.6 * w, 0.7 * h]) },
  bigpark: {
    lift: 36,
    yard: YARD_GRASS,
    trees: 7,
    draw({ paper, w, h }) {
      paper?.pond([0.45 * w, 0.55 * h], 0.7)
      paper?.paths()
    },
  },
  plaza: { lift: 24, yard: YARD_SQUARE, trees: 2, draw: ({ paper, w, h }) => paper?.fountain([w / 2, h / 2]) },
  playground: {
    lift: 20,
    yard: YARD_SAND,
    draw({ pen }) {
      pen.line(
        [
          [0.3, 0.3, 0],
          [0.3, 0.3, 12],
          [0.7, 0.3, 12],
          [0.7, 0.3, 0],
        ],
        '#c0392b',
        1.5,
      )
      pen.line(
        [
          [0.45, 0.3, 12],
          [0.45, 0.3, 4],
        ],
        '#333333',
      )
      pen.box([0.45, 0.75], [0.55, 0.8], [0, 6], hexRgb('#3567a8'))
    },
  },
  ballfield: {
    lift: 24,
    yard: YARD_GRASS,
    draw({ pen }) {
      pen.fill(
        [
          [1.5, 2.6],
          [2.6, 1.5],
          [1.5, 0.4],
          [0.4, 1.5],
        ],
        '#c9a86a',
      )
      pen.fill(
        [
          [1.5, 2.2],
          [2.2, 1.5],
          [1.5, 0.8],
          [0.8, 1.5],
        ],
        '#6c9a45',
      )
      pen.box([0.1, 0.4], [0.1, 2.9], [0, 8], hexRgb('#9a9ca0'))
      pen.box([0.4, 2.9], [0.1, 0.4], [0, 8], hexRgb('#9a9ca0'))
    },
  },
  garden: {
    lift: 34,
    yard: YARD_GRASS,
    trees: 2,
    draw({ pen, w, h }) {
      ground(pen, [w / 2 - 0.12, w / 2 + 0.12], [0.9, h], '#d8cbb0')
      ground(pen, [0.2, w - 0.2], [1.65, 1.89], '#d8cbb0')
      const beds = ['#d05a78', '#e8c048', '#8a5fc0', '#e08848']
      for (const [k, colour] of beds.entries()) {
        const u = 0.3 + (k % 2) * 1.5
        const v = 1.05 + Math.floor(k / 2) * 1
        ground(pen, [u, u + 0.9], [v, v + 0.45], colour, 1)
        pen.box([u - 0.07, u + 0.97], [v + 0.52, v + 0.6], [0, 4], hexRgb('#3f7434'))
      }
      const glass = hexRgb('#b9dcd8')
      pen.box([0.6, w - 0.6], [0.2, 0.8], [0, 10], glass)
      pen.gable([0.6, w - 0.6], [0.2, 0.8], 10, 9, 'u', hexRgb('#d2ece8'), glass)
      for (let u = 0.8; u < w - 0.6; u += 0.2)
        pen.line(
          [
            [u, 0.81, 0],
            [u, 0.81, 10],
          ],
          '#f4f8f6',
        )
    },
  },
  beach: {
    lift: 22,
    yard: hexRgb('#e2d2a0'),
    draw({ pen, w, h }) {
      ground(pen, [0, w], [h - 0.75, h], '#3f86b4')
      ground(pen, [0, w], [h - 0.83, h - 0.75], '#d9ecf2')
      pen.box([0.25, 0.75], [0.25, 0.7], [0, 10], hexRgb('#f4f0e4'))
      pen.gable([0.2, 0.8], [0.2, 0.75], 10, 5, 'u', hexRgb('#4f93ae'), hexRgb('#f4f0e4'))
      const colours = ['#d8523f', '#3f7fc0', '#e8b83c', '#3f9a6a'].map(hexRgb)
      for (const [k, colour] of colours.entries()) {
        const u = 0.5 + 0.62 * k
        const v = 1.2 + 0.42 * (k % 2)
        ground(pen, [u + 0.2, u + 0.34], [v, v + 0.3], k % 2 ? '#f6f0e0' : '#e88a70', 0.4)
        umbrella(pen, u, v, colour)
      }
      pen.line(
        [
          [w - 0.4, 0.6, 0],
          [w - 0.4, 0.6, 14],
        ],
        '#c0392b',
        2,
      )
      pen.box([w - 0.55, w - 0.25], [0.45, 0.75], [8, 13], hexRgb('#f0e8d4'))
    },
  },
  marina: {
    lift: 34,
    yard: hexRgb('#b8b0a0'),
    draw({ pen, w, h }) {
      ground(pen, [0, w], [1.1, h], '#3a7aa8')
      const wall = hexRgb('#e8e0cc')
      pen.box([0.25, 1.5], [0.2, 0.85], [0, 13], wall)
      front(pen, 1.5)
      pen.gable([0.2, 1.55], [0.15, 0.9], 13, 7, 'u', hexRgb('#46708c'), wall)
      pen.box([0.1, w - 0.1], [1, 1.2], [0, 3], hexRgb('#a5825a'))
      for (const u of [0.5, 1.5, 2.5]) pen.box([u - 0.07, u + 0.07], [1.2, h - 0.25], [1, 3], hexRgb('#a5825a'))
      const hulls = ['#f4f4f0', '#b9483a', '#2f5f8a', '#f4f4f0', '#3f7a6a'].map(hexRgb)
      for (const [k, colour] of hulls.entries())
        boat(pen, 0.75 + 0.5 * (k % 4), 1.45 + 0.75 * Math.floor(k / 4) + 0.1 * (k % 2), colour, k % 2 ? 0 : 24)
    },
  },
}

/** The boathouse's doors. */
function front(pen: IsoPen, end: number): void {
  for (let u = 0.4; u < end - 0.3; u += 0.4)
    pen.fill(
      [
        [u, 0.851, 0],
        [u + 0.26, 0.851, 0],
        [u + 0.26, 0.851, 9],
        [u, 0.851, 9],
      ],
      '#4a6478',
    )
}
