// The wall above the floor, which only a tall screen shows: arched windows and chandeliers, up into the dark.
import { FLOOR_COLS } from '../../floor/records.ts'
import { hashNoise } from '../base/noise.ts'
import { type Brush, brushAt, fillEllipse, type Pen } from '../base/pen.ts'
import { cachedCanvas } from '../base/sprites.ts'

const WIDE = FLOOR_COLS * 16
const HIGH = 144
/** Pixels from one window to the next. */
const BAY = 80

/** Fills an arch: a half circle above a rectangle. */
function arch(fill: Brush, colour: string, cx: number, top: number, half: number, bottom: number) {
  for (let y = top; y < bottom; y++) {
    const up = top + half - y
    const wide = up > 0 ? Math.round(Math.sqrt(Math.max(0, half * half - up * up))) : half
    fill(colour, cx - wide, y, 2 * wide + 1)
  }
}

function window(ctx: Pen, cx: number) {
  const fill = brushAt(ctx)
  const top = HIGH - 92
  const bottom = HIGH - 18
  arch(fill, '#8a6a2a', cx, top - 2, 17, bottom + 2)
  arch(fill, '#140c22', cx, top - 1, 16, bottom + 1)
  arch(fill, '#101a3c', cx, top, 15, bottom)
  fill('#18224a', cx - 15, bottom - 30, 31, 30)
  // The town at night, like the view from the lounge.
  for (let i = 0; i < 7; i++) {
    const high = 7 + Math.floor(14 * hashNoise(i, cx))
    fill(i % 2 ? '#0c1230' : '#0a0e26', cx - 15 + Math.floor(i * 4.5), bottom - high, 5, high)
    for (let v = 3; v < high - 1; v += 3)
      if (hashNoise(cx + i, v) > 0.45) fill('#d8b060', cx - 13 + Math.floor(i * 4.5), bottom - v)
  }
  for (let i = 0; i < 9; i++)
    fill('#8a96c8', cx - 11 + Math.floor(23 * hashNoise(i, cx + 1)), top + 8 + Math.floor(30 * hashNoise(cx, i)))
  fill('#8a6a2a', cx, top, 1, bottom - top)
  for (const y of [top + 16, top + 42]) fill('#8a6a2a', cx - 15, y, 31)
  fill('#c9a040', cx - 19, bottom + 1, 39, 2)
  fill('#4a3418', cx - 18, bottom + 3, 37)
}

function chandelier(ctx: Pen, cx: number) {
  const y = HIGH - 58
  for (const [r, strength] of [
    [34, 0.03],
    [24, 0.05],
    [14, 0.08],
  ] as const)
    fillEllipse(ctx, cx, y, r, r, `rgba(255,206,120,${strength})`)
  const fill = brushAt(ctx, cx, y)
  for (let v = -y; v < -8; v += 2) fill('#6a4a1a', 0, v)
  fill('#c9a040', -1, -9, 3, 6)
  fill('#c9a040', -12, -1, 25)
  fill('#8a6a2a', -10, 0, 21)
  fill('#c9a040', -6, 3, 13)
  for (const u of [-12, -6, 0, 6, 12]) {
    fill('#fff0b8', u, -5, 1, 3)
    fill('#ffd070', u, -2)
    fill('#9ad1ff', u, 2 + (u % 12 ? 2 : 0), 1, 2)
  }
}

const paintWall = (ctx: Pen) => {
  const fill = brushAt(ctx)
  fill('#1e1230', 0, 0, WIDE, HIGH)
  for (let x = 0; x <= WIDE; x += BAY) {
    fill('#281840', x - 7, 0, 15, HIGH)
    fill('#33204e', x - 7, 0, 1, HIGH)
    fill('#140c22', x + 8, 0, 1, HIGH)
    for (const u of [-3, 0, 3]) fill('#1e1230', x + u, 0, 1, HIGH)
  }
  for (let x = BAY / 2; x < WIDE; x += BAY) window(ctx, x)
  for (let x = 2 * BAY; x < WIDE; x += 2 * BAY) chandelier(ctx, x)
  fill('#c9a040', 0, HIGH - 6, WIDE)
  fill('#8a6a2a', 0, HIGH - 5, WIDE)
  fill('#2b1a42', 0, HIGH - 4, WIDE, 4)
  // No light reaches the ceiling.
  for (let y = 0; y < HIGH; y += 2)
    fill(`rgba(11,7,18,${Math.max(0, 1 - y / (0.75 * HIGH)).toFixed(2)})`, 0, y, WIDE, 2)
}

/** Draws the wall above the floor. (x, y) is the floor's upper left corner. */
export function drawUpperWall(ctx: Pen, x: number, y: number) {
  if (y > 0) ctx.drawImage(cachedCanvas('upper wall', WIDE, HIGH, paintWall), x, y - HIGH)
}
