// The arcade's things on the floor: machines with their moving lights, the ticket wheel, the prize counter, the sign.

import type { FloorThing } from '../../floor/records.ts'
import { type ArcadeName, arcadeColour, ARCADE_COLOURS as C } from '../base/colours.ts'
import { brushAt, fillEllipse, type Pen } from '../base/pen.ts'
import { arcadeCanvas, drawSprite } from '../base/sprites.ts'
import { drawText, textWidth } from '../base/text.ts'
import { dealerSprite } from '../people/dealers.ts'
import { marqueeLights } from './lights.ts'
import { MACHINES } from './machines.ts'
import { ticketWheelSprite } from './ticket-wheel.ts'

export const ARCADE_KINDS = new Set([...Object.keys(MACHINES), 'ticketwheel', 'prizecounter', 'arcadesign'])
const TOYS: readonly ArcadeName[] = ['pink', 'teal', 'gold', 'vyk', 'blueL', 'greenL', 'purple', 'red']
const SIGN: readonly ArcadeName[] = ['pink', 'teal', 'gold', 'green', 'vyk', 'blueL']

function ticketWheel(ctx: Pen, x: number, bottom: number, angle: number) {
  const cx = x + 24
  const fill = brushAt(ctx, cx, bottom)
  fill('rgba(0,0,0,.3)', -14, -1, 28, 2)
  fill(C.ink, -13, -7, 26, 7)
  fill(C.purpleD, -12, -6, 24, 5)
  fill(C.purple, -12, -6, 24, 2)
  fill(C.steelD, -2, -30, 4, 24)
  fill(C.steelL, -2, -30, 1, 24)
  const wheel = ticketWheelSprite(19)
  ctx.save()
  ctx.translate(cx, bottom - 30)
  ctx.rotate(angle)
  ctx.drawImage(wheel, -20, -20)
  ctx.restore()
  fill(C.ink, -3, -54, 6, 6)
  fill(C.red, -2, -53, 4, 4)
  fill(C.redL, -2, -53, 2)
  fill(C.red, -1, -49, 2, 3)
}

const counterBack = (w: number) =>
  arcadeCanvas(`prizecounter${w}`, w, 58, (ctx) => {
    const fill = brushAt(ctx)
    fill(C.ink, 0, 0, w, 42)
    fill(arcadeColour(2, 0, 2), 1, 1, w - 2, 40)
    for (let x = 4; x < w; x += 8) fill(arcadeColour(3, 0, 3), x, 1, 4, 40)
    for (const y of [22, 33]) {
      fill(C.wood, 1, y, w - 2, 2)
      fill(C.woodD, 1, y + 2, w - 2)
      for (let i = 0; i * 7 + 8 < w; i++) {
        const colour = C[TOYS[(i * 3 + y) % 8] ?? 'pink']
        const x = 4 + i * 7
        fill(colour, x, y - 4, 4, 4)
        fill('rgba(255,255,255,.4)', x, y - 4, 4)
        if (i % 3 === 0) {
          fill(C.vyk, x, y - 5)
          fill(C.vyk, x + 3, y - 5)
        }
      }
    }
  })

function prizeCounter(ctx: Pen, { w: tiles, staff = 1 }: FloorThing, x: number, bottom: number, now: number) {
  const w = tiles * 16
  const top = bottom - 58
  ctx.drawImage(counterBack(w), x, top)
  const title = 'PRIZES'
  const wide = textWidth(title, 2) + 12
  const left = x + Math.round((w - wide) / 2)
  const fill = brushAt(ctx, x, top)
  brushAt(ctx, left, top)(C.ink, -1, 0, wide + 2, 16)
  brushAt(ctx, left, top)(C.pinkD, 0, 1, wide, 14)
  drawText(ctx, title, left + 6, top + 3, C.goldL, 2)
  marqueeLights(ctx, { x: left - 1, y: top, w: wide, h: 14 }, now, 160)
  drawSprite(ctx, dealerSprite(staff), x + w / 2 - 16, top + 44)
  // The counter's front is glass, with more to win behind it.
  fill(C.ink, 0, 41, w, 17)
  fill(C.woodL, 1, 42, w - 2)
  fill(C.wood, 1, 43, w - 2, 2)
  fill(C.blueD, 1, 46, w - 2, 9)
  for (let i = 0; i * 9 + 8 < w; i++) {
    fill(C[TOYS[(i * 5 + 2) % 8] ?? 'pink'], 4 + i * 9, 49, 5, 5)
    fill(C.white, 4 + i * 9, 49)
  }
  fill('rgba(190,230,255,.22)', 1, 46, w - 2, 9)
  for (let u = 0; u <= w - 2; u += 32) fill(C.steelL, Math.min(u, w - 2), 45, 2, 11)
  fill(C.woodD, 1, 55, w - 2, 2)
}

function arcadeSign(ctx: Pen, { w: tiles }: FloorThing, x: number, bottom: number, now: number) {
  const w = tiles * 16
  const top = bottom - 28
  const fill = brushAt(ctx, x, top)
  fill(C.ink, 0, 0, w, 28)
  fill(C.night, 2, 2, w - 4, 24)
  marqueeLights(ctx, { x: x + 1, y: top + 1, w: w - 4, h: 24 }, now, 140)
  const left = x + Math.round((w - textWidth('ARCADE', 3)) / 2)
  for (const [i, letter] of [...'ARCADE'].entries()) {
    const isDark = (Math.floor(now / 420) + i) % 7 === 0
    drawText(ctx, letter, left + 12 * i + 1, top + 8, C.black, 3)
    drawText(ctx, letter, left + 12 * i, top + 7, isDark ? arcadeColour(2, 1, 3) : C[SIGN[i] ?? 'pink'], 3)
  }
}

/** `x` is the left edge of the thing, and `bottom` is the line on which it stands. */
export function drawArcadeThing(
  ctx: Pen,
  thing: FloorThing,
  x: number,
  _top: number,
  bottom: number,
  now: number,
  wheelAngle: number,
) {
  const machine = MACHINES[thing.kind]
  if (machine) {
    const { w, h, paint, light } = machine
    fillEllipse(ctx, x + w / 2, bottom, w / 2, 1, 'rgba(0,0,0,.3)')
    ctx.drawImage(arcadeCanvas(`floor-${thing.kind}`, w, h, paint), x, bottom - h)
    light(brushAt(ctx, x, bottom - h), now, thing.x)
  } else if (thing.kind === 'ticketwheel') ticketWheel(ctx, x, bottom, wheelAngle)
  else if (thing.kind === 'prizecounter') prizeCounter(ctx, thing, x, bottom, now)
  else arcadeSign(ctx, thing, x, bottom, now)
}
