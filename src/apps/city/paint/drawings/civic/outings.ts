// Fairs, sports, a zoo and a drive-in cinema.
import { hexRgb, type Rgb } from '../../../map/sprites/colours.ts'
import type { IsoPen, LotPoint, Span } from '../../pen/iso-pen.ts'
import type { CivicDrawings } from '../lot.ts'
import { board, front, ground, YARD_GRASS, YARD_PAVING } from './pieces.ts'

const TILE = Math.hypot(32, 16)
const GAY = ['#d8523f', '#3f7fc0', '#e8b83c', '#3f9a6a', '#8a5fc0'].map(hexRgb)
const gay = (k: number): Rgb => GAY[k % GAY.length] ?? [216, 82, 63]

/** An oval on the ground. */
function ring([u, v]: Span, [ru, rv]: Span, colour: string, pen: IsoPen, z = 0): void {
  const points = Array.from({ length: 24 }, (_, k): LotPoint => {
    const turn = (k / 24) * 2 * Math.PI
    return [u + ru * Math.cos(turn), v + rv * Math.sin(turn), z]
  })
  pen.fill(points, colour)
}

function tent(pen: IsoPen, u: number, v: number, half: number, colour: Rgb): void {
  pen.box([u - half, u + half], [v - half, v + half], [0, 6], hexRgb('#f4ecd8'))
  pen.hip([u - half - 0.04, u + half + 0.04], [v - half - 0.04, v + half + 0.04], 6, 8, colour)
}

/** A Ferris wheel that faces +v. Its radius is in tiles. */
function bigWheel(pen: IsoPen, u: number, v: number, radius: number): void {
  const high = radius * TILE
  const hub = high + 6
  const rim = Array.from({ length: 13 }, (_, k): readonly [number, number, number] => {
    const turn = (k / 12) * 2 * Math.PI
    return [u + radius * Math.cos(turn), v, hub + high * Math.sin(turn)]
  })
  for (const side of [-0.2, 0.2])
    pen.line(
      [
        [u + side, v + 0.06, 0],
        [u, v + 0.06, hub],
      ],
      '#f4f0e4',
      2,
    )
  pen.line(rim, '#f0ece0', 1.5)
  for (const [k, [x, y, z]] of rim.slice(1).entries()) {
    pen.line(
      [
        [u, v, hub],
        [x, y, z],
      ],
      '#c8ccd0',
    )
    pen.box([x - 0.07, x + 0.07], [y - 0.07, y + 0.07], [z - 6, z - 1], gay(k))
  }
}

function carousel(pen: IsoPen, u: number, v: number): void {
  pen.cyl([u, v], 0.42, [0, 3], hexRgb('#b9483a'), hexRgb('#e8d4a0'))
  for (let k = 0; k < 8; k++) {
    const turn = ((k + 0.5) / 8) * 2 * Math.PI
    const x = u + 0.34 * Math.cos(turn)
    const y = v + 0.34 * Math.sin(turn)
    pen.line(
      [
        [x, y, 3],
        [x, y, 14],
      ],
      '#e8c860',
    )
    pen.box([x - 0.05, x + 0.05], [y - 0.03, y + 0.03], [5, 9], k % 2 ? hexRgb('#f8f4ec') : hexRgb('#8a5a3a'))
  }
  pen.cyl([u, v], 0.46, [14, 16], hexRgb('#f4e8c0'))
  pen.hip([u - 0.36, u + 0.36], [v - 0.36, v + 0.36], 16, 11, hexRgb('#d8523f'))
}

