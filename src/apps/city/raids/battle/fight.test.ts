/*
 * Drives a `Fight` without a screen, first by its clock and then by taps, and checks apart from it
 * how steps are written as time. The fights share one town, army and seed, while `start` makes a
 * new fight for each test. That sharing relies on what the first test proves: a fight leaves the
 * town it was given unchanged. Orders are checked through the battle's log, in the order in which
 * the taps were sent.
 */
import { expect, test } from 'vitest'
import { grownTown } from '../../map/town.testing.ts'
import { encodeSnapshot } from '../../sim/saved/snapshot.ts'
import { formatBattleClock } from './battle-words.ts'
import { Fight } from './fight.ts'

const { city, plot } = grownTown(1)
const army = { militia: 20, archer: 12, brute: 6 }
const start = () => new Fight({ sim: city, plot, army, era: 1, edge: 's', seed: 'a' })

test('a battle runs by the clock, twice as fast at double speed, and leaves the real city unchanged', () => {
  const before = encodeSnapshot(city)
  const fight = start()
  // Ten frames of 60 ms make 600 ms, or 6 steps of 100 ms. No single frame fills a step, so the
  // rest must be carried over.
  for (let frame = 1; frame <= 10; frame++) fight.advance(60, 60 * frame)
  expect(fight.battle.t).toBe(6)
  // Another 1,200 ms make 12 steps, and 6 + 12 = 18.
  for (let frame = 11; frame <= 20; frame++) fight.advance(2 * 60, 60 * frame)
  expect(fight.battle.t).toBe(18)
  fight.run(1_800)
  // The order counts: the first `tearDown` reports the fallen buildings, and the second has
  // nothing new to report.
  expect([fight.figures().isOver, fight.tearDown(), fight.tearDown()]).toEqual([true, true, false])
  expect(fight.city.buildings.some(({ state }) => state === 'rubble')).toBe(true)
  expect(encodeSnapshot(city)).toBe(before)
})

test('a tap in a battle sends troops at the defender there, or else at the building, or else to the place', () => {
  const fight = start()
  const { battle, ids } = fight
  const guard = battle.units.find(({ team }) => team === 1)
  if (!guard) throw new Error('Nobody guards the town hall.')
  const seat = fight.city.buildings.find(({ kind }) => kind === 'seat')
  const home = fight.city.buildings.findLast(({ z }) => z === 1)
  if (!seat || !home) throw new Error('That is no town.')
  // The battle measures in 256 units to a tile. A tap on tile 1, 62 aims at the tile's middle: 256
  // + 128 = 384 and 62 × 256 + 128 = 16,000.
  const at = (units: number) => Math.floor(units / 256)

  fight.send({ x: at(guard.x), y: at(guard.y), building: seat }, 'archer', false, 0)
  fight.send({ x: home.x, y: home.y, building: home }, 'all', false, 0)
  fight.send({ x: 1, y: 62 }, 'all', true, 0)
  fight.send({ x: 1, y: 62 }, 'all', false, 0)
  const [guarded, built, past, fought] = battle.log
  expect(guarded?.ids).toHaveLength(12)
  expect(battle.unit((guarded as { target: number }).target)?.team).toBe(1)
  // Buildings are targeted by their place in `ids` counted from 1, while `battle.buildings` below
  // is indexed from 0.
  expect(built).toMatchObject({ k: 'attack', target: ids.indexOf(home.id) + 1 })
  expect(past).toMatchObject({ k: 'move', x: 384, y: 16_000 })
  expect(fought).toMatchObject({ k: 'amove' })
  expect(fight.view.marks().map(({ kind }) => kind)).toEqual(['attack', 'attack', 'move', 'amove'])

  const building = battle.buildings[ids.indexOf(home.id)]
  // With no strength left the building is no target any more, so the same tap becomes a march to
  // the place.
  if (building) building.hp = 0
  fight.send({ x: home.x, y: home.y, building: home }, 'all', false, 0)
  expect(battle.log.at(-1)?.k).toBe('amove')
})

test.each([
  [1_800, '3:00'],
  [1_791, '3:00'],
  [1_790, '2:59'],
  [0, '0:00'],
])('%i steps of a battle are %s on its clock', (steps, text) => expect(formatBattleClock(steps)).toBe(text))
