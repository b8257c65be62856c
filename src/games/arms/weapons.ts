// The armory: every weapon and every kind of ammunition. Keep the order of the weapons: loot and the number keys depend
// on it.

export type WeaponUse = 'punch' | 'jab' | 'swing' | 'saw' | 'shoot' | 'throw'

interface AmmoKind {
  /** The name in messages: "no grenades". */
  readonly name: string
  /** The most rounds that a player can carry without a backpack. */
  readonly max: number
  /** Rounds in one box. */
  readonly box: number
  /** The picture of the box. */
  readonly pickup: string
}

export const AMMO_KINDS = {
  bullets: { name: 'bullets', max: 200, box: 20, pickup: 'ammo-bullets' },
  shells: { name: 'shells', max: 50, box: 8, pickup: 'ammo-shells' },
  rifle: { name: 'rifle rounds', max: 150, box: 30, pickup: 'ammo-rifle' },
  belt: { name: 'belt rounds', max: 400, box: 100, pickup: 'ammo-minigun' },
  rockets: { name: 'rockets', max: 10, box: 2, pickup: 'ammo-rockets' },
  rounds: { name: 'grenade rounds', max: 30, box: 6, pickup: 'ammo-rounds' },
  cells: { name: 'cells', max: 300, box: 50, pickup: 'ammo-cells' },
  fuel: { name: 'fuel', max: 200, box: 50, pickup: 'ammo-fuel' },
  spears: { name: 'spears', max: 6, box: 2, pickup: 'icon-spear' },
  flashbangs: { name: 'flashbangs', max: 6, box: 2, pickup: 'icon-flashbang' },
  timebombs: { name: 'time bombs', max: 5, box: 1, pickup: 'icon-timebomb' },
  proxmines: { name: 'proximity mines', max: 5, box: 1, pickup: 'icon-proxmine' },
  landmines: { name: 'landmines', max: 5, box: 1, pickup: 'icon-landmine' },
  remotemines: { name: 'remote mines', max: 5, box: 1, pickup: 'icon-remotemine' },
  bolts: { name: 'bolts', max: 30, box: 5, pickup: 'ammo-bolts' },
  grenades: { name: 'grenades', max: 10, box: 1, pickup: 'grenade' },
  molotovs: { name: 'molotovs', max: 5, box: 1, pickup: 'molotov' },
} as const satisfies Readonly<Record<string, AmmoKind>>
export type AmmoId = keyof typeof AMMO_KINDS

export interface Weapon {
  /** What the weapon is called in code, room messages, pictures and sounds. */
  readonly id: string
  readonly name: string
  /** The number key that picks the weapon. */
  readonly slot: number
  /**
   * The first block whose loot may hold the weapon; -1 for the fists, and for weapons that ordinary loot never holds.
   */
  readonly from: number
  /** How often an ordinary chest holds the weapon, compared with other weapons. Has no effect if `from` is -1. */
  readonly weight: number
  readonly ammo: AmmoId | null
  /** How many rounds come with the weapon. */
  readonly load: number
  readonly use: WeaponUse
  /** Seconds between two uses. */
  readonly every: number
  /** Whether the weapon keeps going while the trigger is held. */
  readonly auto: boolean
  /** The colour of the muzzle flash ("#ffd9a0"); null for a weapon without one. */
  readonly flash: string | null
  /** Recoil, 0 to 1. */
  readonly kick: number
}

type Row = Partial<Weapon> & Pick<Weapon, 'id' | 'name' | 'slot' | 'use' | 'every'>
const weapon = (row: Row): Weapon => ({
  from: -1,
  weight: 0,
  ammo: null,
  load: 0,
  auto: false,
  flash: null,
  kick: 0,
  ...row,
})

/** Every player always has the fists. */
const FISTS = weapon({ id: 'fists', name: 'Fists', slot: 1, use: 'punch', every: 0.42, auto: true })