/** A fenced piece of ground with two animals on it. */
function enclosure(pen: IsoPen, [left, right]: Span, [back, end]: Span, earth: string, beast: Rgb, tall: number): void {
  ground(pen, [left, right], [back, end], earth)
  const rail = hexRgb('#8a6a48')
  pen.box([left, right], [back, back + 0.03], [0, 4], rail)
  pen.box([left, left + 0.03], [back, end], [0, 4], rail)
  for (const [a, b] of [
    [0.3, 0.35],
    [0.65, 0.6],
  ] as const) {
    const u = left + (right - left) * a
    const v = back + (end - back) * b
    pen.box([u - 0.1, u + 0.1], [v - 0.04, v + 0.04], [0.4 * tall, tall], beast)
    for (const leg of [-0.08, 0.08])
      pen.line(
        [
          [u + leg, v, 0],
          [u + leg, v, 0.4 * tall],
        ],
        '#5a4636',
        1.5,
      )
    pen.box([u + 0.09, u + 0.16], [v - 0.03, v + 0.03], [0.8 * tall, 1.35 * tall], beast)
  }
  pen.box([left, right], [end - 0.03, end], [0, 4], rail)
  pen.box([right - 0.03, right], [back, end], [0, 4], rail)
}

function parked(pen: IsoPen, u: number, v: number, colour: Rgb): void {
  pen.box([u - 0.1, u + 0.1], [v - 0.17, v + 0.17], [1, 5], colour)
  pen.box([u - 0.085, u + 0.085], [v - 0.1, v + 0.08], [5, 8], hexRgb('#33404d'), colour)
}

