// How the pictures of weapons are held, fired and swung in the player's hands.
import { SPRITE_RECTS } from './atlas.ts'

/** One of the pictures that show the player's hands. */
export interface HandItem {
  readonly sprite: string
  /** The middle of the picture, as a share of the view's width. Not used for the guns in `GUN_CENTRE_LINES`. */
  readonly x: number
  /**
   * The upper and lower edge of the picture, as shares of the view's height without the status bar. In a narrow view,
   * the picture is smaller, and its upper edge is lower.
   */
  readonly top: number
  readonly bottom: number
  /** The picture is only drawn while this hand punches. */
  readonly hidden?: true
  readonly flip?: true
  /** Moves the picture right and down, in shares of the view's height without the status bar. */
  readonly shift?: readonly [number, number]
}

const special = (id: string): readonly HandItem[] => [{ sprite: `fp-${id}-1`, x: 0.5, top: 0.3, bottom: 1.05 }]
const gun = (sprite: string, x: number, top: number, bottom = 1.04): readonly HandItem[] => [{ sprite, x, top, bottom }]
const swung = (sprite: string, x: number, top: number): readonly HandItem[] => [
  { sprite, x, top, bottom: 1.05, flip: true },
]

const FISTS: readonly HandItem[] = [
  { sprite: 'fist-left', x: 0.2, top: 0.6, bottom: 1.08, hidden: true },
  { sprite: 'fist-right', x: 0.8, top: 0.6, bottom: 1.08 },
]

/** By weapon id. */
export const FP_FRAMES: Readonly<Record<string, readonly HandItem[]>> = {
  fists: FISTS,
  knife: swung('fp-knife', 0.64, 0.3),
  sword: swung('fp-sword', 0.64, 0.23),
  axe: swung('fp-axe', 0.64, 0.36),
  'spiked-bat': swung('fp-spiked-bat', 0.66, 0.34),
  chainsaw: gun('fp-chainsaw', 0.5, 0.35, 1.05),
  flamethrower: gun('fp-flamer-1', 0.5, 0.06, 1.05),
  spear: special('spear'),
  flashbang: special('flashbang'),
  timebomb: special('timebomb'),
  proxmine: special('proxmine'),
  landmine: special('landmine'),
  remotemine: special('remotemine'),
  pistol: gun('fp-pistol', 0.5, 0.52),
  shotgun: gun('fp-shotgun', 0.5, 0.46),
  smg: gun('fp-smg', 0.54, 0.46),
  rifle: gun('fp-rifle', 0.5, 0.44),
  sniper: [{ sprite: 'fp-sniper', x: 0.52, top: 0.44, bottom: 1.04, shift: [0.2, 0.1] }],
  crossbow: gun('fp-crossbow', 0.5, 0.56),
  minigun: gun('fp-minigun', 0.5, 0.5),
  rpg: gun('fp-rpg', 0.5, 0.48),
  launcher: gun('fp-launcher', 0.5, 0.46, 1.05),
  grenade: swung('fp-grenade', 0.68, 0.57),
  molotov: swung('fp-molotov', 0.66, 0.4),
  dagger: swung('fp-dagger', 0.66, 0.46),
  laser: gun('fp-laser', 0.5, 0.5),
}

/** Returns the pictures of the hands with a weapon, or of the bare fists if the weapon has no pictures. */
export const handItems = (weapon: string): readonly HandItem[] =>
  (Object.hasOwn(FP_FRAMES, weapon) && FP_FRAMES[weapon]) || FISTS

/**
 * A picture that replaces the resting one during an action. `x` and `y` are where the corner of the resting picture
 * lies in this one, in pixels.
 */
export interface ActionFrame {
  readonly sprite: string
  readonly x: number
  readonly y: number
}

