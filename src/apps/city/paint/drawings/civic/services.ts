// Safety, health and learning.
import { hexRgb } from '../../../map/sprites/colours.ts'
import type { CivicDrawings } from '../lot.ts'
import { board, byEra, columns, front, YARD_GRASS, YARD_PAVING } from './pieces.ts'

const POLICE = byEra('#8f9fbf', '#8a98b8', '#c8ccd8', '#9fb4d0')
const SCHOOL = byEra('#c87a54', '#b8664a', '#d8c8a0', '#e0d6c8')

export const SERVICES: CivicDrawings = {
  police: {
    lift: 34,
    yard: YARD_PAVING,
    draw({ pen, w, h, era, seed }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 20], POLICE[era])
      const panes = { seed, lit: 20, dark: 'rgba(30,40,60,.8)', bright: '#f2e08a' }
      front(pen, [0.3, w - 0.3], h - 0.2, [0, 20], panes)
      pen.box([w / 2 - 0.15, w / 2 + 0.15], [h / 2 - 0.15, h / 2 + 0.15], [20, 23], hexRgb('#3a5fd0'))
    },
  },
  fire: {
    lift: 44,
    yard: YARD_PAVING,
    draw({ pen, w, h }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 18], hexRgb('#b5483a'))
      for (const u of [0.4, 1]) board(pen, [u, u + 0.4], h - 0.2, [0, 11], '#e8e2d6')
      pen.box([0.2, 0.7], [0.2, 0.7], [18, 36], hexRgb('#a8402f'))
    },
  },
  clinic: {
    lift: 30,
    yard: YARD_PAVING,
    draw({ pen, paper, w, h, seed }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 16], hexRgb('#eef0f2'))
      const panes = { seed, lit: 10, dark: 'rgba(60,80,100,.7)', bright: '#ffffff' }
      front(pen, [0.3, w - 0.3], h - 0.2, [0, 16], panes)
      paper?.redCross([w / 2, h / 2], 16)
    },
  },
  hospital: {
    lift: 60,
    yard: YARD_PAVING,
    draw({ pen, paper, w, h, seed }) {
      pen.box([0.2, w - 0.2], [0.2, h - 0.2], [0, 22], hexRgb('#e8ecef'))
      pen.box([0.5, w - 0.9], [0.5, h - 0.9], [22, 46], hexRgb('#eef1f4'))
      const panes = { seed, lit: 30, dark: 'rgba(50,70,90,.75)', bright: '#fff8d0', many: 5 }
      front(pen, [0.6, w - 0.9], h - 0.9, [22, 46], panes)
      paper?.redCross([w / 2 - 0.2, h / 2 - 0.2], 46)
    },
  },
  school: {
    lift: 40,
    yard: YARD_GRASS,
    draw({ pen, w, h, era, seed }) {
      const wall = SCHOOL[era]
      pen.box([0.2, w - 0.2], [0.3, h - 0.5], [0, 14], wall)
      front(pen, [0.3, w - 0.3], h - 0.5, [0, 14], { seed, lit: 10, dark: 'rgba(40,50,60,.8)', bright: '#ffffff' })
      pen.gable([0.15, w - 0.15], [0.25, h - 0.45], 14, 8, 'u', hexRgb('#5a5f66'), wall)
      pen.box([w - 0.75, w - 0.45], [0.45, 0.75], [14, 26], wall)
    },
  },
  college: {
    lift: 46,
    yard: YARD_GRASS,
    draw({ pen, w, h, seed }) {
      const brick = hexRgb('#b06a4c')
      const roof = hexRgb('#4f5358')
      pen.box([0.2, 1.3], [0.2, h - 0.2], [0, 22], brick)
      pen.gable([0.15, 1.35], [0.15, h - 0.15], 22, 9, 'v', roof, brick)
      pen.box([1.7, w - 0.2], [0.2, 1.3], [0, 22], brick)
      pen.gable([1.65, w - 0.15], [0.15, 1.35], 22, 9, 'u', roof, brick)
      front(pen, [1.8, w - 0.3], 1.3, [0, 22], { seed, lit: 20, dark: 'rgba(40,50,60,.8)', bright: '#fff2b0' })
    },
  },
  library: {
    lift: 34,
    yard: YARD_PAVING,
    draw({ pen, w, h }) {
      const stone = hexRgb('#d9cfb8')
      pen.box([0.25, w - 0.25], [0.25, h - 0.25], [0, 18], stone)
      columns(pen, [0.4, w - 0.4], h - 0.25, 15, 6, '#f4efe4')
      pen.gable([0.2, w - 0.2], [0.2, h - 0.2], 18, 6, 'v', hexRgb('#8a8070'), stone)
    },
  },
  museum: {
    lift: 54,
    yard: YARD_PAVING,
    draw({ pen, w, h }) {
      pen.box([0.25, w - 0.25], [0.25, h - 0.25], [0, 22], hexRgb('#e2d9c4'))
      columns(pen, [0.4, w - 0.4], h - 0.25, 19, 8, '#f8f3e8')
      pen.dome([w / 2, h / 2], 0.7, 22, hexRgb('#6f9a8a'))
    },
  },
}
