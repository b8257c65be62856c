/*
 * Checks which districts `lookAround` finds in a maze made from 300 test districts. One constant
 * opening is used for all doors, so a view with shut doors can be compared with an open one from
 * the same spot.
 */
import { expect, test } from 'vitest'
import { mazeOf } from '../layout/build.ts'
import { keyX, keyY, toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { lookAround } from './sight.ts'

const maze = mazeOf(someDistricts(300))

function seenFrom(x: number, z: number, opening: number): number[] {
  const seen = new Set<number>()
  lookAround(maze, x, z, 400, () => opening, seen)
  return [...seen].sort((a, b) => a - b)
}

test('a player sees their own room while its doors are shut, a few more when they are open, and some even from inside the rock', () => {
  let most = 0
  for (const { d, ox, oy } of maze.rooms.values()) {
    const x = toWorld(ox)
    const z = toWorld(oy)
    const shut = seenFrom(x, z, 0)
    const open = seenFrom(x, z, 1)
    expect(shut).toContain(d.height)
    // Opening doors may add districts to the view but must not remove one.
    expect(open).toEqual(expect.arrayContaining(shut))
    most = Math.max(most, open.length)
  }
  expect([most > 3, most < 12]).toEqual([true, true])
  // Picks a door with a closed cell beside it, to look out from inside that cell.
  const rock = [...maze.doors.keys()].find((key) => !maze.grid.isOpen(keyX(key) + 1, keyY(key))) ?? 0
  expect(seenFrom(toWorld(keyX(rock) + 1), toWorld(keyY(rock)), 0).length).toBeGreaterThan(0)
})
