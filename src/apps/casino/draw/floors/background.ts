// The parts of a floor that never move, painted once: ground, walls, carpets, decoration, stage, and the plinths under
// rows of machines.

import { type CasinoFloor, FLOOR_COLS, FLOOR_ROWS, type Ground, machineRows } from '../../floor/records.ts'
import { arcadeCarpet } from '../arcade/carpet.ts'
import { layerInSteps } from '../base/layers.ts'
import { fillPixels, type Pen } from '../base/pen.ts'
import { TILE_SIZE } from '../base/sprites.ts'
import { boards, carpet, drawRunner, marble, wallFace, wallTop } from '../things/tiles.ts'
import { paintDecor } from './decor.ts'

const GROUNDS: Readonly<Record<Ground, () => HTMLCanvasElement>> = {
  arcade: arcadeCarpet,
  marble,
  wood: boards,
  blue: () => carpet(true),
  carpet: () => carpet(false),
}

/** Covers these tiles with a picture that repeats, counted from the floor's upper left corner. */
function cover(ctx: Pen, picture: HTMLCanvasElement, col: number, row: number, cols: number, rows: number) {
  const pattern = ctx.createPattern(picture, 'repeat')
  if (!pattern) return
  ctx.fillStyle = pattern
  ctx.fillRect(col * TILE_SIZE, row * TILE_SIZE, cols * TILE_SIZE, rows * TILE_SIZE)
}

function paintGround(ctx: Pen, floor: CasinoFloor) {
  // The walls are one tile wide. At the back, their upper edge and their face show.
  cover(ctx, wallTop(), 0, 0, FLOOR_COLS, FLOOR_ROWS)
  cover(ctx, wallFace(), 1, 1, FLOOR_COLS - 2, 1)
  cover(ctx, GROUNDS[floor.ground](), 1, 2, FLOOR_COLS - 2, FLOOR_ROWS - 3)
}

function paintRest(ctx: Pen, floor: CasinoFloor) {
  for (const [x, y, w, h, style] of floor.runners) drawRunner(ctx, x * 16, y * 16, w * 16, h * 16, style)
  fillPixels(ctx, 'rgba(0,0,0,.22)', 16, 32, 448, 3)
  paintDecor(ctx, floor)
  const stage = floor.things.find(({ kind }) => kind === 'stage')
  if (stage) {
    const x = stage.x * 16
    const y = stage.y * 16
    const w = stage.w * 16
    fillPixels(ctx, '#2a160a', x, y + 3, w, 64)
    fillPixels(ctx, '#6b3a1f', x, y, w, 64)
    for (let line = 3; line < 64; line += 4) fillPixels(ctx, '#5a2e16', x, y + line, w)
    fillPixels(ctx, '#c9a040', x, y + 63, w)
  }
  for (const { x, y, w, kind } of machineRows(floor)) {
    const bottom = (y + 1) * 16
    fillPixels(ctx, '#1a0a12', x * 16, bottom - 4, w * 16, 4)
    fillPixels(ctx, '#c9a040', x * 16, bottom - 4, w * 16)
    fillPixels(ctx, 'rgba(0,0,0,.32)', x * 16, bottom, w * 16, 3)
    // The machines' screens shine on the floor in front of them.
    const light = kind === 'poker' ? '110,150,255' : '255,190,90'
    for (let row = 0; row < 13; row++)
      fillPixels(ctx, `rgba(${light},${0.16 * (1 - row / 13)})`, x * 16 + row, bottom + 3 + row, w * 16 - 2 * row)
  }
}

/**
 * Returns the background of a floor. The first call paints the ground and the walls, the second one everything else.
 */
export const floorBackground = (floor: CasinoFloor): HTMLCanvasElement =>
  layerInSteps(`floor ${floor.n}`, FLOOR_COLS * TILE_SIZE, FLOOR_ROWS * TILE_SIZE, () => [
    (ctx) => paintGround(ctx, floor),
    (ctx) => paintRest(ctx, floor),
  ])
