// What a room allows of the player's weapons and rounds.
import { bestWeapon, type Carry, fullCarry } from '../arms/carry.ts'
import { type AmmoId, isWeaponId, weaponById } from '../arms/weapons.ts'

type Rounds = Readonly<Record<string, number>>

/** The ids of the weapons that the room allows, which always include the fists; null if it allows all weapons. */
export const allowedWeapons = (ids: readonly string[] | null): ReadonlySet<string> | null =>
  ids && new Set(['fists', ...ids.filter(isWeaponId)])

export const sameWeaponSet = (a: ReadonlySet<string> | null, b: ReadonlySet<string> | null): boolean =>
  a === b || (a !== null && b !== null && a.size === b.size && [...a].every((id) => b.has(id)))

/**
 * Turns a room's rounds for each weapon into rounds of each kind. If two weapons share a kind, the larger number
 * counts.
 */
export function kitAmmo(rounds: Rounds | null): Carry['ammo'] | null {
  if (!rounds) return null
  const kit: Carry['ammo'] = {}
  for (const [kind, count] of byKind(rounds)) kit[kind] = Math.max(kit[kind] ?? 0, count)
  return kit
}

/** Changes the given carry: lowers its rounds to the room's count. Returns whether anything was lowered. */
export function lowerAmmo(carry: Carry, rounds: Rounds): boolean {
  let lowered = false
  for (const [kind, count] of byKind(rounds)) {
    if (count >= (carry.ammo[kind] ?? 0)) continue
    carry.ammo[kind] = count
    lowered = true
  }
  return lowered
}

function byKind(rounds: Rounds): (readonly [AmmoId, number])[] {
  return Object.entries(rounds).flatMap(([id, count]) => {
    const { ammo } = weaponById(id)
    return ammo && Number.isFinite(count) ? [[ammo, Math.max(0, Math.floor(count))] as const] : []
  })
}

/**
 * Returns the player with full armour, and with every weapon that the room allows. If the room has a kit, the player
 * gets exactly the kit's rounds; otherwise, as many rounds as fit.
 */
export function refillCarry(carry: Carry, allowed: ReadonlySet<string> | null, kit: Carry['ammo'] | null): Carry {
  const full = fullCarry(carry)
  const weapons = allowed ? full.weapons.filter((id) => allowed.has(id)) : full.weapons
  const ammo = kit ? { ...kit } : full.ammo
  const refilled = { ...full, weapons, ammo }
  return weapons.includes(carry.current) ? refilled : { ...refilled, current: bestWeapon(refilled) }
}
