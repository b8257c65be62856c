/*
 * Fights raids against a sample city and checks three things in turn: the field built from the
 * city, the outcome of the battle, and the verdict of `verifyRaid` on the filed record. One city
 * and one raid are made while the module loads, and the later tests share them. The failing cases
 * are variants of that raid, so they mean something only while the unchanged raid passes.
 */
import { expect, test } from 'vitest'
import { openCity, stand } from '../sim/samples.testing.ts'
import type { Army, CityState } from '../sim/state.ts'
import { battleFieldOfCity, foughtRaid, type RaidBody, raidLoot, startRaidBattle } from './raid.ts'
import { type FiledRaid, verifyRaid } from './verify.ts'

const marching: Army = { militia: 40, archer: 30, brute: 20 }

/**
 * The order of the `stand` calls matters, because the field lists the town hall first and then the
 * other buildings in the city's order.
 */
function defended(changes: Partial<CityState> = {}): CityState {
  const city = openCity({ funds: 12_345, army: { militia: 40, archer: 30, brute: 5 }, ...changes })
  stand(city, 'police', 20, 40)
  stand(city, 'base', 40, 40)
  stand(city, 'R3', 24, 44)
  return city
}

/** Fights a raid as its raider would, and returns it as the network lists it. */
function fought(city: CityState, steps = 1_800): FiledRaid {
  const [edge, seed, era] = ['s', 'a raid', 1] as const
  const { battle } = startRaidBattle(city, edge, seed, marching, era)
  const ids = battle.units.filter(({ team }) => team === 0).map(({ id }) => id)
  battle.command({ k: 'move', ids, x: 32 * 256, y: 45 * 256 })
  for (let step = 0; step < steps; step++) {
    // A raid fought for 150 steps or fewer never gets this second command.
    if (step === 150) battle.command({ k: 'amove', ids, x: 32 * 256, y: 38 * 256 })
    battle.step()
  }
  // Steps after the end don't count, since `foughtRaid` takes the ticks from the result once there
  // is one. The trip through JSON leaves only what a filed raid can hold.
  return JSON.parse(JSON.stringify({ edge, seed, ...foughtRaid(battle, marching, era, city) }))
}

test('the buildings of a city get their strength, armor and garrison for a battle', () => {
  const city = defended({ era: 2 })
  city.stats.pop = 120_000
  const going = stand(city, 'clinic', 4, 4, { state: 'up' })
  stand(city, 'R3', 8, 8, { state: 'rubble' })
  const { plot, ids } = battleFieldOfCity(city)
  const [seat, police, base, home, clinic, ...rest] = plot.buildings
  // Of the 120,000 citizens only 50,000 count, which adds 5,000 hit points. The garrison is the
  // city's army plus the town hall's own guard. Era 2 changes nothing yet, as the field holds
  // first-era values.
  expect(seat).toMatchObject({ kind: 'seat', hp: 7_400, garrison: { militia: 42, archer: 32, brute: 5 }, ring: 6 })
  expect(police).toMatchObject({ kind: 'warehouse', armor: 2, shoots: { range: 6 } })
  expect(base).toMatchObject({ kind: 'hall', armor: 3, shoots: { range: 7 } })
  expect(home).toMatchObject({ armor: 1, shoots: null, hp: 120 * (home?.w ?? 0) * (home?.h ?? 0) })
  // An unfinished civic building has half of 220 hit points for each tile.
  expect(clinic?.hp).toBe(110 * going.w * going.h)
  expect([rest, ids.length, plot.entries.n.length]).toEqual([[], 5, 64])
  expect([raidLoot('raider', 12_345), raidLoot('raider', -500), raidLoot('defender', 99)]).toEqual([1_234, 0, 0])
})

const city = defended()
const raid = fought(city)

test('the same raid comes out the same on every device', () => {
  expect(raid).toMatchObject({ result: { winner: 'raider' }, loot: 1_234 })
  // The hash pins the exact course of the battle, so a change to the battle's rules can alter it
  // even if the winner stays the same.
  expect(raid.result).toEqual({ winner: 'raider', ticks: 345, hash: '05890403' })
  // All 42 defending militia fell, the guard's 2 among them, but the city loses only its own: 42 *
  // 40 / 42 = 40.
  expect(raid.lost).toEqual({
    raiders: { militia: 4, archer: 1, brute: 0 },
    defenders: { militia: 40, archer: 30, brute: 5 },
  })
})

test('an honest raid passes the check, even if it was called off', () => {
  expect(verifyRaid(raid, city, marching, 1)).toEqual({ ok: true })
  // Stopping at step 112, before there is a result, files the raid as called off and won by the
  // defender.
  const off = fought(city, 112)
  expect(off).toMatchObject({ result: { winner: 'defender', ticks: 112, calledOff: 112 }, loot: 0 })
  expect(verifyRaid(off, city, marching, 1)).toEqual({ ok: true })
})

/** The type of a filed raid as this app writes it, so that the tests can change single fields. */
type Filed = RaidBody & { edge: string }
/**
 * Works on a deep copy, because the other cases still need the shared raid as it was fought.
 */
const changed = (change: (copy: Filed) => void): FiledRaid => {
  const copy = structuredClone(raid) as Filed
  change(copy)
  return copy
}
const REPLAYED = 'replayed, it does not end as it says'

// In the case with another goal, 8192 is 32 * 256 and 8448 is 33 * 256, so the first march ends
// one tile further east.
test.each<[string, FiledRaid, string]>([
  ['one command less', changed((one) => one.commands.pop()), REPLAYED],
  ['another goal', { ...raid, commands: JSON.parse(JSON.stringify(raid.commands).replace('8192', '8448')) }, REPLAYED],
  ['another seed', { ...raid, seed: 'luck' }, REPLAYED],
  ['another winner', changed((one) => (one.result.winner = 'defender')), REPLAYED],
  ['one step more', changed((one) => one.result.ticks++), REPLAYED],
  ['another edge', changed((one) => (one.edge = 'n')), REPLAYED],
  ['one dollar more', changed((one) => one.loot++), 'it takes other than a tenth'],
  ['one fallen raider less', changed((one) => one.lost.raiders.militia--), "its losses are not the battle's"],
  ['one fallen defender more', changed((one) => one.lost.defenders.militia++), "its losses are not the battle's"],
  ['a larger army', changed((one) => one.army.archer++), "it marched with more archer than the raider's city had"],
  ['no count', { ...raid, army: { archer: 1, brute: 1 } }, "it marched with more militia than the raider's city had"],
  ['another era', changed((one) => (one.era = 2)), "its era is not the raider's"],
  ['no time', changed((one) => (one.result.calledOff = 1_801)), 'it was called off at no time at all'],
  ['no army', { ...raid, army: null }, "it marched with more militia than the raider's city had"],
  ['no result', { ...raid, result: undefined }, REPLAYED],
  ['no losses', { ...raid, lost: 'none' }, "its losses are not the battle's"],
  ['no commands', { ...raid, commands: 7 }, REPLAYED],
])('a raid with %s fails the check', (_, filed, why) => {
  expect(verifyRaid(filed, city, marching, 1)).toEqual({ ok: false, why })
})
