// What lies in a block's district: drawn from the block's hash, so that everybody finds the same things in the same
// places.
import { hashUnit } from '#common/seeded.ts'
import type { Pickup } from '../arms/pickups.ts'
import { type AmmoId, WEAPONS, type Weapon } from '../arms/weapons.ts'

/**
 * A block. Without a hash, nothing lies in its district. A missing height counts as 0. Without `txCount`, the fewest
 * things lie there.
 */
export interface BlockRef {
  readonly hash?: string
  readonly height?: number
  readonly txCount?: number
}

/**
 * Weapons that ordinary loot never holds, and the first block that has a chest with each. `label` gives each weapon its
 * own random numbers.
 */
const SPECIAL_WEAPONS = [
  { weapon: 'spear', from: 14, tag: 'spear', label: 'extras-1/spear' },
  { weapon: 'flashbang', from: 22, tag: 'flashbang', label: 'extras-1/flashbang' },
  { weapon: 'timebomb', from: 30, tag: 'timebomb', label: 'extras-1/timebomb' },
  { weapon: 'proxmine', from: 36, tag: 'proxmine', label: 'extras-1/proxmine' },
  { weapon: 'flamethrower', from: 40, tag: 'flamer', label: 'flamers-1' },
  { weapon: 'landmine', from: 44, tag: 'landmine', label: 'extras-1/landmine' },
  { weapon: 'remotemine', from: 52, tag: 'remotemine', label: 'extras-1/remotemine' },
] as const

/** What ammunition boxes can hold. Other ammunition comes with supplies or with its weapon. */
const LOOT_AMMO_KINDS: readonly (AmmoId | null)[] = [
  'bullets',
  'shells',
  'rifle',
  'belt',
  'rounds',
  'cells',
  'grenades',
  'molotovs',
]

const CACHES_FROM = 25

export const wholeFrom = (least: number, value: number | undefined): number =>
  Math.max(least, Math.floor(Number.isFinite(value) ? (value ?? 0) : 0))

/** Picks an entry with a random number from 0 up to 1. An entry with more weight is picked more often. */
export function pickByWeight<Entry extends { readonly weight: number }>(
  list: readonly Entry[],
  draw: number,
): Entry | undefined {
  let left = draw * list.reduce((sum, { weight }) => sum + weight, 0)
  for (const entry of list) {
    left -= entry.weight
    if (left < 0) return entry
  }
  return list.at(-1)
}

/**
 * Returns the chests, ammunition, med kits and armour of a block. The first block of a weapon always has a chest with
 * that weapon.
 */
export function blockLoot({ hash, height: given, txCount }: BlockRef): Pickup[] {
  if (!hash) return []
  const height = wholeFrom(0, given)
  const draw = (name: string) => hashUnit(hash, `armory-1/${name}`)
  const pool = WEAPONS.filter(({ from }) => from >= 0 && from <= height)
  const boxes = [...new Set(pool.map(({ ammo }) => ammo))].filter((kind) => LOOT_AMMO_KINDS.includes(kind))

  function drawn(at: number): Omit<Pickup, 'id' | 'u' | 'v'> | null {
    const what = draw(`${at}/what`)
    if (what < 0.34) {
      const weapons = chest(at)
      return weapons.length > 0 ? { kind: 'chest', weapons } : null
    }
    if (what < 0.62) {
      const ammo = boxes[Math.floor(draw(`${at}/ammo`) * boxes.length)]
      return ammo ? { kind: 'ammo', ammo } : null
    }
    if (what < 0.69) return { kind: 'medkit' }
    return what < 0.74 ? { kind: 'armor' } : null
  }

  function chest(at: number): string[] {
    const cache = height >= CACHES_FROM && draw(`${at}/cache`) < 0.125 ? ['cache-1', 'cache-2'] : []
    const found: Weapon[] = []
    for (const name of ['weapon', ...cache]) {
      const weapon = pickByWeight(
        pool.filter((one) => !found.includes(one)),
        draw(`${at}/${name}`),
      )
      if (weapon) found.push(weapon)
    }
    return found.map(({ id }) => id)
  }

  const debut = pool.find(({ from }) => from === height)
  const first: Pickup[] = debut
    ? [{ id: `${height}:debut`, kind: 'chest', weapons: [debut.id], u: draw('debut/u'), v: draw('debut/v') }]
    : []
  // There are two draws, and one more for each doubling of the transactions, up to 32 transactions. The code counts
  // bits, because logarithms may differ between devices.
  const draws = 2 + 31 - Math.clz32(Math.min(32, wholeFrom(1, txCount)))
  for (let at = 0; at < draws; at++) {
    const thing = drawn(at)
    if (thing) first.push({ id: `${height}:${at}`, ...thing, u: draw(`${at}/u`), v: draw(`${at}/v`) })
  }
  return first
}

/**
 * Returns the chests with weapons that ordinary loot never holds. Each weapon is always in its first block, and in
 * about one of twelve blocks after that.
 */
export function blockExtras({ hash, height: given }: BlockRef): Pickup[] {
  if (!hash) return []
  const height = wholeFrom(0, given)
  return SPECIAL_WEAPONS.flatMap(({ weapon, from, tag, label }): Pickup[] => {
    const draw = (name: string) => hashUnit(hash, `${label}/${name}`)
    if (height < from || (height > from && draw('here') >= 1 / 12)) return []
    return [{ id: `${height}:${tag}`, kind: 'chest', weapons: [weapon], u: draw('u'), v: draw('v') }]
  })
}
