/*
 * Checks how the sentence begins for each mode, and the whole sentence when the mode has an end.
 */
import { expect, test } from 'vitest'
import { modeLine } from './mode-line.ts'

/**
 * The pattern accepts any wording of this time, because the device's language and time zone decide
 * it.
 */
const peaceAt = 1_900_000_000

test.each([
  [{ mode: 'peace' }, /^Peaceful: nobody/],
  [{ mode: 'geo' }, /^In Geopolitics: your/],
  [{ mode: 'geo', chosen: 'hard' }, /^Party mode chosen; until it opens/],
  [{ mode: 'hard' }, /^In party mode: a raid won/],
  [{ mode: 'hard', peaceAt, stepsTo: 'geo' }, /^In party mode until .+, then Geopolitics$/],
] as const)('the screen says in one line what the mode of a nation means: %o', (nation, line) => {
  expect(modeLine(nation)).toMatch(line)
})
