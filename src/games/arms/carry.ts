// What a player holds (weapons, ammunition, health and armour), and the functions that read or change it.
import { parseJson } from '#common/json.ts'
import { bookOf, flag, listOf, number, or, readAs, record, text } from '#common/shape.ts'
import { AMMO_KINDS, type AmmoId, isWeaponId, WEAPONS, type Weapon, weaponById } from './weapons.ts'

export const MAX_HEALTH = 100
export const MAX_ARMOR = 100
const CARRY_KEY = 'maze.carry'

export interface Carry {
  v: 1
  /** Ids of the weapons in the order in which the player took them, or in that of `WEAPONS` if they got all at once. */
  weapons: readonly string[]
  /** Rounds by kind; a missing kind is 0. */
  ammo: Partial<Record<AmmoId, number>>
  /** The id of the weapon in hand. */
  current: string
  health: number
  armor: number
  /** Whether the player has a backpack, which doubles how much fits of every kind of ammunition. */
  pack?: boolean
}

const AMMO_IDS = Object.keys(AMMO_KINDS) as AmmoId[]

export const newCarry = (): Carry => ({
  v: 1,
  weapons: ['fists'],
  ammo: {},
  current: 'fists',
  health: MAX_HEALTH,
  armor: 0,
})

export const ammoMax = ({ pack }: Pick<Carry, 'pack'>, kind: AmmoId): number => AMMO_KINDS[kind].max * (pack ? 2 : 1)

/** Returns a copy of the carry with every weapon, as much ammunition as fits, and full armour. */
export const fullCarry = (carry: Carry): Carry => ({
  ...carry,
  weapons: WEAPONS.map(({ id }) => id),
  ammo: Object.fromEntries(AMMO_IDS.map((kind) => [kind, ammoMax(carry, kind)])),
  armor: MAX_ARMOR,
})

/** How many rounds the weapon has left; Infinity if it needs none. */
export const ammoLeft = ({ ammo }: Pick<Carry, 'ammo'>, weapon: Weapon): number =>
  weapon.ammo ? (ammo[weapon.ammo] ?? 0) : Number.POSITIVE_INFINITY

/** Changes the given carry: adds as many rounds as fit, and returns how many that was. */
export function addAmmo(carry: Carry, kind: AmmoId, rounds: number): number {
  const before = carry.ammo[kind] ?? 0
  const after = Math.max(before, Math.min(ammoMax(carry, kind), before + rounds))
  carry.ammo[kind] = after
  return after - before
}

/** Changes the given carry: takes the round that one use of the weapon needs. Returns false if none is left. */
export function spendAmmo(carry: Carry, weapon: Weapon): boolean {
  const left = ammoLeft(carry, weapon)
  if (left <= 0) return false
  if (weapon.ammo) carry.ammo[weapon.ammo] = left - 1
  return true
}

/**
 * The player's weapons that can be used, sorted by number key. The `current` weapon is included even if it has no
 * rounds left.
 */
function usable(carry: Carry, current?: string): Weapon[] {
  const held = new Set(carry.weapons)
  return WEAPONS.filter((weapon) => held.has(weapon.id) && (weapon.id === current || ammoLeft(carry, weapon) > 0)).sort(
    (a, b) => a.slot - b.slot,
  )
}

const classOf = ({ id, use }: Weapon): number => (id === 'fists' ? 0 : use === 'shoot' ? 2 : 1)

/**
 * Returns the best weapon to change to, never one that is thrown. Loaded guns come first, then blades and the like. Of
 * the same sort, the weapon that first appears in a later block wins.
 */
export function bestWeapon(carry: Carry, skipId?: string): string {
  let best = weaponById('fists')
  for (const weapon of usable(carry)) {
    if (weapon.id === skipId || weapon.use === 'throw') continue
    const better = classOf(weapon) - classOf(best) || weapon.from - best.from
    if (better > 0) best = weapon
  }
  return best.id
}

/** Returns the next weapon (step 1) or the previous one (step -1). */
export function cycleWeapon(carry: Carry, step: 1 | -1): string {
  const list = usable(carry, carry.current)
  const at = list.findIndex(({ id }) => id === carry.current)
  return list.length < 2 ? carry.current : (list.at((at + step) % list.length)?.id ?? carry.current)
}

/**
 * Returns the next weapon on a number key, or null if no weapon on that key can be used. The weapon in hand counts even
 * if it has no rounds left.
 */
export function weaponInSlot(carry: Carry, slot: number): string | null {
  const list = usable(carry, carry.current).filter((weapon) => weapon.slot === slot)
  const at = list.findIndex(({ id }) => id === carry.current)
  return list[(at + 1) % list.length]?.id ?? null
}

type Shelf = Pick<Storage, 'getItem' | 'setItem'> | null | undefined

export function saveCarry(storage: Shelf, carry: Carry): void {
  try {
    storage?.setItem(CARRY_KEY, JSON.stringify(carry))
  } catch {
    // The storage is full or forbidden: the game goes on without saving.
  }
}

const StoredCarry = record({
  weapons: listOf(text),
  ammo: bookOf(number),
  current: or(text, 'fists'),
  health: or(number, MAX_HEALTH),
  armor: or(number, 0),
  pack: or(flag, false),
})

const within = (value: number, most: number): number => Math.min(most, Math.max(0, value))

/**
 * Returns the saved carry, corrected where its numbers or names make no sense, or a new carry if nothing valid was
 * saved.
 */
export function loadCarry(storage: Shelf): Carry {
  const stored = readAs(StoredCarry, parseJson(savedIn(storage)))
  if (!stored) return newCarry()
  const weapons = [...new Set(['fists', ...stored.weapons])].filter(isWeaponId)
  const ammo: Carry['ammo'] = {}
  for (const kind of AMMO_IDS) {
    const rounds = stored.ammo.get(kind)
    if (rounds !== undefined) ammo[kind] = within(Math.floor(rounds), ammoMax(stored, kind))
  }
  return {
    v: 1,
    weapons,
    ammo,
    current: weapons.includes(stored.current) ? stored.current : 'fists',
    health: within(stored.health, MAX_HEALTH),
    armor: within(stored.armor, MAX_ARMOR),
    ...(stored.pack && { pack: true }),
  }
}

function savedIn(storage: Shelf): string {
  try {
    return storage?.getItem(CARRY_KEY) ?? ''
  } catch {
    return ''
  }
}