export const OUTINGS: CivicDrawings = {
  fairground: {
    lift: 70,
    yard: hexRgb('#b89a6a'),
    draw({ pen }) {
      bigWheel(pen, 1.2, 0.7, 0.75)
      for (const k of [0, 1, 2]) tent(pen, 2.6 + 0.5 * k, 0.6 + 0.55 * (k % 2), 0.2, gay(k))
      carousel(pen, 2.7, 2.1)
      for (const k of [0, 1, 2, 3]) tent(pen, 0.5 + 0.75 * k, 3.4, 0.22, gay(k + 2))
      tent(pen, 1, 2.2, 0.5, hexRgb('#c8402f'))
    },
  },
  amusement: {
    lift: 84,
    yard: YARD_PAVING,
    trees: 2,
    draw({ pen }) {
      // The track of a roller coaster: where each point is, and how high.
      const track: LotPoint[] = []
      for (let k = 0; k <= 28; k++) {
        const turn = (k / 28) * 2 * Math.PI
        track.push([2 + 1.7 * Math.cos(turn), 1.25 + 0.95 * Math.sin(turn), 22 + 14 * Math.sin(2.5 * turn + 1)])
      }
      for (const [u, v, z = 0] of track)
        pen.line(
          [
            [u, v, 0],
            [u, v, z],
          ],
          '#e8e4dc',
        )
      pen.line(track, '#c8402f', 2.5)
      bigWheel(pen, 2.9, 2.6, 0.85)
      carousel(pen, 1.1, 3)
      for (const k of [0, 1]) tent(pen, 0.5 + 1.4 * k, 3.65, 0.18, gay(k))
    },
  },
  racetrack: {
    lift: 34,
    yard: YARD_GRASS,
    draw({ pen, w, h, era }) {
      const middle = [w / 2, h / 2 + 0.3] as const
      ring(middle, [1.85, 1.45], '#f4f0e4', pen)
      ring(middle, [1.8, 1.4], era < 2 ? '#b8905f' : '#7a7c80', pen, 0.2)
      ring(middle, [1.3, 0.9], '#f4f0e4', pen, 0.3)
      ring(middle, [1.25, 0.85], '#6c9a45', pen, 0.4)
      for (const step of [0, 1, 2])
        pen.box([0.7, w - 0.7], [0.1 + 0.13 * step, 0.23 + 0.13 * step], [0, 15 - 4 * step], hexRgb('#c9c2b2'))
      ground(pen, [0.65, w - 0.65], [0.05, 0.55], '#a8402f', 24)
      for (const u of [0.7, w / 2, w - 0.7])
        pen.line(
          [
            [u, 0.5, 3],
            [u, 0.5, 24],
          ],
          '#f4f0e4',
          1.5,
        )
    },
  },
  pool: {
    lift: 26,
    yard: hexRgb('#d8d0bc'),
    draw({ pen, w, h, seed }) {
      pen.box([0.2, w - 0.2], [0.15, 0.55], [0, 9], hexRgb('#f4f0e4'))
      front(pen, [0.3, w - 0.3], 0.55, [0, 9], { seed, lit: 0, dark: '#3f7f9a', bright: '#ffffff', many: 5 })
      ground(pen, [0.25, w - 0.25], [0.8, h - 0.2], '#f8f8f4', 0.3)
      ground(pen, [0.32, w - 0.32], [0.87, h - 0.27], '#4aa8d0', 0.6)
      for (const v of [1.1, 1.33, 1.56]) ground(pen, [0.32, w - 0.32], [v, v + 0.025], '#c8ecf6', 0.8)
      pen.line(
        [
          [0.32, 1.3, 0],
          [0.32, 1.3, 9],
        ],
        '#c8ccd0',
        2,
      )
      pen.box([0.25, 0.62], [1.26, 1.34], [8, 9], hexRgb('#f4f4f0'))
    },
  },
  rink: {
    lift: 24,
    yard: YARD_PAVING,
    draw({ pen, w, h, seed }) {
      const rail = hexRgb('#3f6fa8')
      pen.box([0.2, w - 0.2], [0.1, 0.5], [0, 10], hexRgb('#b8c8d4'))
      front(pen, [0.3, w - 0.3], 0.5, [0, 10], { seed, lit: 50, dark: '#44607a', bright: '#ffe49a', many: 4 })
      ground(pen, [0.22, w - 0.22], [0.75, h - 0.2], '#e4f2f8', 0.3)
      for (const u of [0.75, w / 2, w - 0.75]) ground(pen, [u - 0.015, u + 0.015], [0.75, h - 0.2], '#c85a50', 0.5)
      pen.box([0.2, w - 0.2], [0.72, 0.75], [0, 3], rail)
      pen.box([0.19, 0.22], [0.72, h - 0.17], [0, 3], rail)
      pen.box([0.2, w - 0.2], [h - 0.2, h - 0.17], [0, 3], rail)
      pen.box([w - 0.22, w - 0.19], [0.72, h - 0.17], [0, 3], rail)
    },
  },
  zoo: {
    lift: 40,
    yard: YARD_GRASS,
    trees: 6,
    draw({ pen, w, h }) {
      ground(pen, [w / 2 - 0.16, w / 2 + 0.16], [0, h], '#d8cbb0')
      ground(pen, [0.2, w - 0.2], [h / 2 - 0.14, h / 2 + 0.14], '#d8cbb0')
      enclosure(pen, [0.3, 1.7], [0.3, 1.7], '#c9b07a', hexRgb('#e0b050'), 9)
      enclosure(pen, [2.3, 3.7], [0.3, 1.7], '#8fae62', hexRgb('#8f9298'), 11)
      enclosure(pen, [0.3, 1.7], [2.3, 3.5], '#a8b878', hexRgb('#f0ece4'), 7)
      enclosure(pen, [2.3, 3.7], [2.3, 3.5], '#6aa8c0', hexRgb('#3a4450'), 5)
      for (const u of [w / 2 - 0.3, w / 2 + 0.3])
        pen.box([u - 0.06, u + 0.06], [h - 0.2, h - 0.08], [0, 16], hexRgb('#b98a5a'))
      pen.box([w / 2 - 0.36, w / 2 + 0.36], [h - 0.2, h - 0.08], [14, 19], hexRgb('#4f7a4a'))
    },
  },
  drivein: {
    lift: 48,
    yard: hexRgb('#8f8b84'),
    draw({ pen, w, h, seed }) {
      for (const u of [0.7, 2, w - 0.7])
        pen.line(
          [
            [u, 0.3, 0],
            [u, 0.3, 36],
          ],
          '#6a6e72',
          2,
        )
      pen.box([0.5, w - 0.5], [0.3, 0.38], [9, 40], hexRgb('#d8dce0'))
      board(pen, [0.6, w - 0.6], 0.385, [12, 37], '#f8f8f4')
      for (const row of [0, 1])
        for (let k = 0; k < 7; k++)
          if ((k + row + seed) % 4) parked(pen, 0.5 + 0.5 * k, 1.25 + 0.75 * row, gay(k * 3 + row))
      pen.box([w / 2 - 0.3, w / 2 + 0.3], [h - 0.5, h - 0.15], [0, 9], hexRgb('#e0a8a0'))
    },
  },
}
