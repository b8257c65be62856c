/*
 * Feeds hand-made run data to the functions that write the texts of the pause menu and the wrist
 * display, and compares the results. Both displays get the same carry, so they have to agree on
 * the weapon in hand and its 14 shells.
 */
import { expect, test } from 'vitest'
import { fullCarry, newCarry } from '#games/arms/carry.ts'
import { wristOf } from '../headset/cards.ts'
import { newLife, newRun } from '../runs/run.ts'
import { formatRunTime, snapshotOf } from './snapshot.ts'

/**
 * 3599.9 shows that fractions are cut off: rounding would give 3600 and thus "1h 0m".
 */
const times = [
  [59, '0m 59s'],
  [3599.9, '59m 59s'],
  [3600, '1h 0m'],
  [3725, '1h 2m'],
] as const
test.each(times)('a run of %i seconds is shown as %s', (seconds, text) => expect(formatRunTime(seconds)).toBe(text))

test('the menu and the wrist display show what the player carries', () => {
  const carry = { ...newCarry(), weapons: ['fists', 'shotgun'], current: 'shotgun', ammo: { shells: 14 }, health: 25 }
  const kept = { carry, run: newRun(), life: newLife(), isCarryNew: false }
  const opened = {
    keys: new Map([[8, 'red' as const]]),
    switched: new Set<number>(),
    secrets: new Set<number>(),
    gone: new Set<string>(),
  }
  // The shield comes first but has less time left, so the expected order proves the sorting. Both
  // times are rounded up.
  const boosts = new Map([['shield', 3.2] as const, ['speed', 11.5] as const])
  const { keys, boosts: running, weapons } = snapshotOf({ kept, opened, boosts })
  expect([keys, running]).toEqual([['red'], ['speed (12s)', 'shield (4s)']])
  expect(weapons.map(({ rounds, isInHand }) => [rounds, isInHand])).toEqual([
    [null, false],
    ['14 / 50 shells', true],
  ])
  expect(wristOf(kept)).toEqual({ percent: 25, isLow: true, weapon: 'Shotgun', rounds: 14 })
  // Fists need no ammunition, so even a full carry shows no rounds.
  expect(wristOf({ carry: { ...fullCarry(carry), current: 'fists' } })).toMatchObject({ rounds: null })
})