export const WEAPONS: readonly Weapon[] = [
  FISTS,
  weapon({ id: 'knife', name: 'Knife', slot: 1, from: 1, weight: 10, use: 'jab', every: 0.36, auto: true }),
  weapon({
    id: 'pistol',
    name: 'Pistol',
    slot: 2,
    from: 2,
    weight: 10,
    ammo: 'bullets',
    load: 12,
    use: 'shoot',
    every: 0.34,
    flash: '#ffd9a0',
    kick: 0.25,
  }),
  weapon({
    id: 'shotgun',
    name: 'Shotgun',
    slot: 3,
    from: 4,
    weight: 8,
    ammo: 'shells',
    load: 8,
    use: 'shoot',
    every: 0.9,
    flash: '#ffc27a',
    kick: 0.8,
  }),
  weapon({ id: 'sword', name: 'Sword', slot: 1, from: 6, weight: 5, use: 'swing', every: 0.62, auto: true }),
  weapon({ id: 'spiked-bat', name: 'Spiked bat', slot: 1, from: 8, weight: 5, use: 'swing', every: 0.68, auto: true }),
  weapon({ id: 'axe', name: 'Axe', slot: 1, from: 10, weight: 5, use: 'swing', every: 0.74, auto: true }),
  weapon({ id: 'dagger', name: 'Dagger', slot: 1, from: 12, weight: 5, use: 'jab', every: 0.4, auto: true }),
  weapon({
    id: 'smg',
    name: 'SMG',
    slot: 4,
    from: 15,
    weight: 6,
    ammo: 'bullets',
    load: 30,
    use: 'shoot',
    every: 0.085,
    auto: true,
    flash: '#ffd9a0',
    kick: 0.15,
  }),
  weapon({
    id: 'grenade',
    name: 'Grenade',
    slot: 8,
    from: 18,
    weight: 5,
    ammo: 'grenades',
    load: 5,
    use: 'throw',
    every: 0.9,
  }),
  weapon({
    id: 'crossbow',
    name: 'Crossbow',
    slot: 5,
    from: 21,
    weight: 4,
    ammo: 'bolts',
    load: 5,
    use: 'shoot',
    every: 1.1,
    kick: 0.3,
  }),
  weapon({
    id: 'molotov',
    name: 'Molotov',
    slot: 8,
    from: 24,
    weight: 4,
    ammo: 'molotovs',
    load: 1,
    use: 'throw',
    every: 1,
  }),
  weapon({
    id: 'rifle',
    name: 'Assault rifle',
    slot: 4,
    from: 28,
    weight: 5,
    ammo: 'rifle',
    load: 30,
    use: 'shoot',
    every: 0.11,
    auto: true,
    flash: '#ffd9a0',
    kick: 0.22,
  }),
  weapon({
    id: 'chainsaw',
    name: 'Chainsaw',
    slot: 1,
    from: 32,
    weight: 3,
    ammo: 'fuel',
    load: 100,
    use: 'saw',
    every: 0.1,
    auto: true,
  }),
  weapon({
    id: 'flamethrower',
    name: 'Flamethrower',
    slot: 8,
    weight: 2,
    ammo: 'fuel',
    load: 100,
    use: 'saw',
    every: 0.1,
    auto: true,
  }),
  weapon({ id: 'spear', name: 'Spear', slot: 1, weight: 2, ammo: 'spears', load: 3, use: 'throw', every: 0.7 }),
  weapon({
    id: 'flashbang',
    name: 'Flashbang',
    slot: 5,
    weight: 1,
    ammo: 'flashbangs',
    load: 3,
    use: 'throw',
    every: 0.8,
  }),
  weapon({
    id: 'timebomb',
    name: 'Time bomb',
    slot: 5,
    weight: 1,
    ammo: 'timebombs',
    load: 2,
    use: 'throw',
    every: 0.8,
  }),
  weapon({
    id: 'proxmine',
    name: 'Proximity mine',
    slot: 5,
    weight: 1,
    ammo: 'proxmines',
    load: 2,
    use: 'throw',
    every: 0.8,
  }),
  weapon({
    id: 'landmine',
    name: 'Landmine',
    slot: 5,
    weight: 1,
    ammo: 'landmines',
    load: 2,
    use: 'throw',
    every: 0.8,
  }),
  weapon({
    id: 'remotemine',
    name: 'Remote mine',
    slot: 5,
    weight: 1,
    ammo: 'remotemines',
    load: 2,
    use: 'throw',
    every: 0.8,
  }),
  weapon({
    id: 'sniper',
    name: 'Sniper',
    slot: 5,
    from: 36,
    weight: 3,
    ammo: 'rifle',
    load: 5,
    use: 'shoot',
    every: 1.25,
    flash: '#ffe6b8',
    kick: 1,
  }),
  weapon({
    id: 'launcher',
    name: 'Grenade launcher',
    slot: 7,
    from: 41,
    weight: 3,
    ammo: 'rounds',
    load: 6,
    use: 'shoot',
    every: 0.8,
    flash: '#ffb070',
    kick: 0.7,
  }),
  weapon({
    id: 'minigun',
    name: 'Minigun',
    slot: 6,
    from: 47,
    weight: 2,
    ammo: 'belt',
    load: 200,
    use: 'shoot',
    every: 0.05,
    auto: true,
    flash: '#ffd090',
    kick: 0.2,
  }),
  weapon({
    id: 'rpg',
    name: 'RPG',
    slot: 7,
    from: 54,
    weight: 2,
    ammo: 'rockets',
    load: 1,
    use: 'shoot',
    every: 1.2,
    flash: '#ffa060',
    kick: 1,
  }),
  weapon({
    id: 'laser',
    name: 'Laser',
    slot: 9,
    from: 62,
    weight: 1.5,
    ammo: 'cells',
    load: 50,
    use: 'shoot',
    every: 0.14,
    auto: true,
    flash: '#6fb6ff',
    kick: 0.1,
  }),
]

const byId = new Map(WEAPONS.map((row) => [row.id, row]))

export const isWeaponId = (id: string): boolean => byId.has(id)

/** Returns the fists if no weapon has this id. */
export const weaponById = (id: string): Weapon => byId.get(id) ?? FISTS

/** The name as written inside a sentence: "assault rifle", "SMG". */
export const weaponWord = ({ name }: Pick<Weapon, 'name'>): string =>
  /^[A-Z]{2,}$/.test(name) ? name : name.toLowerCase()
