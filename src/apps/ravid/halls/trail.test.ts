/*
 * Checks the halls and words made from a trail against two made-up levels: `a` with 3 nodes, and
 * `a1` with 90, which fill three pages. One trail of four places is cut to different lengths to
 * stand for the steps of a visit.
 */
import { expect, test } from 'vitest'
import type { SumarisLevel } from '../data/level.ts'
import { hallOf, placeOf, placeWords, type Trail, trailWords } from './trail.ts'
import { hallSpawn } from './walking.ts'

const level = (at: string, many: number): SumarisLevel => ({
  at,
  title: at.toUpperCase(),
  trail: [],
  more: 0,
  links: [],
  nodes: Array.from({ length: many }, (_, n) => ({
    id: `${n}`,
    label: `${at} ${n}`,
    kind: 'cluster',
    at: `${at}${n}`,
  })),
})
const levels = { a: level('a', 3), a1: level('a1', 90) }
const start = { at: 'a' }
const TRAIL: Trail = [
  { at: 'a', page: 1 },
  { at: 'a1', page: 1 },
  { at: 'a1', page: 2 },
  { at: 'a1', page: 3 },
]
/**
 * `slice` loses the type's promise of at least one place, hence the cast. `many` must be 1 or
 * more.
 */
const until = (many: number) => TRAIL.slice(0, many) as unknown as Trail
const hall = (trail: Trail) => {
  const built = hallOf(trail, levels, 'Varnok', start)
  if (!built) throw new Error('There is no hall.')
  return built
}

// In the trail of three, the places after the lobby are pages 1 and 2 of `a1`. Only page 1 counts,
// so the player is one door in.
test('only the lobby has a door to the app, and further pages of a level do not count as deeper', () => {
  expect([hall(until(1)).ahead, hall(until(2)).ahead]).toEqual(['Open Varnok', null])
  expect(placeWords(until(1), hall(until(1)))).toBe('the lobby · 3 things')
  expect(placeWords(until(3), hall(until(3)))).toMatch(/^one door in · 2 of 3 · /)
  expect(trailWords('Varnok', TRAIL, levels)).toBe('Varnok › A › A1')
  expect(TRAIL.map((_, n) => hall(until(n + 1)).back)).toEqual([
    'Out to the city',
    'Back to A',
    'Back to A1 (1 of 3)',
    'Back to A1 (2 of 3)',
  ])
})

test('players who come back stand in front of the door that they took', () => {
  const back = hall(until(3))
  const more = back.slots.find(({ to }) => to?.page === 3)
  expect(hallSpawn(back, placeOf(TRAIL)).z).toBe(more?.z)
})

test('there is no hall before its level is known', () => {
  expect(hallOf([{ at: 'unread', page: 1 }], levels, 'Varnok', start)).toBeNull()
})
