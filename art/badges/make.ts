// The sheet of the rank badges: node scripts/run.mjs art/badges/make.ts
import { mkdirSync, writeFileSync } from 'node:fs'
import { BADGE_SHEET_SIZE } from '#games/pixels/sheets.ts'
import { relief } from '../relief.ts'
import { pngOf } from '../solid/png.ts'
import { quantised } from '../solid/quantise.ts'
import { saveTable } from '../solid/table.ts'
import { BADGES } from './badges.ts'

const GAP = 2
const { w: wide, h: high } = BADGE_SHEET_SIZE
const sheet = new Uint8ClampedArray(wide * high * 4)
const table: Record<string, readonly number[]> = {}
let x = 1
let y = 1
let row = 0
for (const { name, w, h, pieces } of BADGES) {
  if (x + w > wide) {
    y += row + GAP
    x = 1
    row = 0
  }
  row = Math.max(row, h)
  table[name] = [x, y, w, h]
  const badge = relief(pieces, w, h)
  for (let v = 0; v < h; v++) sheet.set(badge.subarray(v * w * 4, (v + 1) * w * 4), ((y + v) * wide + x) * 4)
  x += w + GAP
}
mkdirSync('public/games', { recursive: true })
const { picture, colours } = quantised(sheet, wide, high)
writeFileSync('public/games/badges.png', pngOf(picture, colours))
saveTable('badges', table)
process.exit(0)
