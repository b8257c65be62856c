// Picking things up: what the player then holds, and the message that says so.
import { addAmmo, type Carry, MAX_ARMOR, MAX_HEALTH } from './carry.ts'
import { AMMO_KINDS, type AmmoId, WEAPONS, weaponById, weaponWord } from './weapons.ts'

const MEDKIT = 25

/** Something that lies in a district. `u` and `v` are its place in the district's room, from 0 up to 1. */
export interface Pickup {
  /** Unique in the whole maze, which notes by this id what was taken. */
  readonly id: string
  readonly kind: 'chest' | 'ammo' | 'medkit' | 'armor' | 'supply'
  /** The weapons in a chest. Most chests have one, a cache has up to three. */
  readonly weapons?: readonly string[]
  readonly ammo?: AmmoId
  /** The supply's id, if the pickup is a supply. */
  readonly supply?: string
  readonly u: number
  readonly v: number
}

interface PickupTaken {
  /** What the player holds afterwards. The carry that was passed in is not changed. */
  carry: Carry
  said: string
  /** The weapon to put into the player's hand; null if the hand keeps what it holds. */
  switchTo: string | null
}

/**
 * Returns null if the player has no use for the thing, which then stays where it lies. Supplies are taken with
 * `takeSupply`.
 */
export function takePickup(held: Carry, pickup: Pickup): PickupTaken | null {
  const carry = { ...held, weapons: [...held.weapons], ammo: { ...held.ammo } }
  if (pickup.kind === 'medkit') {
    const health = Math.min(MAX_HEALTH, held.health + MEDKIT)
    if (health <= held.health) return null
    return { carry: { ...carry, health }, said: `med kit, ${health - held.health} health`, switchTo: null }
  }
  if (pickup.kind === 'armor') {
    if (held.armor >= MAX_ARMOR) return null
    return { carry: { ...carry, armor: MAX_ARMOR }, said: 'armor', switchTo: null }
  }
  if (pickup.kind === 'ammo' && pickup.ammo) return takeBox(carry, pickup.ammo)
  return pickup.kind === 'chest' ? openChest(carry, pickup.weapons ?? []) : null
}

type Open = Carry & { weapons: string[] }

/** A grenade or a molotov is ammunition and weapon in one: a player who lacks the weapon gets it, too. */
function takeBox(carry: Open, kind: AmmoId): PickupTaken | null {
  const { name, box, pickup } = AMMO_KINDS[kind]
  const thrown = WEAPONS.find(({ id, use, ammo }) => use === 'throw' && ammo === kind && id === pickup)
  const added = addAmmo(carry, kind, box)
  const isNew = thrown !== undefined && !carry.weapons.includes(thrown.id)
  if (added === 0 && !isNew) return null
  if (isNew) carry.weapons.push(thrown.id)
  const word = thrown && added === 1 ? weaponWord(thrown) : name
  return { carry, said: `${added} ${word}`, switchTo: isNew ? thrown.id : null }
}

function openChest(carry: Open, ids: readonly string[]): PickupTaken | null {
  const lines: string[] = []
  let newest: string | null = null
  for (const id of ids) {
    const weapon = weaponById(id)
    const isNew = !carry.weapons.includes(id)
    if (isNew) {
      carry.weapons.push(id)
      newest = id
    }
    const added = weapon.ammo ? addAmmo(carry, weapon.ammo, weapon.load) : 0
    const rounds = weapon.ammo && added > 0 ? [`${added} ${AMMO_KINDS[weapon.ammo].name}`] : []
    const line = [...(isNew ? [weaponWord(weapon)] : []), ...rounds].join(', ')
    if (line) lines.push(line)
  }
  if (lines.length === 0) return null
  return { carry, said: `${ids.length > 1 ? 'a weapons cache: ' : ''}${lines.join('; ')}`, switchTo: newest }
}
