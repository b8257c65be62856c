/*
 * Tests the view from above, from dividing the maze into areas to the direction in which the
 * player faces. `Areas` finds the area around a cell, `Framing` decides when to switch to it,
 * `lookAt` fits it to the screen, and `Camera` moves there. The tests share one maze, with a room
 * and a passage cell picked from it, but make their own `Areas`, so no remembered area passes from
 * one test to another. Times are passed in as plain numbers, so nothing waits for a real clock.
 */
import { expect, test } from 'vitest'
import { mazeOf } from '../layout/build.ts'
import { keyX, keyY, toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { Areas, Framing, isInside, isShown } from './areas.ts'
import { Camera, lookAt } from './camera.ts'
import { Steering } from './steering.ts'

const maze = mazeOf(someDistricts(30))
const room = maze.rooms.get(3)
const way = maze.corridors.get(3)
// Stops at once if the sample maze lacks the room or the passage. It also tells the compiler that
// both exist in the tests below.
if (!room || !way?.[0]) throw new Error('There is no such room.')
const wayX = keyX(way[0])
const wayY = keyY(way[0])

test('seen from above, a room is shown with its walls, and a passage as a whole but without the rooms', () => {
  const areas = new Areas(maze)
  const inside = areas.at(room.ox, room.oy)
  expect(inside).toMatchObject({ x0: room.x0, y1: room.y1 })
  // A room's bounds include its walls. `isShown` accepts the bounds themselves but `isInside` does
  // not, so a corner tells the two apart.
  expect([isShown(inside, room.x0, room.y0), isInside(inside, room.x0, room.y0)]).toEqual([true, false])

  const passage = areas.at(wayX, wayY)
  const cells = [...(passage.stretch?.cells ?? [])]
  // The check with `every` would pass for an empty list, and a single cell would not prove that
  // the area spreads along the passage.
  expect(cells.length).toBeGreaterThan(1)
  expect(cells.every((key) => maze.grid.isOpen(keyX(key), keyY(key)) && !maze.grid.isRoom(keyX(key), keyY(key)))).toBe(
    true,
  )
  // Compares the objects themselves, as `Framing` does. A new object for each cell would look like
  // a new area at every step.
  expect(cells.every((key) => areas.at(keyX(key), keyY(key)) === passage)).toBe(true)
  // The passage's walls are shown, but they are not inside it.
  const wall = cells.flatMap((key) => [key + 1, key - 1]).find((key) => !maze.grid.isOpen(keyX(key), keyY(key))) ?? 0
  expect([isShown(passage, keyX(wall), keyY(wall)), isInside(passage, keyX(wall), keyY(wall))]).toEqual([true, false])
})

test('the camera does not move when the player steps over a threshold and back', () => {
  const framing = new Framing(new Areas(maze), room.ox, room.oy)
  const { area } = framing
  // The switch needs more than 0.14 in the new area without a break. Going back at 1.1 cancels the
  // first attempt, so the count starts anew at 1.2, and at 1.3 only 0.1 has passed. At 1.4 it is
  // 0.2, and the area changes.
  framing.step(wayX, wayY, 1)
  framing.step(room.ox, room.oy, 1.1)
  framing.step(wayX, wayY, 1.2)
  framing.step(wayX, wayY, 1.3)
  expect(framing.area).toBe(area)
  framing.step(wayX, wayY, 1.4)
  expect([framing.area === area, framing.before]).toEqual([false, area])
  // 0.7 after the switch, which is more than the 0.6 for which the old area is kept.
  framing.step(wayX, wayY, 2.1)
  expect(framing.before).toBeNull()
})

/**
 * Bounds include both ends, so 0 to 8 are 9 cells, and 600 pixels give 600 / 9 each. In the second
 * view, 12 cells fill 720 pixels at 60 each, but only 400 / 60, about 6.7, of the 10 columns fit.
 * The player is at column 2, so the view stops at the left edge, which lies at -0.5 because whole
 * numbers are the middles of cells.
 */
const views = [
  // The first area is small, and is shown in the middle. On the tall screen, the second one fills the height and is cut
  // off at the sides.
  [
    { x0: 0, y0: 0, x1: 8, y1: 8 },
    { width: 900, height: 600 },
    { tile: 600 / 9, cx: 4, cy: 4 },
  ],
  [
    { x0: 0, y0: 0, x1: 9, y1: 11 },
    { width: 400, height: 720 },
    { tile: 60, cx: 400 / 120 - 0.5, cy: 5.5 },
  ],
  // On the first of these screens, a cell is never smaller than 40 pixels. On the second, it is never larger than 100.
  [{ x0: 0, y0: 0, x1: 99, y1: 99 }, { width: 600, height: 480 }, { tile: 40 }],
  [{ x0: 0, y0: 0, x1: 1, y1: 1 }, { width: 600, height: 540 }, { tile: 100 }],
] as const
test.each(views)('seen from above, the area %o on a screen of %o is shown at %o', (area, screen, look) => {
  const seen = lookAt(area, 2, 2, screen)
  // Checks only the values that a view names; the last two name just `tile`.
  for (const [name, value] of Object.entries(look)) expect(seen[name as keyof typeof seen]).toBeCloseTo(value)
})

test('the camera glides to the next area', () => {
  const areas = new Areas(maze)
  const here = areas.at(room.ox, room.oy)
  const there = areas.at(wayX, wayY)
  const camera = new Camera()
  const screen = { width: 400, height: 700 }
  const see = (area: typeof here, time: number) => camera.step(area, wayX, wayY, screen, time, 0, 1)
  const before = see(here, 1)
  const start = see(there, 1.02)
  const end = see(there, 1.5)
  // Just 0.02 after the area changed, the picture has not jumped.
  expect([start.ox, start.oy]).toEqual([before.ox, before.oy])
  const goal = lookAt(there, wayX, wayY, screen)
  // 200 is half the width of the screen. The goal's middle is placed there, rounded to whole
  // pixels.
  expect(end.ox).toBeCloseTo(Math.round(200 - goal.cx * goal.tile))
})

test('the player faces the mouse or the way a finger drags, until neither has moved for a while', () => {
  const steering = new Steering()
  const camera = { ox: 0, oy: 0, tile: 10 }
  const player = { x: toWorld(200), z: toWorld(200) }
  expect(steering.aim(0.1, camera, player)).toBeNull()
  // To the east.
  steering.point(2_050, 1_997)
  expect(steering.aim(0.1, camera, player)).toBeCloseTo(-Math.PI / 2)
  steering.dragBy(0, -8)
  steering.dragBy(0, -8)
  // The drag came last, so it replaces the mouse. Up is 0 and right is -π/2, so angles grow
  // counterclockwise.
  expect(steering.aim(0.1, camera, player)).toBeCloseTo(0)
  expect(steering.aim(2, camera, player)).toBeNull()
})
