// The back room's booths and the two signs on its wall.

import type { FloorThing } from '../../floor/records.ts'
import { BACK_GAMES, isBackGame } from '../../rules/back-room/guesses.ts'
import { arcadeColour, ARCADE_COLOURS as C } from '../base/colours.ts'
import { type Brush, brushAt, fillEllipse, type Pen } from '../base/pen.ts'
import { drawSprite } from '../base/sprites.ts'
import { drawCentredText, textWidth } from '../base/text.ts'
import { dealerSprite } from '../people/dealers.ts'
import { BACK_FELTS } from './felts.ts'

const PARCHMENT = arcadeColour(7, 6, 4)

/** Returns the text as one line if it fits, or else as two lines of about the same length. */
function splitBalanced(text: string, most: number): readonly string[] {
  if (textWidth(text) <= most) return [text]
  const words = text.split(' ')
  const cuts = words.slice(1).map((_, i) => [words.slice(0, i + 1).join(' '), words.slice(i + 1).join(' ')])
  const uneven = ([a = '', b = '']: readonly string[]) => Math.abs(a.length - b.length)
  return cuts.reduce((best, cut) => (uneven(cut) < uneven(best) ? cut : best), cuts[0] ?? [text])
}

const EMBLEMS: Readonly<Record<string, (fill: Brush, ctx: Pen, x: number, y: number) => void>> = {
  headstails(fill, ctx, x, y) {
    fillEllipse(ctx, x, y, 4, 3, C.ink)
    fillEllipse(ctx, x, y, 3, 2, C.gold)
    fill(C.goldL, -1, -1, 2)
  },
  whichhand(fill) {
    for (const u of [-6, 2]) {
      fill(C.ink, u - 1, -2, 6, 5)
      fill(C.cream, u, -1, 4, 3)
    }
    fill(C.goldL, 3, 0, 2)
  },
  fingers(fill) {
    for (const [i, high] of [3, 4, 5, 4, 3].entries()) fill(C.cream, -6 + i * 3, 2 - high, 2, high)
  },
  picknumber(fill) {
    for (let i = 0; i < 5; i++) fill(i === 3 ? C.goldL : C.cream, -6 + i * 3, -1, 2, 2)
  },
  rps(fill) {
    for (const [i, colour] of [C.steelL, C.white, C.red].entries()) fill(colour, -7 + i * 5, -2, 4, 4)
  },
  war(fill) {
    for (const [u, pip] of [
      [-6, C.red],
      [1, C.ink],
    ] as const) {
      fill(C.white, u, -3, 5, 6)
      fill(pip, u + 2, -1, 1, 2)
    }
  },
}

const boothEmblem = (ctx: Pen, game: string, x: number, y: number) => EMBLEMS[game]?.(brushAt(ctx, x, y), ctx, x, y)

function booth(ctx: Pen, { w, use, staff = 0 }: FloorThing, x: number, bottom: number) {
  const game = use?.game
  if (!isBackGame(game)) return
  const wide = w * 16
  const cx = x + wide / 2
  const [mid, light, dark] = BACK_FELTS[game]
  const fill = brushAt(ctx, x, bottom)
  fill('rgba(0,0,0,.28)', 1, 0, wide, 3)
  const lines = splitBalanced(BACK_GAMES[game].name.toUpperCase(), wide + 8)
  const broad = Math.max(...lines.map((line) => textWidth(line))) + 6
  const high = lines.length * 6 + 4
  const left = Math.round((wide - broad) / 2)
  for (const u of [3, wide - 4]) fill(C.ink, u, -46, 1, 32)
  // The dealer stands a step aside, because the player stands in the middle.
  drawSprite(ctx, dealerSprite(staff), cx - 12, bottom - 13)
  fill(C.ink, left - 1, -46 - high, broad + 2, high + 2)
  fill(PARCHMENT, left, -45 - high, broad, high)
  fill(C.wood, left, -46, broad)
  for (const [i, line] of lines.entries()) drawCentredText(ctx, line, cx, bottom - 43 - high + i * 6, C.ink)
  // The counter: its top is the game's felt.
  fill(C.ink, 0, -15, wide, 15)
  fill(mid, 1, -14, wide - 2, 7)
  fill(light, 1, -14, wide - 2)
  fill(dark, 1, -8, wide - 2)
  fill(C.goldD, 1, -7, wide - 2)
  fill(C.wood, 1, -6, wide - 2, 5)
  fill(C.woodD, 1, -2, wide - 2)
  for (let u = 8; u < wide; u += 12) fill(C.woodD, u, -6, 1, 4)
  boothEmblem(ctx, game, Math.round(cx), bottom - 11)
}

function board(ctx: Pen, { w }: FloorThing, x: number, bottom: number, face: string) {
  const fill = brushAt(ctx, x, bottom - 31)
  fill(C.ink, 0, 0, w * 16, 31)
  fill(C.wood, 1, 1, w * 16 - 2, 29)
  fill(C.woodL, 1, 1, w * 16 - 2)
  fill(face, 3, 3, w * 16 - 6, 25)
}

export function drawBackRoomThing(ctx: Pen, thing: FloorThing, x: number, _top: number, bottom: number) {
  if (thing.kind === 'booth') {
    booth(ctx, thing, x, bottom)
    return
  }
  const cx = x + thing.w * 8
  if (thing.kind === 'backsign') {
    board(ctx, thing, x, bottom, PARCHMENT)
    drawCentredText(ctx, 'THE BACK ROOM', cx, bottom - 25, C.redD, 2)
    drawCentredText(ctx, 'SIX PLAIN GAMES', cx, bottom - 11, C.ink)
    return
  }
  board(ctx, thing, x, bottom, arcadeColour(0, 1, 1))
  for (const [i, line] of ['HOUSE RULES', '$1 TO $5 A GO', 'ONE GUESS A GO', 'NO HINTS'].entries())
    drawCentredText(ctx, line, cx, bottom - 27 + 6 * i, i ? C.cream : C.goldL)
}
