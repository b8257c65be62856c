/*
 * Checks the picture tables against fixed numbers and against each other, so that a change to a
 * sheet can't silently lose, move or split a picture. Nothing is drawn: the tests compare names
 * and rectangles, and only the land pictures are looked up on disk, by a path relative to the
 * working directory.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { FOE_SHEET_CUTS, FOE_SHEET_SIZE, FOE_SPRITE_RECTS, SPRITE_ATLAS, SPRITE_RECTS } from './atlas.ts'
import { FP_FRAMES, GUN_CENTRE_LINES, GUN_GRIP_POINTS, MELEE_FRAMES, MUZZLE_FRAMES, weaponIconSprite } from './hands.ts'
import { LAND_PICTURES } from './landscapes.ts'
import { BADGE_RECTS, HUD_RECTS, TOP_SPRITE_RECTS } from './sheets.ts'

test('every sheet has all its pictures', () => {
  const counts = [SPRITE_RECTS, FOE_SPRITE_RECTS, SPRITE_ATLAS, TOP_SPRITE_RECTS, HUD_RECTS, BADGE_RECTS]
  // The third count is the sum of the first two, 277 + 382 = 659.
  expect(counts.map((rects) => Object.keys(rects).length)).toEqual([277, 382, 659, 356, 56, 60])
  for (const picture of LAND_PICTURES) expect(existsSync(`public/land/${picture}.jpg`), picture).toBe(true)
})

const known = [
  ['emote-finger', 1, 1, 271, 303],
  ['fp-knife-jab', 1833, 726, 192, 175],
  ['pistol', 1463, 2898, 115, 125],
  ['fp-flamer-3', 1121, 1, 558, 635],
  ['fp-spear-1', 420, 5064, 454, 396],
  ['e-beard-walk-1', 145, 7739, 124, 200],
] as const
test.each(known)('the picture %s is where other apps look for it', (name, x, y, w, h) => {
  expect(SPRITE_ATLAS[name]).toEqual({ x, y, w, h })
})

// An ordinary object would inherit `constructor` from Object.prototype, and the lookup would
// return a function.
test('an unknown name has no picture', () => {
  expect(SPRITE_ATLAS.constructor).toBeUndefined()
})

test('each file of the long sheet fits a graphics card, and no picture is split between two files', () => {
  FOE_SHEET_CUTS.forEach((from, i) => {
    const to = FOE_SHEET_CUTS[i + 1] ?? FOE_SHEET_SIZE.h
    expect(to - from).toBeLessThanOrEqual(4096)
    // A picture may end exactly at a cut: with `to` at 4096, one with y 4000 and h 96 passes, but
    // h 97 is reported.
    const across = Object.entries(FOE_SPRITE_RECTS).filter(([, { y, h }]) => y < to && y + h > to)
    expect(across).toEqual([])
  })
})

test('everything that the hands can hold or do has a picture', () => {
  const held = Object.values(FP_FRAMES).flatMap((items) => items.map(({ sprite }) => sprite))
  // The keys of these two tables are names of sprites too, so they are checked along with the
  // values.
  const actions = [MUZZLE_FRAMES, MELEE_FRAMES].flatMap((frames) => [
    ...Object.keys(frames),
    ...Object.values(frames).map(({ sprite }) => sprite),
  ])
  const names = [...held, ...actions, ...Object.keys(GUN_CENTRE_LINES), ...Object.keys(GUN_GRIP_POINTS)]
  expect(names.filter((name) => !SPRITE_ATLAS[name])).toEqual([])
})

const icons = [
  ['fists', 'fist-right'],
  ['flamethrower', 'icon-flamer'],
  ['spear', 'icon-spear'],
  ['axe', 'axe'],
  ['feather', 'fist-right'],
] as const
test.each(icons)('the icon of %s is %s', (weapon, sprite) => {
  expect(weaponIconSprite(weapon)).toBe(sprite)
})
