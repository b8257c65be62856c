// The parts of a floor that never move, painted once: ground, walls, carpets, decoration, stage, and the plinths under rows of machines.

import { type CasinoFloor, FLOOR_COLS, FLOOR_ROWS, type Ground, isWallTile, machineRows } from '../../floor/records.ts'
import { arcadeCarpetTile } from '../arcade/carpet.ts'
import { fillPixels, type Pen } from '../base/pen.ts'
import { TILE_SIZE } from '../base/sprites.ts'
import { carpetTile, drawRunner, marbleTile, wallFaceTile, wallTopTile, woodTile } from '../things/tiles.ts'
import { paintDecor } from './decor.ts'

const GROUNDS: Readonly<Record<Ground, (col: number, row: number) => HTMLCanvasElement>> = {
  arcade: arcadeCarpetTile,
  marble: (col, row) => marbleTile(7 * col + 3 * row, (col + row) % 2 === 1),
  wood: woodTile,
  blue: (col, row) => carpetTile(true, col, row),
  carpet: (col, row) => carpetTile(false, col, row),
}

function tileAt(ground: Ground, col: number, row: number) {
  if (!isWallTile(col, row)) return GROUNDS[ground](col, row)
  const isFace = row + 1 < FLOOR_ROWS && !isWallTile(col, row + 1)
  return isFace ? wallFaceTile() : wallTopTile()
}

function paint(ctx: Pen, floor: CasinoFloor) {
  for (let row = 0; row < FLOOR_ROWS; row++)
    for (let col = 0; col < FLOOR_COLS; col++)
      ctx.drawImage(tileAt(floor.ground, col, row), col * TILE_SIZE, row * TILE_SIZE)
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

/** Paints the background of a floor. The hall keeps it for as long as the casino is open. */
export function floorBackground(floor: CasinoFloor): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = FLOOR_COLS * TILE_SIZE
  canvas.height = FLOOR_ROWS * TILE_SIZE
  const ctx = canvas.getContext('2d')
  if (ctx) {
    ctx.imageSmoothingEnabled = false
    paint(ctx, floor)
  }
  return canvas
}
