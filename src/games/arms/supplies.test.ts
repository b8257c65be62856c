/*
 * Checks where blocks place supplies and what a player gains by taking one. Placement is tested
 * with made-up hashes, heights and transaction counts, so each run sees the same blocks. Taking is
 * tested case by case, with a check that the carry passed in stays as it was.
 */
import { expect, test } from 'vitest'
import { hashUtf16 } from '#common/seeded.ts'
import { blockSupplies } from '../draws/supplies.ts'
import { type Carry, fullCarry, newCarry } from './carry.ts'
import { type SupplyId, takeSupply } from './supplies.ts'

const blocks = Array.from({ length: 900 }, (_, height) => ({ height, hash: `block ${height}`, txCount: height % 12 }))

test('every player finds the same supplies in a block', () => {
  const supplies = blocks.map(blockSupplies)
  // A different hash means that supplies are no longer where people know them to be.
  expect(hashUtf16(JSON.stringify(supplies)).toString(16)).toBe('e2eb0c63')
  // All 17 supplies must turn up: 12 boosts, 3 kinds of ammunition box, the stimpack and the
  // backpack.
  expect(new Set(supplies.flat().map(({ supply }) => supply)).size).toBe(17)
})

test('the first blocks have no supplies, and each kind first appears at a block of its own', () => {
  const first = (height: number) => blockSupplies({ hash: 'x', height })[0]?.id
  expect([8, 12, 15, 41].map(first)).toEqual([
    '8:s:debut-goggles',
    '12:s:debut-hazmat',
    '15:s:debut-backpack',
    '41:s:debut-invincible',
  ])
  // `at % 2` tries heights 0 and 1 with 250 hashes each, so an empty result does not hang on one
  // hash.
  const early = Array.from({ length: 500 }, (_, at) => at).flatMap((at) => [
    ...blockSupplies({ hash: `${at}`, height: at % 2, txCount: 99 }),
    ...blockSupplies({ hash: '', height: 15 }),
  ])
  expect(early).toEqual([])
  // One hash may not show every possible id, so this gathers the ids from 900 hashes. At height
  // 70, a second supply becomes possible with the eighth transaction.
  const tries = (txCount: number) =>
    new Set(blocks.flatMap(({ hash }) => blockSupplies({ hash, height: 70, txCount }).map(({ id }) => id)))
  expect([tries(7), tries(8)]).toEqual([new Set(['70:s:0']), new Set(['70:s:0', '70:s:1'])])
})

const carrying = (change: Partial<Carry>): Carry => ({ ...newCarry(), weapons: ['fists', 'pistol', 'rpg'], ...change })
const full = fullCarry(newCarry())

// A box holds 2 rockets, but at 9 of 10 only one fits, and the message turns singular. The
// backpack raises the limit before it adds its boxes, so 200 bullets become 220. A second one
// still brings ammunition, and is refused only when nothing fits.
test.each<[string, Carry, SupplyId, string | null, string | null, Partial<Carry>]>([
  ['a stimpack at 95', carrying({ health: 95 }), 'stimpack', 'stimpack, 5 health', null, { health: 100 }],
  ['a stimpack when whole', newCarry(), 'stimpack', null, null, {}],
  ['rockets', carrying({}), 'rockets', '2 rockets', null, { ammo: { rockets: 2 } }],
  ['a last rocket', carrying({ ammo: { rockets: 9 } }), 'rockets', '1 rocket', null, { ammo: { rockets: 10 } }],
  ['rockets too many', full, 'rockets', null, null, {}],
  [
    'a backpack',
    carrying({ ammo: { bullets: 200 } }),
    'backpack',
    'a backpack: you carry twice the ammunition for the rest of this run',
    null,
    { pack: true, ammo: { bullets: 220, rockets: 2 } },
  ],
  ['a second backpack', carrying({ pack: true }), 'backpack', 'a backpack of ammunition', null, {}],
  ['a backpack too many', fullCarry({ ...full, pack: true }), 'backpack', null, null, {}],
  [
    'ammo up',
    carrying({}),
    'ammo',
    'ammo up: every weapon you carry is full',
    null,
    { ammo: { bullets: 200, rockets: 10 } },
  ],
  ['ammo up when full', full, 'ammo', null, null, {}],
  [
    'berserk',
    carrying({ health: 3 }),
    'berserk',
    'berserk: fists and blades hit five times as hard, and your health is full',
    'berserk',
    { health: 100 },
  ],
  ['speed', full, 'speed', 'speed: you run half again as fast', 'speed', {}],
])('what a player gets for taking %s', (_, carry, supply, said, boost, change) => {
  const before = structuredClone(carry)
  const taken = takeSupply(carry, { supply })
  expect([taken?.said ?? null, taken?.boost ?? null]).toEqual([said, boost])
  // Compares just the fields that a row lists, so `{}` asks for nothing more. A refused supply has
  // no carry to compare.
  if (taken) expect(taken.carry).toMatchObject(change)
  expect(carry).toEqual(before)
})
