/*
 * Checks the rules for weapons, ammunition, pickups and saving on small hand-made carries, using
 * the real weapon tables. `addAmmo` and `spendAmmo` change the carry they get, so the steps of the
 * ammunition test build on each other. `takePickup` must leave its carry alone, which lets several
 * cases share `full`.
 */
import { expect, test } from 'vitest'
import { SPRITE_RECTS } from '../pixels/atlas.ts'
import {
  addAmmo,
  ammoMax,
  bestWeapon,
  type Carry,
  cycleWeapon,
  fullCarry,
  loadCarry,
  newCarry,
  saveCarry,
  spendAmmo,
  weaponInSlot,
} from './carry.ts'
import { type Pickup, takePickup } from './pickups.ts'
import { AMMO_KINDS, WEAPONS, weaponById, weaponWord } from './weapons.ts'

const carrying = (weapons: string[], ammo: Carry['ammo'] = {}, change: Partial<Carry> = {}): Carry => ({
  ...newCarry(),
  weapons: ['fists', ...weapons],
  ammo,
  ...change,
})

test('there are 26 weapons, and all ammunition has a picture', () => {
  expect(WEAPONS).toHaveLength(26)
  // An id that names no weapon gives the fists.
  expect(['nothing', 'rifle', 'smg', 'rpg', 'timebomb'].map((id) => weaponWord(weaponById(id)))).toEqual([
    'fists',
    'assault rifle',
    'SMG',
    'RPG',
    'time bomb',
  ])
  // Collects the kinds without a picture, so a failure names them.
  expect(Object.values(AMMO_KINDS).filter(({ pickup }) => !(pickup in SPRITE_RECTS))).toEqual([])
})

// An empty gun is left out before weapons are compared, so the knife wins. Of two loaded guns, the
// one from the later block wins, whatever their order in the carry.
test.each<[string, Carry, string]>([
  ['nothing', newCarry(), 'fists'],
  ['an empty gun', carrying(['knife', 'pistol']), 'knife'],
  ['a loaded gun', carrying(['knife', 'pistol'], { bullets: 1 }), 'pistol'],
  ['a later gun', carrying(['laser', 'rifle'], { rifle: 9, cells: 9 }), 'laser'],
  ['grenades', carrying(['grenade'], { grenades: 5 }), 'fists'],
])('the best weapon of a player who holds %s', (_, carry, best) => expect(bestWeapon(carry)).toBe(best))

test('number keys and the mouse wheel only reach weapons that can be used', () => {
  const carry = carrying(['crossbow', 'sniper', 'smg'], { bolts: 1, rifle: 1 }, { current: 'crossbow' })
  expect(weaponInSlot(carry, 5)).toBe('sniper')
  expect(weaponInSlot({ ...carry, current: 'sniper' }, 5)).toBe('crossbow')
  // With no usable weapon on the key, the index is 0 % 0, which is NaN, and the lookup ends in
  // null.
  expect(weaponInSlot(carry, 4)).toBeNull()
  // The list is fists, crossbow, sniper. A step back from the fists gives index -1, which `at`
  // reads as the last entry.
  expect([cycleWeapon(carry, 1), cycleWeapon({ ...carry, current: 'fists' }, -1)]).toEqual(['sniper', 'sniper'])
  expect(cycleWeapon(newCarry(), 1)).toBe('fists')
})

test('there is a limit for ammunition, and a backpack doubles it', () => {
  const carry = carrying(['shotgun'], { bullets: 190 })
  // Of 200 bullets at most, 190 are there: 10 fit, then none.
  expect([addAmmo(carry, 'bullets', 20), addAmmo(carry, 'bullets', 20)]).toEqual([10, 0])
  expect(spendAmmo(carry, weaponById('shotgun'))).toBe(false)
  expect(spendAmmo(carry, weaponById('pistol'))).toBe(true)
  expect(carry.ammo).toEqual({ bullets: 199 })
  // Filling up uses the doubled limit, 400 bullets, but does not heal: health stays 40.
  const full = fullCarry({ ...carry, pack: true, health: 40 })
  expect([full.ammo.bullets, full.health, full.armor, ammoMax(full, 'shells')]).toEqual([400, 40, 100, 100])
})

const thing = (rest: Partial<Pickup>): Pickup => ({ id: '1:0', kind: 'chest', u: 0, v: 0, ...rest })
const full = fullCarry(newCarry())

test.each<[string, Carry, Partial<Pickup>, string | null, string | null]>([
  ['a med kit at 90', carrying([], {}, { health: 90 }), { kind: 'medkit' }, 'med kit, 10 health', null],
  ['a med kit when whole', newCarry(), { kind: 'medkit' }, null, null],
  ['armour', newCarry(), { kind: 'armor' }, 'armor', null],
  ['a first grenade', newCarry(), { kind: 'ammo', ammo: 'grenades' }, '1 grenade', 'grenade'],
  ['bullets', newCarry(), { kind: 'ammo', ammo: 'bullets' }, '20 bullets', null],
  ['a grenade too many', full, { kind: 'ammo', ammo: 'grenades' }, null, null],
  ['a pistol', newCarry(), { weapons: ['pistol'] }, 'pistol, 12 bullets', 'pistol'],
  ['a pistol held already', carrying(['pistol']), { weapons: ['pistol'] }, '12 bullets', null],
  ['a cache', newCarry(), { weapons: ['shotgun', 'knife'] }, 'a weapons cache: shotgun, 8 shells; knife', 'knife'],
  ['a chest with nothing new', full, { weapons: ['pistol'] }, null, null],
])('what a player gets for picking up %s', (_, carry, found, said, switchTo) => {
  // A copy made beforehand shows whether a pickup changed the weapons or rounds of the carry
  // passed in.
  const before = structuredClone(carry)
  const taken = takePickup(carry, thing(found))
  expect([taken?.said ?? null, taken?.switchTo ?? null]).toEqual([said, switchTo])
  expect(carry).toEqual(before)
})

test('saved weapons come back, and bad values among them are corrected', () => {
  const kept = new Map<string, string>()
  const storage = {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, text: string) => void kept.set(key, text),
  }
  expect(loadCarry(storage)).toEqual(newCarry())
  saveCarry(storage, full)
  // Loading puts the fists first, so this also needs `WEAPONS` to begin with them.
  expect(loadCarry(storage)).toEqual(full)
  kept.set(
    'maze.carry',
    '{"weapons":["laser","bomb","laser"],"ammo":{"cells":9999,"gold":3,"bolts":"x"},"current":"bomb","health":-4}',
  )
  // The second laser and the unknown bomb are dropped, and the hand falls back to the fists. Cells
  // are cut to 300, the unknown gold and the bolts that are no number vanish, and health rises
  // from -4 to 0.
  expect(loadCarry(storage)).toEqual({ ...newCarry(), weapons: ['fists', 'laser'], ammo: { cells: 300 }, health: 0 })
})
