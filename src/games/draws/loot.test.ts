/*
 * Pins down what blocks hold: a fingerprint over many blocks catches any change to the draws, and
 * single heights check the rules for first appearances and chest sizes.
 */
import { expect, test } from 'vitest'
import { hashUtf16 } from '#common/seeded.ts'
import { blockExtras, blockLoot } from './loot.ts'

/**
 * The counts run from 0 to 69, so they cover both the fewest draws, 2, and the most, 7 from 32
 * transactions on.
 */
const blocks = Array.from({ length: 800 }, (_, height) => ({ height, hash: `block ${height}`, txCount: height % 70 }))

test('every player finds the same things in a block', () => {
  const loot = blocks.map((block) => [...blockLoot(block), ...blockExtras(block)])
  // A different hash means that things are no longer where people know them to be.
  expect(hashUtf16(JSON.stringify(loot)).toString(16)).toBe('61ef0d4e')
  expect(new Set(loot.flat().map(({ id }) => id)).size).toBe(loot.flat().length)
})

test('the first block has no weapons, and chests in later blocks hold more of them', () => {
  const at = (height: number) => blockLoot({ hash: 'x', height, txCount: 99 })
  expect(at(0).filter(({ kind }) => kind === 'chest' || kind === 'ammo')).toEqual([])
  expect(at(2)[0]).toMatchObject({ id: '2:debut', weapons: ['pistol'] })
  const chests = blocks.flatMap((block) => blockLoot(block).map(({ weapons = [] }) => [block.height, weapons.length]))
  // Below block 25 a chest has no cache draws, so it holds one weapon at most; later, two cache
  // draws can raise that to three.
  expect(Math.max(...chests.map(([height = 0, size = 0]) => (height < 25 ? size : 0)))).toBe(1)
  expect(Math.max(...chests.map(([, size = 0]) => size))).toBe(3)
  expect(blockExtras({ hash: 'x', height: 40 }).map(({ id }) => id)).toContain('40:flamer')
  expect([blockLoot({ height: 9 }), blockExtras({ hash: '', height: 40 })]).toEqual([[], []])
})
