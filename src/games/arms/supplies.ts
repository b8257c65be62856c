// Boosts and supplies: what each does, how it looks, and what taking it does to a player's things.
import { addAmmo, ammoMax, type Carry, MAX_HEALTH } from './carry.ts'
import type { Pickup } from './pickups.ts'
import { AMMO_KINDS, type AmmoId, weaponById } from './weapons.ts'

interface Boost {
  readonly name: string
  /** How long the boost lasts; 0 if it does all its work at once. */
  readonly seconds: number
  /** The first block that may hold the boost. */
  readonly from: number
  /**
   * How often the boost turns up, compared with other boosts; 0 for the goggles and the hazmat suit, whose chances are
   * set separately.
   */
  readonly weight: number
  readonly does: string
}

export const BOOSTS = {
  speed: { name: 'speed', seconds: 20, from: 6, weight: 5, does: 'you run half again as fast' },
  regen: { name: 'health regen', seconds: 30, from: 9, weight: 5, does: 'two health a second, up to 100' },
  shield: { name: 'shield', seconds: 30, from: 13, weight: 4, does: 'whatever reaches you does half the harm' },
  ammo: { name: 'ammo up', seconds: 0, from: 16, weight: 4, does: 'every weapon you carry is full' },
  berserk: {
    name: 'berserk',
    seconds: 30,
    from: 19,
    weight: 3,
    does: 'fists and blades hit five times as hard, and your health is full',
  },
  rapid: { name: 'rapid fire', seconds: 20, from: 23, weight: 3, does: 'every weapon fires twice as fast' },
  rage: { name: 'rage', seconds: 20, from: 27, weight: 3, does: 'everything you do hurts twice as much' },
  vampire: {
    name: 'vampire',
    seconds: 30,
    from: 31,
    weight: 2,
    does: 'a quarter of the harm you do comes back as health',
  },
  invisible: {
    name: 'invisibility',
    seconds: 20,
    from: 36,
    weight: 2,
    does: 'enemies do not see you, and those already after you mostly miss',
  },
  invincible: { name: 'invincibility', seconds: 15, from: 41, weight: 1, does: 'nothing can hurt you' },
  goggles: { name: 'night vision', seconds: 60, from: 8, weight: 0, does: 'the dark and the fog pushed back' },
  hazmat: { name: 'hazmat suit', seconds: 60, from: 12, weight: 0, does: 'blasts do a quarter of the harm' },
} as const satisfies Readonly<Record<string, Boost>>

export type BoostId = keyof typeof BOOSTS
export const BOOST_IDS = Object.keys(BOOSTS) as BoostId[]

const isBoost = (id: string): id is BoostId => Object.hasOwn(BOOSTS, id)

/** Whether this id is a boost other than the goggles and the hazmat suit. */
export const isPowerBoost = (id: string): boolean => isBoost(id) && id !== 'goggles' && id !== 'hazmat'

const BOXES = ['rockets', 'fuel', 'bolts'] as const satisfies readonly AmmoId[]
type BoxId = (typeof BOXES)[number]
export type SupplyId = BoostId | BoxId | 'stimpack' | 'backpack'

/** The picture of each supply, by its name in the atlas. */
export const SUPPLY_SPRITES: Readonly<Record<SupplyId, string>> = {
  speed: 'boost-speed',
  berserk: 'boost-berserk',
  rapid: 'boost-rapid',
  invincible: 'boost-invincible',
  invisible: 'boost-invisible',
  rage: 'boost-rage',
  regen: 'boost-regen',
  shield: 'boost-shield',
  ammo: 'boost-ammo',
  vampire: 'boost-vampire',
  goggles: 'goggles',
  hazmat: 'hazmat',
  stimpack: 'stimpack',
  backpack: 'backpack',
  rockets: 'ammo-rockets',
  fuel: 'ammo-fuel',
  bolts: 'ammo-bolts',
}

/** How tall the picture of each supply is, in world units. */
export const SUPPLY_SCALE: Readonly<Record<SupplyId, number>> = {
  speed: 1.7,
  berserk: 1.7,
  rapid: 1.7,
  invincible: 1.7,
  invisible: 1.7,
  rage: 1.7,
  regen: 1.7,
  shield: 1.7,
  ammo: 1.7,
  vampire: 1.7,
  goggles: 1.1,
  hazmat: 2.6,
  stimpack: 1,
  backpack: 1.8,
  rockets: 1.3,
  fuel: 1.3,
  bolts: 1.2,
}

export interface SupplyItem extends Pickup {
  readonly kind: 'supply'
  readonly supply: SupplyId
}

interface SupplyTaken {
  /** What the player holds afterwards. The carry that was passed in is not changed. */
  carry: Carry
  said: string
  /** The boost that starts now; null if the supply starts none. */
  boost: BoostId | null
}

const STIMPACK = 10

/** Returns null if the player has no use for the supply. It then stays where it lies. */
export function takeSupply(held: Carry, { supply }: Pick<SupplyItem, 'supply'>): SupplyTaken | null {
  const carry = { ...held, ammo: { ...held.ammo } }
  if (supply === 'stimpack') {
    const health = Math.min(MAX_HEALTH, held.health + STIMPACK)
    if (health <= held.health) return null
    return { carry: { ...carry, health }, said: `stimpack, ${health - held.health} health`, boost: null }
  }
  if (supply === 'backpack') return takeBackpack(carry)
  if (isBoost(supply)) return takeBoost(carry, supply)
  const { name, box } = AMMO_KINDS[supply]
  const added = addAmmo(carry, supply, box)
  if (added === 0) return null
  return { carry, said: `${added} ${added === 1 ? name.replace(/s$/, '') : name}`, boost: null }
}

/**
 * Doubles the room for ammunition, unless the player already has a backpack, and adds a box of each kind that their
 * weapons take.
 */
function takeBackpack(held: Carry): SupplyTaken | null {
  const carry: Carry = { ...held, pack: true }
  const added = kindsOf(carry).map((kind) => addAmmo(carry, kind, AMMO_KINDS[kind].box))
  if (!held.pack) {
    return { carry, said: 'a backpack: you carry twice the ammunition for the rest of this run', boost: null }
  }
  return added.some((rounds) => rounds > 0) ? { carry, said: 'a backpack of ammunition', boost: null } : null
}

function takeBoost(carry: Carry, id: BoostId): SupplyTaken | null {
  const said = `${BOOSTS[id].name}: ${BOOSTS[id].does}`
  if (id === 'berserk') return { carry: { ...carry, health: MAX_HEALTH }, said, boost: id }
  if (id !== 'ammo') return { carry, said, boost: id }
  const added = kindsOf(carry).map((kind) => addAmmo(carry, kind, ammoMax(carry, kind)))
  return added.some((rounds) => rounds > 0) ? { carry, said, boost: null } : null
}

/** Every kind of ammunition that the player's weapons take. */
const kindsOf = ({ weapons }: Carry): AmmoId[] => [
  ...new Set(weapons.map((id) => weaponById(id).ammo).filter((kind) => kind !== null)),
]
