// The sheets of the first-person games: node scripts/run.mjs art/sprites/make.ts [word]
// Draws only the missing pictures, and those whose names contain the word. All of them take some ten minutes.
import { mkdirSync, writeFileSync } from 'node:fs'
import { FOE_SHEET_CUTS, FOE_SHEET_SIZE, SPRITE_SHEET_SIZE } from '#games/pixels/atlas.ts'
import { HUD_SHEET_SIZE } from '#games/pixels/sheets.ts'
import { blank, cut, lay, type Picture } from '../solid/picture.ts'
import { pngOf } from '../solid/png.ts'
import { drawAll } from '../solid/pool.ts'
import { saveTable } from '../solid/table.ts'
import { GROUNDS } from './above/ground.ts'
import { type Corners, inRow, packed, type Rect, type Shelf } from './layout.ts'
import { PALETTE } from './palette.ts'
import { PICTURES } from './pictures.ts'

const SPRITES: Corners = {
  'emote-finger': [1, 1],
  'fp-knife': [397, 1],
  'fp-knife-jab': [1833, 726],
  'fp-pistol-fire': [1371, 2618],
  'boost-speed': [492, 2898],
  pistol: [1463, 2898],
  'fist-left': [1778, 3278],
  'fist-right': [351, 3396],
  'fp-pistol': [1052, 3396],
  'ammo-bullets': [1296, 3507],
}
const FOES: Corners = {
  ...Object.fromEntries(
    Array.from({ length: 8 }, (_, i) => [
      `fp-flamer-${i + 1}`,
      [1 + (i % 3) * 560, 1 + Math.floor(i / 3) * 637] as const,
    ]),
  ),
  'fp-spear-1': [420, 5064],
  'e-beard-walk-1': [145, 7739],
  'bang-1': [149, 10616],
  'boom-1': [1855, 10735],
}
/**
 * The sheet is cut into three files. The first has the flamethrower and the thrown weapons, the second the spear in the
 * hand and some foes, the third the other foes and the explosions.
 */
const [, SECOND, THIRD] = FOE_SHEET_CUTS
const FOE_SHELVES: readonly Shelf[] = [
  { from: 0, to: SECOND, holds: (name) => /^fp-(?!spear)|^spear-/.test(name) },
  { from: SECOND, to: THIRD, holds: (name) => /^(fp-spear|e-)/.test(name) },
  { from: THIRD, to: FOE_SHEET_SIZE.h, holds: (name) => /^(e|bang|boom)-/.test(name) },
]

const run = (kind: string, names: string) => names.split(' ').map((name) => `${kind}-${name}`)
/** The status bar's sheet: where each run of pictures begins, and which ones it holds. */
const HUD: readonly [x: number, y: number, names: readonly string[]][] = [
  [1, 1, run('face', 'rest rest-2 glance-left glance-right grin ouch god hurt-1 hurt-2 hurt-3 dead')],
  [1600, 1, ['panel-weapon', 'digit-pct', 'digit-slash']],
  [1, 167, run('digit', '0 1 2 3 4 5 6 7 8 9')],
  [1002, 167, run('panel', 'health spacer-1 quad')],
  [1, 310, run('panel', 'spacer-2 ammo')],
  [486, 310, run('frame', 'armor bullets heart key potion')],
  [1177, 310, run('frame', 'empty-1 empty-2 empty-3 empty-4 empty-5 empty-6')],
  [1, 452, run('icon', 'heart armor bullets key potion')],
  [411, 452, run('strip', '1 2 3 4')],
  [971, 452, run('strip', '5 6 7 8 9 10 11')],
]

const word = process.argv[2]
const all = await drawAll(
  'sprites',
  'art/sprites/worker.ts',
  [...Object.keys(PICTURES), ...Object.keys(GROUNDS)],
  word ? new RegExp(word) : undefined,
)

/** The pictures that a sheet holds. The prefix, which told pictures of the same name apart, is cut off. */
const those = (test: RegExp, prefix = '') =>
  new Map([...all].flatMap(([name, picture]) => (test.test(name) ? [[name.slice(prefix.length), picture]] : [])))

function sheetOf(
  pictures: ReadonlyMap<string, Picture>,
  places: ReadonlyMap<string, Rect>,
  w: number,
  h: number,
): Picture {
  const sheet = blank(w, h)
  for (const [name, { x, y }] of places) {
    const picture = pictures.get(name)
    if (picture) lay(sheet, picture, x, y)
  }
  return sheet
}
const save = (name: string, sheet: Picture) => writeFileSync(`public/games/${name}.png`, pngOf(sheet, PALETTE.colours))
const rows = (places: ReadonlyMap<string, Rect>) =>
  Object.fromEntries(
    [...places].sort(([a], [b]) => (a < b ? -1 : 1)).map(([name, { x, y, w, h }]) => [name, [x, y, w, h]]),
  )
const everything = (to: number): Shelf[] => [{ from: 0, to, holds: () => true }]

const second = /^(e|bang|boom|spear)-|^fp-(flamer|spear|flashbang|timebomb|proxmine|landmine|remotemine)-/
const bar = new Set(HUD.flatMap(([, , names]) => names))
const first = new Map([...all].filter(([name]) => !second.test(name) && !bar.has(name) && !/^(hud|top)-/.test(name)))
const foes = those(second)
const above = those(/^top-/, 'top-')

const firstPlaces = packed(first, SPRITES, 2046, everything(SPRITE_SHEET_SIZE.h))
const foePlaces = packed(foes, FOES, 2046, FOE_SHELVES)
const abovePlaces = packed(above, {}, 2046, everything(1888))
const hudPlaces = new Map(HUD.flatMap(([x, y, names]) => inRow(all, names, x, y)))

mkdirSync('public/games', { recursive: true })
const foeSheet = sheetOf(foes, foePlaces, FOE_SHEET_SIZE.w, FOE_SHEET_SIZE.h)
FOE_SHEET_CUTS.forEach((from, i) => {
  save(`foes-${i + 1}`, cut(foeSheet, 0, from, FOE_SHEET_SIZE.w, FOE_SHEET_CUTS[i + 1] ?? FOE_SHEET_SIZE.h))
})
save('sprites', sheetOf(first, firstPlaces, SPRITE_SHEET_SIZE.w, SPRITE_SHEET_SIZE.h))
save('above', sheetOf(above, abovePlaces, 2048, 1888))
save('hud', sheetOf(all, hudPlaces, HUD_SHEET_SIZE.w, HUD_SHEET_SIZE.h))
const stone = all.get('hud-stone')
if (stone) save('hud-stone', stone)
saveTable('sprites', rows(firstPlaces))
saveTable('foes', rows(foePlaces))
saveTable('above', rows(abovePlaces))
saveTable('hud', rows(hudPlaces))
process.exit(0)
