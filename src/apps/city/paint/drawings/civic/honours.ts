// Rewards and landmarks.
import { hexRgb } from '../../../map/sprites/colours.ts'
import type { CivicDrawings } from '../lot.ts'
import { columns, front, ground, YARD_GRASS, YARD_PAVING, YARD_SQUARE } from './pieces.ts'

export const HONOURS: CivicDrawings = {
  mayor: {
    lift: 36,
    yard: YARD_GRASS,
    trees: 2,
    draw({ pen, w, h }) {
      pen.box([0.4, w - 0.4], [0.4, h - 0.5], [0, 16], hexRgb('#f2ece0'))
      const panes = { seed: 3, lit: 30, dark: 'rgba(40,52,64,.8)', bright: '#f6e7a0' }
      front(pen, [0.5, w - 0.5], h - 0.5, [0, 16], panes)
      pen.hip([0.35, w - 0.35], [0.35, h - 0.45], 16, 10, hexRgb('#5a5f66'))
    },
  },
  statue: {
    lift: 30,
    yard: YARD_SQUARE,
    draw({ pen, paper }) {
      pen.box([0.35, 0.65], [0.35, 0.65], [0, 8], hexRgb('#bdb6a8'))
      paper?.bronze([0.5, 0.5], 8)
    },
  },
  courthouse: {
    lift: 60,
    yard: YARD_PAVING,
    draw({ pen, w, h }) {
      pen.box([0.3, w - 0.3], [0.3, h - 0.3], [0, 24], hexRgb('#e8e2d4'))
      columns(pen, [0.45, w - 0.45], h - 0.3, 21, 8, '#fbf8f0')
      pen.dome([w / 2, h / 2], 0.75, 24, hexRgb('#b8b0a0'))
    },
  },
  stadium: { lift: 34, yard: YARD_PAVING, draw: ({ paper, w, h }) => paper?.bowl([w / 2, h / 2]) },
  concert: {
    lift: 50,
    yard: YARD_PAVING,
    draw({ pen, paper, w, h }) {
      pen.box([0.3, w - 0.3], [0.3, h - 0.3], [0, 24], hexRgb('#d8d0c0'))
      paper?.shells([w / 2, h / 2], 24)
    },
  },
  depot: {
    lift: 40,
    yard: hexRgb('#a39d8f'),
    draw({ pen, w, h }) {
      for (const v of [h - 0.6, h - 0.35])
        pen.line(
          [
            [0, v],
            [w, v],
          ],
          '#4a3a2a',
          2,
        )
      const wall = hexRgb('#b8664a')
      pen.box([0.3, w - 0.3], [0.3, 1.5], [0, 16], wall)
      pen.gable([0.25, w - 0.25], [0.25, 1.55], 16, 9, 'u', hexRgb('#4f5358'), wall)
      ground(pen, [0.3, w - 0.3], [1.7, 2.2], '#6b5a48', 9)
    },
  },
  airport: {
    lift: 52,
    yard: hexRgb('#7f9a5a'),
    draw({ pen, w, h }) {
      ground(pen, [0.2, w - 0.2], [h - 1.6, h - 0.6], '#4a4c50')
      for (let k = 0; k < 8; k++) ground(pen, [0.5 + 0.7 * k, 0.8 + 0.7 * k], [h - 1.13, h - 1.07], '#e8e8e0')
      pen.box([0.4, 3.2], [0.3, 1.6], [0, 14], hexRgb('#d8dadc'))
      pen.box([4, 4.5], [0.4, 0.9], [0, 36], hexRgb('#c8ccd0'))
      pen.box([3.9, 4.6], [0.3, 1], [36, 42], hexRgb('#4f7a9a'))
    },
  },
  campus: {
    lift: 56,
    yard: YARD_GRASS,
    trees: 4,
    draw({ pen, w, h }) {
      pen.box([0.3, 1.8], [0.3, 1.8], [0, 40], hexRgb('#8fb4cf'))
      pen.box([2.2, w - 0.3], [0.4, 1.6], [0, 28], hexRgb('#b5cfe0'))
      pen.box([0.4, 1.7], [2.3, h - 0.3], [0, 24], hexRgb('#a8c4d8'))
    },
  },
}
