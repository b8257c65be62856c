// Chooses the pictures for the view from above.
import type { BoostId } from '#games/arms/supplies.ts'
import type { LootPlace } from '../layout/types.ts'

export type Facing = 'up' | 'down' | 'left' | 'right'

const isAcross = (facing: Facing): boolean => facing === 'left' || facing === 'right'

/** Which way people look when they move in this direction. */
function facing(x: number, z: number): Facing {
  if (Math.abs(x) > Math.abs(z)) return x > 0 ? 'right' : 'left'
  return z > 0 ? 'down' : 'up'
}

/** Returns the direction in which somebody looks. A yaw of 0 is up. */
export const facingOf = (yaw: number): Facing => facing(-Math.sin(yaw), -Math.cos(yaw))

/**
 * Like `facing`, but does not change back and forth near a diagonal. For a quarter turn, the new direction must be at
 * least 40 % stronger than the old one.
 */
export function facingToward(x: number, z: number, before?: Facing): Facing {
  const now = facing(x, z)
  if (!before || isAcross(now) === isAcross(before)) return now
  const [new_, old] = isAcross(now) ? [Math.abs(x), Math.abs(z)] : [Math.abs(z), Math.abs(x)]
  if (new_ >= 1.4 * old) return now
  if (isAcross(before)) return x > 0 ? 'right' : x < 0 ? 'left' : before
  return z > 0 ? 'down' : z < 0 ? 'up' : before
}

/** Turns an even change from 0 to 1 into one that starts and ends slowly. */
export function smoothstep(t: number): number {
  const part = Math.min(1, Math.max(0, t))
  return part * part * (3 - 2 * part)
}

/** The icons for weapons. A weapon gets the first icon whose words are part of its id. */
const WEAPON_ICONS: readonly (readonly [words: RegExp, n: number])[] = [
  [/pistol/, 0],
  [/shotgun/, 1],
  [/flame/, 2],
  [/spear/, 3],
  [/knife|dagger/, 4],
  [/sword/, 5],
  [/axe/, 6],
  [/bat|club|mace/, 8],
  [/chainsaw/, 9],
  [/smg|rifle|sniper|minigun|laser|launcher/, 10],
  [/crossbow/, 11],
  [/grenade/, 12],
  [/molotov/, 13],
  [/flashbang/, 14],
  [/proxmine/, 15],
  [/remotemine/, 16],
  [/timebomb/, 17],
  [/landmine/, 18],
  [/rpg|rocket/, 10],
]

/** "wp-1" for a shotgun; null for fists. */
export function weaponIcon(id: string): string | null {
  const row = WEAPON_ICONS.find(([words]) => words.test(id))
  return row ? `wp-${row[1]}` : null
}

const THINGS: readonly (readonly [words: RegExp, icon: string])[] = [
  [/shell/, 'pk-shells'],
  [/fuel|gas/, 'pk-fuel'],
  [/rocket/, 'pk-rocket'],
  [/bolt|arrow/, 'pk-arrows'],
  [/stim|med|heal|health/, 'pk-medkit'],
  [/armor|vest|shield/, 'pk-armor'],
  [/heart|life/, 'pk-heart'],
  [/ammo|bullet|clip|round|cell|belt/, 'pk-ammo'],
]
const iconFor = (text: string): string | null => THINGS.find(([words]) => words.test(text))?.[1] ?? null

/** The icon for something that can be picked up; null if it is drawn with its own picture. */
export function pickupIcon({ kind, ammo, supply, weapons }: LootPlace['pickup']): string | null {
  switch (kind) {
    case 'medkit':
    case 'armor':
      return `pk-${kind}`
    case 'ammo':
      return iconFor(ammo ?? '') ?? 'pk-ammo'
    case 'supply':
      return iconFor(supply ?? '')
    case 'chest':
      return weaponIcon(weapons?.[0] ?? '') ?? 'pk-coin'
    default:
      return null
  }
}

/** The colour of the rings that show an active boost. */
export const BOOST_COLOURS: Readonly<Partial<Record<BoostId, string>>> = {
  speed: '255,226,90',
  regen: '110,255,130',
  shield: '110,190,255',
  berserk: '255,70,50',
  rage: '255,40,40',
  rapid: '255,160,60',
  vampire: '170,20,60',
  invincible: '255,215,90',
  hazmat: '200,255,90',
  goggles: '90,255,120',
}
