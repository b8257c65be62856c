// What stands on a floor, kind by kind.

import type { FloorThing } from '../../floor/records.ts'
import { ARCADE_KINDS, drawArcadeThing } from '../arcade/things.ts'
import { drawBackRoomThing } from '../back-room/floor.ts'
import { INK } from '../base/colours.ts'
import { type Brush, brushAt, fillEllipse, type Pen } from '../base/pen.ts'
import { drawSprite } from '../base/sprites.ts'
import { drawCentredText } from '../base/text.ts'
import { dealerSprite } from '../people/dealers.ts'
import { seatedFigureSprite, seatedManSprite } from '../people/figures.ts'
import { furnitureSprite } from '../things/furniture.ts'
import type { FloorScene } from './scene.ts'
import {
  drawBaccaratFloorTable,
  drawBlackjackFloorTable,
  drawCrapsFloorTable,
  drawFountain,
  drawRouletteFloorTable,
  drawWheelStand,
} from './tables.ts'

/** `x`, `y`: the thing's upper left corner on the canvas; `bottom`: where it stands. */
interface Spot {
  ctx: Pen
  fill: Brush
  x: number
  y: number
  bottom: number
  scene: FloorScene
}
type Draw = (thing: FloorThing, spot: Spot) => void

const piece =
  (name: (thing: FloorThing) => string, down = -1): Draw =>
  (thing, { ctx, x, bottom }) => {
    const middle = x + thing.w * 8
    fillEllipse(ctx, middle + 1, bottom - 1, thing.w * 8, 2, 'rgba(0,0,0,.26)')
    drawSprite(ctx, furnitureSprite(name(thing)), middle, bottom + down)
  }

/** How long the keys of a chord stay down. */
const CHORD_MS = 1400

const BOTTLES = ['#2e8b3e', '#f0c040', '#9ad1ff', '#d0383a', '#f3e6c8']

