// Pools, ice and bowling: small places to play.

import { block, board, porch, snap } from '../kit/houses.ts'
import { pairs } from '../kit/lists.ts'
import type { Skin } from '../kit/model.ts'
import { gable, hip, panels, rim } from '../kit/roofs.ts'
import { sign } from '../kit/signs.ts'
import {
  boards,
  brick,
  earth,
  felt,
  hash,
  paint,
  pavers,
  plaster,
  pond,
  ribs,
  seams,
  shingle,
  slabs,
  slate,
  soft,
  stripes,
  tiles,
} from '../kit/surfaces.ts'
import { awning, bench, car, fir, hedge, palm, parasol, person, tree } from '../kit/things.ts'
import { band, front, glazing, panes, ribbons } from '../kit/walls.ts'
import { CELLS, type Civic, FAIR, hallOf, life, PAVING, type Spot } from './style.ts'

export const PLAY: Record<string, Civic> = {
  pool(m, era) {
    const deck = [pavers('#cbbd9f'), pavers('#d3c5a8'), slabs('#e6dcc6'), slabs('#e3e0d7')][era] as Skin
    m.ground(deck)
    const look = [
      () => hallOf(m, 0, [0.2, 0.2, 1.7, 0.8], 18, { wall: brick('#b9734f'), roof: slate('#5f7a86') }),
      () => hallOf(m, 1, [0.2, 0.2, 1.75, 0.65], 16, { wall: plaster('#f0e0bc'), roof: tiles('#b9603f') }),
      () => hallOf(m, 2, [0.2, 0.2, 1.75, 0.6], 12, { wall: plaster('#8fd0cc') }),
      () => {
        m.box(
          0.2,
          0.2,
          0,
          1.75,
          0.95,
          16,
          glazing({ deep: '#2f7f94', sky: '#dff3f5', tall: 24, wide: 4, floor: 16, band: 1, lit: 10 }),
        )
        for (let i = 0; i < 8; i++) {
          const a = i / 8
          const b = (i + 1) / 8
          const p = (f: number, y: number): Spot => [0.16 + f * 1.63, y, 16 + 5 * Math.sin(f * 6.28)]
          m.poly([p(a, 0.16), p(b, 0.16), p(b, 1.02), p(a, 1.02)], plaster('#f7f8f6'))
        }
      },
    ][era]
    look?.()
    const y0 = era === 3 ? 1.2 : 0.95
    m.patch(0.3, y0 - 0.05, 1.45, 1.65, paint('#f7f5ee'), 0.4)
    m.patch(0.34, y0, 1.41, 1.61, pond('#3fb0c4'), 0.6)
    for (let i = 1; i < 4; i++)
      m.patch(
        0.36,
        y0 + ((1.61 - y0) * i) / 4,
        1.39,
        y0 + ((1.61 - y0) * i) / 4 + 0.014,
        stripes('#e05a48', '#f7f5ee', 1.6),
        0.8,
      )
    for (const [x, y, i] of [
      [0.6, y0 + 0.1, 1],
      [1.0, y0 + 0.3, 2],
      [1.24, y0 + 0.16, 3],
      [0.8, 1.5, 4],
    ] as const)
      m.ball(x, y, 1.2, 1.2, paint(['#e8b896', '#8d5b3e', '#c98f68', '#f0cdb0'][i - 1] ?? ''))
    if (era > 1) {
      m.box(1.5, 1.2, 0, 1.56, 1.26, 18, paint('#fbf8ee'))
      m.box(1.2, 1.2, 14, 1.56, 1.26, 15, paint('#5fb3ae'))
    }
    const hues = ['#c9a23c', '#c9413a', '#e8785f', '#3f9c8c']
    for (const [x, y] of pairs([1.7, 1.3, 1.7, 1.7, 0.5, 1.82])) parasol(m, x, y, hues[era])
    for (let i = 0; i < 5; i++)
      m.patch(0.7 + i * 0.16, 1.76, 0.77 + i * 0.16, 1.9, stripes(FAIR[i % 5] ?? '', '#f7f5ee', 1.4), 0.8)
    for (let i = 0; i < 6; i++)
      person(m, 0.3 + hash(i, era) * 1.4, 1.68 + hash(i, era, 2) * 0.2, Math.max(2, era), i * 3)
    if (era === 2) palm(m, 1.84, 0.9, 28, 2)
    else tree(m, 1.86, 0.9, 20, 'lime', 2)
    hedge(m, 0.08, 1.94, 1.94, 1.94, 2.6)
  },

  rink(m, era) {
    m.ground(era === 0 ? undefined : PAVING[era])
    if (era === 0) {
      m.tube(1, 1, 44, 0, 0.3, earth('#d3dae0'), { sides: 11 })
      m.tube(0.95, 1.15, 37, 0, 0.4, earth('#dfe5ea'), { sides: 26 })
      m.tube(
        0.95,
        1.15,
        35,
        0,
        0.6,
        (s, t, o) => {
          paint(soft(s / 6, t / 6, 2) > 0.6 ? '#d3e6ee' : '#bcd6e2')(s, t, o)
        },
        { sides: 26 },
      )
      const w = boards('#a9453a')
      block(m, snap([0.4, 0.12, 0.95, 0.42]), 0, 10, w, (long) => [
        panes({ long, wide: 3, gap: 3, first: 4, high: 4, lit: 60, frame: '#fbf6ea' }),
      ])
      gable(m, snap([0.4, 0.12, 0.95, 0.42]), 10, 8, 'x', shingle('#e6edf2'), w)
      fir(m, 0.14, 0.5, 30, 1, 0.4)
      fir(m, 1.8, 0.4, 34, 2, 0.4)
      fir(m, 1.84, 1.5, 26, 3, 0.4)
      bench(m, 0.5, 1.9)
    } else if (era === 1) {
      const w = boards('#e9d9b4')
      const r = snap([0.2, 0.25, 1.7, 1.35])
      block(m, r, 0, 14, w, (long, side) => [
        panes({ long, wide: 5, gap: 2, first: 3, high: 8, frame: '#8a3a34', lit: 40, seed: side }),
      ])
      hip(m, r, 14, 15, tiles('#5f8a7a'), {
        cut: 0.7,
        top: glazing({ deep: '#5f8a96', sky: '#e3f0f2', tall: 30, lit: 0 }),
      })
      sign(m, 'SKATE', 0.9375, 1.4375, 13, { board: '#8a3a34', ink: '#ffe08a' })
      awning(m, 'left', 0.7, 1.2, 1.35, 10, stripes('#8a3a34', '#f7ead0', 2), 0.16)
    } else {
      const hue = era === 2 ? '#5fb3ae' : '#4f8fb8'
      const r = snap([0.2, 0.25, 1.7, 1.4])
      block(m, r, 0, 13, plaster('#f3f4f1'), (long, side) => [
        ribbons({ long, first: 1.6, high: 6.6, bar: 5, lit: 40, seed: side }),
        band(9.4, 11, hue),
      ])
      for (let i = 0; i < 10; i++) {
        const a = (i / 10) * Math.PI
        const b = ((i + 1) / 10) * Math.PI
        const p = (t: number, x: number): Spot => [
          x,
          0.825 + Math.cos(t) * 0.6,
          13 + Math.sin(t) * (era === 2 ? 14 : 10),
        ]
        m.poly([p(a, 0.16), p(b, 0.16), p(b, 1.74), p(a, 1.74)], seams(era === 2 ? '#dfe6e6' : '#c9dbe3'))
        m.poly([p(a, 1.7), p(b, 1.7), [1.7, 0.825, 13]], paint(hue))
      }
      sign(m, 'SKATE', 0.9375, 1.625, 11, { posts: 11, board: era === 2 ? '#2e8f92' : '#35689a', ink: '#ffffff' })
      car(m, 0.5, 1.72, era, 1, 'y')
      car(m, 0.8, 1.72, era, 2, 'y')
    }
    const crowd =
      era === 0
        ? pairs([0.7, 0.9, 1.0, 1.1, 1.2, 0.8, 0.8, 1.4, 1.1, 1.5, 1.4, 1.2, 0.5, 1.2])
        : pairs([1.1, 1.66, 1.26, 1.74, 1.4, 1.68, 1.5, 1.8])
    for (const [i, [x, y]] of crowd.entries()) person(m, x, y, era, i * 5 + 1)
    if (era) life(m, era, pairs([0.12, 1.84, 1.86, 1.8, 1.86, 0.9]), [])
  },

  bowling(m, era) {
    m.ground(PAVING[era])
    const r = snap([0.2, 0.25, 1.7, 1.3])
    const pin = (x: number, y: number, z: number, k: number) => {
      const white = paint('#fbf8f0')
      m.tube(x, y, 2.2 * k, z, z + 5 * k, white, { to: 2.6 * k, sides: 12 })
      m.tube(x, y, 2.6 * k, z + 5 * k, z + 9 * k, white, { to: 1.1 * k, sides: 12 })
      m.tube(x, y, 1.2 * k, z + 8.4 * k, z + 9.6 * k, paint('#d8382f'), { sides: 12 })
      m.ball(x, y, z + 11 * k, 1.6 * k, white)
    }
    if (era === 0) {
      const w = boards('#8fa58a')
      block(m, r, 0, 15, w, (long, side) => [
        panes({ long, wide: 3, gap: 4, first: 5, high: 6, frame: '#fbf6ea', lit: 40, seed: side }),
        side === 1 ? front({ long, high: 8, frame: '#fbf6ea', seed: 4, glow: 0.8 }) : undefined,
      ])
      gable(m, r, 15, 11, 'x', shingle('#7a5a46'), w)
      m.box(0.2, 1.3, 9, 1.7, 1.34, 24, w)
      board(m, 'left', 0.4, 1.5, 1.34, 13, 21, '#7a3b30', '#ffe9b8', 0.6)
      porch(m, 'left', 0.2, 1.7, 1.34, shingle('#7a5a46'), { high: 8, rail: false, deep: 0.16 })
    } else {
      const w = [undefined, brick('#b5623f'), plaster('#f5e2a4'), ribs('#3b4358')][era] as Skin
      const hue = ['', '#2f5d4b', '#e8785f', '#d95a9c'][era] ?? ''
      block(m, r, 0, era === 1 ? 22 : 15, w, (long, side) => [
        front({ long, high: 8, frame: era === 3 ? '#55d6e8' : '#fbf8ee', seed: side + era, glow: 0.8 }),
        era === 1 ? panes({ long, wide: 4, gap: 3, first: 12, high: 6, frame: '#f0dfbb' }) : band(11, 13, hue),
      ])
      rim(m, r, era === 1 ? 22.2 : 15.2, 2, paint(era === 3 ? '#d95a9c' : '#fbf8ee'), felt('#cbc8be'))
      sign(m, 'BOWL', 0.75, 1.3125, era === 1 ? 23 : 16, { board: hue, posts: 2 })
      if (era === 3) panels(m, [0.3, 0.35, 1.1, 1.1], 15, CELLS)
    }
    pin(1.42, 1.1, era === 0 ? 26 : era === 1 ? 24 : 17, era === 0 ? 1 : 1.9)
    car(m, 0.4, 1.7, era, 0, era ? 'y' : 'x')
    if (era) car(m, 0.7, 1.72, era, 3, 'y')
    life(m, era, pairs([0.1, 1.5, 1.86, 1.8]), pairs([1.0, 1.66, 1.14, 1.74, 1.36, 1.68]))
  },
}
