// What hangs on the walls: elevator, doors, the lounge's window, boards and signs.

import type { FloorThing } from '../../floor/records.ts'
import { drawArcadeThing } from '../arcade/things.ts'
import { drawBackRoomThing } from '../back-room/floor.ts'
import { INK } from '../base/colours.ts'
import { type Brush, brushAt, type Pen } from '../base/pen.ts'
import { drawText, textWidth } from '../base/text.ts'
import type { FloorScene } from './scene.ts'

type Draw = (fill: Brush, thing: FloorThing, scene: FloorScene, ctx: Pen, x: number, y: number) => void

const elevator: Draw = (fill, _, { doorsOpen, floor, now }, ctx, x, y) => {
  fill('#8a6a2a', 0, -8, 32, 24)
  fill('#c9a040', 1, -7, 30, 22)
  fill('#2a1a10', 3, -3, 26, 19)
  fill('#ffd9a0', 4, -2, 24, 17)
  fill('#e8b878', 4, 10, 24, 5)
  const wide = Math.round(12 * (1 - doorsOpen))
  fill('#9aa3ad', 4, -2, wide, 17)
  fill('#9aa3ad', 28 - wide, -2, wide, 17)
  if (doorsOpen < 1 && wide) {
    fill('#7d8590', 3 + wide, -2, 1, 17)
    fill('#7d8590', 28 - wide, -2, 1, 17)
  }
  fill(INK, 11, -8, 10, 7)
  drawText(ctx, String(floor.n), x + 15, y - 7, '#ff6a5a')
  fill('#c9a040', 34, 4, 3, 5)
  fill(Math.floor(now / 600) % 2 ? '#ffe7a0' : '#ff6a5a', 35, 5)
}

const view: Draw = (fill, { w }, { now }, _, x, y) => {
  const wide = w * 16
  fill('#c9a040', 0, -12, wide, 26)
  fill('#0a1028', 2, -10, wide - 4, 22)
  fill('#1a2a5a', 2, 4, wide - 4, 8)
  fill('#f6f4ef', wide - 18, -7, 3, 3)
  for (let i = 0; i < 14; i++) {
    const left = 4 + ((37 * i) % (wide - 14))
    const high = 6 + ((13 * i) % 12)
    const across = 6 + ((7 * i) % 6)
    fill(i % 2 ? '#1c2444' : '#141a34', left, 12 - high, across, high)
    for (let v = 13 - high; v < 11; v += 3)
      for (let u = left + 1; u < left + across - 1; u += 2) {
        const px = x + u
        const py = y + v
        if ((7 * px + 3 * py + i) % 5 < 2 || (Math.floor(now / 900) + px + py) % 23 === 0) fill('#ffe7a0', u, v)
      }
  }
  for (const part of [1 / 3, 2 / 3]) fill('#c9a040', Math.floor(wide * part), -10, 1, 22)
}

const doors: Draw = (fill) => {
  fill('#c9a040', 0, 0, 64, 16)
  for (let i = 0; i < 4; i++) {
    fill('#7fb8e8', 2 + 16 * i, 2, 12, 12)
    fill('#bfe8ff', 4 + 16 * i, 3, 3, 10)
    fill('#8a6a2a', i % 2 ? 3 + 16 * i : 12 + 16 * i, 7, 1, 3)
  }
}

const board: Draw = (fill, { id, w }, { race, track, chainFails, now }, ctx, x, y) => {
  const wide = w * 16
  fill('#5d6670', 0, -12, wide, 27)
  fill('#05060a', 2, -10, wide - 4, 23)
  if (id === 'board-odds') {
    const why = chainFails ? "CAN'T REACH THE CHAIN" : 'WAITING FOR THE CHAIN'
    if (!race) drawText(ctx, why, x + 6, y - 1, '#f0c040')
    for (const [i, { name, odds, silks }] of (race ?? []).entries()) {
      const left = 4 + (i < 4 ? 0 : wide / 2)
      const top = -9 + 6 * (i % 4)
      fill(silks, left, top, 4, 5)
      drawText(ctx, `${name.toUpperCase().slice(0, 12)} ${odds}`, x + left + 6, y + top, '#f0c040')
    }
    return
  }
  fill('#8a5a34', 6, -8, wide - 12, 19)
  fill('#2e8b3e', 11, -4, wide - 22, 11)
  fill('#f6f4ef', wide - 18, 7, 1, 4)
  const left = 6
  const right = wide - 6
  const top = -8
  const lap = 2 * (wide - 16) + 30
  const t = (now / 1000) % 30
  for (const [i, { silks }] of (race ?? []).entries()) {
    const way = Math.min(1, track?.[i] ?? (t / 30 + 0.012 * i) % 1) * lap
    const side = wide - 16
    const [u, v] =
      way < side
        ? [left + 2 + way, top + 16]
        : way < side + 15
          ? [right - 2, top + 16 - (way - side)]
          : way < 2 * side + 15
            ? [right - 2 - (way - side - 15), top + 1]
            : [left + 2, top + 1 + (way - 2 * side - 15)]
    fill(silks, Math.round(u), Math.round(v), 2, 2)
  }
}

const lottoBoard: Draw = (fill, { w }, { lottoBalls = [], now }, ctx, x, y) => {
  const wide = w * 16
  fill('#5d6670', 0, -14, wide, 29)
  fill('#05060a', 2, -12, wide - 4, 25)
  const title = 'VELMORA LOTTO'
  drawText(ctx, title, x + Math.round((wide - textWidth(title)) / 2), y - 11, '#f0c040')
  const lit = new Set(lottoBalls)
  for (let n = 1; n <= 80; n++) {
    const col = (n - 1) % 10
    const row = Math.floor((n - 1) / 10)
    const isWhite = (Math.floor(now / 400) + n) % 7 === 0
    fill(lit.has(n) ? (isWhite ? '#ffffff' : '#ff8a1a') : '#2a1a10', 5 + col * 12, -4 + row * 2, 9)
  }
}

const DRAW: Readonly<Record<string, Draw>> = { elevator, view, doors, board, lottoboard: lottoBoard }

export function drawWallThing(ctx: Pen, thing: FloorThing, scene: FloorScene) {
  const x = thing.x * 16 - scene.cx
  const y = thing.y * 16 - scene.cy
  const draw = DRAW[thing.kind]
  if (draw) draw(brushAt(ctx, x, y), thing, scene, ctx, x, y)
  else if (thing.kind === 'arcadesign') drawArcadeThing(ctx, thing, x, y, y + 16, scene.now, 0)
  else drawBackRoomThing(ctx, thing, x, y, y + 16)
}