/** The pictures for the first 0.07 seconds of a shot. */
export const MUZZLE_FRAMES: Readonly<Record<string, ActionFrame>> = {
  'fp-pistol': { sprite: 'fp-pistol-fire', x: 4, y: 32 },
  'fp-shotgun': { sprite: 'fp-shotgun-fire', x: -12, y: 31 },
  'fp-smg': { sprite: 'fp-smg-fire', x: -23, y: 29 },
  'fp-rifle': { sprite: 'fp-rifle-fire', x: -24, y: 6 },
  'fp-sniper': { sprite: 'fp-sniper-fire', x: 0, y: -1 },
  'fp-minigun': { sprite: 'fp-minigun-fire', x: 0, y: 23 },
  'fp-crossbow': { sprite: 'fp-crossbow-fire', x: 14, y: 44 },
  'fp-rpg': { sprite: 'fp-rpg-fire', x: 45, y: 19 },
  'fp-laser': { sprite: 'fp-laser-fire', x: -3, y: 25 },
  'fp-launcher': { sprite: 'fp-launcher-fire', x: -21, y: 26 },
}

/** The pictures for the moment in which a weapon strikes, saws or is thrown. */
export const MELEE_FRAMES: Readonly<Record<string, ActionFrame>> = {
  'fp-knife': { sprite: 'fp-knife-jab', x: -4, y: -76 },
  'fp-dagger': { sprite: 'fp-dagger-jab', x: 30, y: -19 },
  'fp-sword': { sprite: 'fp-sword-swing', x: 68, y: -83 },
  'fp-spiked-bat': { sprite: 'fp-spiked-bat-swing', x: 24, y: -14 },
  'fp-axe': { sprite: 'fp-axe-swing', x: 26, y: -19 },
  'fp-chainsaw': { sprite: 'fp-chainsaw-rev', x: 1, y: -2 },
  'fp-grenade': { sprite: 'fp-grenade-throw', x: 24, y: 53 },
  'fp-molotov': { sprite: 'fp-molotov-throw', x: -6, y: -2 },
}

/**
 * Where the barrel is in a gun's picture, as a share of the picture's width. The barrel is drawn in the middle of the
 * view, unless `shift` moves the picture.
 */
export const GUN_CENTRE_LINES: Readonly<Record<string, number>> = {
  'fp-pistol': 0.718,
  'fp-shotgun': 0.729,
  'fp-smg': 0.591,
  'fp-rifle': 0.648,
  'fp-sniper': 0.626,
  'fp-crossbow': 0.549,
  'fp-minigun': 0.56,
  'fp-rpg': 0.681,
  'fp-laser': 0.565,
  'fp-launcher': 0.509,
}

/**
 * The grip (gx, gy) and the muzzle (fx, fy) of a gun, in pixels of the picture that shows the gun by itself. The muzzle
 * is always on the left.
 */
export const GUN_GRIP_POINTS: Readonly<Record<string, { gx: number; gy: number; fx: number; fy: number }>> = {
  pistol: { gx: 64, gy: 86, fx: 4, fy: 2 },
  shotgun: { gx: 51, gy: 74, fx: 5, fy: 2 },
  smg: { gx: 69, gy: 84, fx: 6, fy: 0 },
  rifle: { gx: 74, gy: 89, fx: 4, fy: 4 },
  sniper: { gx: 188, gy: 181, fx: 2, fy: 0 },
  minigun: { gx: 162, gy: 142, fx: 8, fy: 5 },
  rpg: { gx: 89, gy: 76, fx: 9, fy: 4 },
  launcher: { gx: 192, gy: 134, fx: 8, fy: 5 },
  laser: { gx: 73, gy: 111, fx: 6, fy: 7 },
}

/** Returns the name of the picture that shows a weapon by itself, as in the status bar. */
export function weaponIconSprite(weapon: string): string {
  if (weapon === 'flamethrower') return 'icon-flamer'
  if (`icon-${weapon}` in SPRITE_RECTS) return `icon-${weapon}`
  if (weapon in SPRITE_RECTS) return weapon
  return handItems(weapon).at(-1)?.sprite ?? 'fist-right'
}