const DRAW: Readonly<Record<string, Draw>> = {
  atm: piece(() => 'atm'),
  poker: piece(() => 'poker'),
  plant: piece(() => 'plant'),
  pillar: piece(() => 'pillar'),
  stool: piece(() => 'stool'),
  piano(thing, spot) {
    piece(() => 'piano')(thing, spot)
    const since = spot.scene.now - (spot.scene.pianoAt ?? Number.NEGATIVE_INFINITY)
    if (since > CHORD_MS) return
    // The keys of a chord, one after another from the lowest.
    for (const [note, x] of [4, 8, 13, 17, 22].entries()) if (since > 70 * note) spot.fill('#f0a020', x, 17, 2, 3)
  },
  couch: piece(({ part }) => `couch-${part}`, 0),
  lowtable: piece(() => 'lowtable', -2),
  slot(thing, { ctx, x, bottom, scene }) {
    drawSprite(ctx, furnitureSprite(`slot${thing.use?.denom ?? 1}`), x + 8, bottom - 1)
    // The white bulbs on top of the machine blink in turn: one is yellow, and one is dark.
    const k = Math.floor(scene.now / 130 + 3 * thing.x) % 5
    const fill = brushAt(ctx, x + 4, bottom - 39)
    fill('#fff8d0', 2 * k, 0)
    fill('#8a6420', 2 * ((k + 2) % 5), 0)
  },
  post(thing, { ctx, x, bottom, fill, scene }) {
    const next = scene.floor.things.find(({ kind, x: u, y }) => kind === 'post' && u === thing.x && y === thing.y + 2)
    drawSprite(ctx, furnitureSprite('post'), x + 8, bottom - 1)
    for (let i = 0; next && i < 32; i++) fill('#962227', 8, 2 + i + Math.round(Math.sin((i / 32) * Math.PI)))
  },
  seat({ sitter }, { ctx, x, bottom }) {
    if (sitter !== undefined)
      drawSprite(ctx, seatedManSprite(sitter, false) ?? seatedFigureSprite(sitter, false), x + 8, bottom - 11)
    drawSprite(ctx, furnitureSprite('seat'), x + 8, bottom - 1)
  },
  cage({ staff = 2 }, { ctx, x, y, fill }) {
    drawSprite(ctx, dealerSprite(staff), x + 32, y + 8)
    for (let u = 0; u <= 60; u += 4) if (u < 28 || u > 36) fill('#c9a040', u, -10, 1, 18)
    fill('#f0c040', 0, -11, 64)
    fill('#4a2612', 0, 8, 64, 8)
    fill('#6b3a1f', 0, 8, 64, 2)
    fill('#c9a040', 0, 8, 64)
    drawCentredText(ctx, 'CAGE', x + 32, y - 17, '#ffe7a0')
  },
  window({ staff = 1 }, { ctx, x, y, fill }) {
    drawSprite(ctx, dealerSprite(staff), x + 24, y + 15)
    drawSprite(ctx, dealerSprite(staff + 2), x + 72, y + 15)
    fill('rgba(160,210,255,.25)', 0, 2, 96, 14)
    fill('#c9a040', 0, 2, 96)
    for (const u of [0, 32, 64, 95]) fill('#c9a040', u, 2, 1, 14)
    fill('#4a2612', 0, 16, 96, 12)
    fill('#6b3a1f', 0, 16, 96, 3)
    fill(INK, 30, -7, 36, 8)
    drawCentredText(ctx, 'WAGERS', x + 48, y - 6, '#f0c040')
  },
  fountain: (_, { ctx, x, y, scene }) => drawFountain(ctx, x, y, scene.now),
  blackjack({ staff = 0, use }, { ctx, x, y, fill }) {
    drawBlackjackFloorTable(ctx, x, y, staff, use?.limits ?? [5, 500])
    if (use?.game !== 'together') return
    fill(INK, 5, -11, 38, 9)
    drawCentredText(ctx, 'TOGETHER', x + 24, y - 9, '#f0c040')
  },
  baccarat: ({ staff = 0 }, { ctx, x, y }) => drawBaccaratFloorTable(ctx, x, y, staff),
  roulette: ({ staff = 0, w }, { ctx, x, y, scene }) => drawRouletteFloorTable(ctx, x, y, w, staff, scene.now),
  craps: ({ staff = 0, w }, { ctx, x, y, scene }) => drawCrapsFloorTable(ctx, x, y, w, staff, scene.now),
  moneywheel: ({ w }, { ctx, x, y, scene }) => drawWheelStand(ctx, x, y, w, scene.wheelAngle ?? 0),
  lotto({ w, staff = 2 }, { ctx, x, y, fill }) {
    drawSprite(ctx, dealerSprite(staff), x + w * 8 - 24, y + 8)
    fill('#2a160a', 0, 8, w * 16, 9)
    fill('#6b3a1f', 0, 8, w * 16, 3)
    fill('#c9a040', 0, 8, w * 16)
    for (const u of [6, 15, 24]) {
      fill('#f6f4ef', u, 9, 6, 2)
      fill('#d0383a', u + 1, 9)
    }
    fill(INK, w * 16 - 34, -4, 28, 8)
    drawCentredText(ctx, 'LOTTO', x + w * 16 - 20, y - 3, '#f0c040')
  },
  bar({ staff = 3 }, { ctx, x, y, fill }) {
    fill('#2a160a', 0, -14, 128, 12)
    for (let i = 0; i < 31; i++) {
      const colour = BOTTLES[i % 5] ?? '#2e8b3e'
      fill(colour, 2 + i * 4, -13 + (i % 2), 2, 4)
      fill(colour, 2 + i * 4, -7, 2, 3)
    }
    drawSprite(ctx, dealerSprite(staff), x + 52, y + 15)
    fill('#2a160a', 0, 16, 128, 16)
    fill('#6b3a1f', 0, 16, 128, 6)
    fill('#c9a040', 0, 22, 128)
    for (let u = 2; u < 128; u += 16) fill('#4a2612', u, 24, 12, 6)
    fill('#bfe8ff', 20, 14, 2, 3)
    fill('#f0c040', 90, 13, 2, 4)
  },
}

export function drawFloorThing(ctx: Pen, thing: FloorThing, scene: FloorScene) {
  const x = thing.x * 16 - scene.cx
  const y = thing.y * 16 - scene.cy
  const bottom = y + thing.h * 16
  const draw = DRAW[thing.kind]
  if (draw) draw(thing, { ctx, fill: brushAt(ctx, x, y), x, y, bottom, scene })
  else if (ARCADE_KINDS.has(thing.kind))
    drawArcadeThing(ctx, thing, x, y, bottom, scene.now, scene.ticketWheelAngle ?? 0)
  else drawBackRoomThing(ctx, thing, x, y, bottom)
}
