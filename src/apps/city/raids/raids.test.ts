/*
 * Plays raids for stakes from ticket to aftermath, between Ann's city and Bob's, on a test network
 * that the tests share. A test marches, fights the battle to its end, files the record, and then
 * takes the raid in on one side or both, comparing funds, troops and banners before and after. New
 * parcels for each test keep the lists of raids from getting mixed up. The wallet, `told` and the
 * network's settings are shared too, so a test that changes one sets it again where that matters.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { foughtRaid, startRaidBattle } from '../army/raid.ts'
import type { BannerText } from '../play/told/event-banner.ts'
import type { CityInPlay } from '../saves/city-in-play.ts'
import { openCity } from '../saves/open-city.ts'
import { openReader, settlePlots } from '../saves/reader.testing.ts'
import { saveCity } from '../saves/save-city.ts'
import type { CityAction } from '../sim/actions/action.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { tickCity } from '../sim/tick.ts'
import { noteBegun } from './raids-out.ts'
import { type OpenBattle, setOut } from './set-out.ts'
import { takeInRaids } from './take-in.ts'
import { fileFoughtRaid, unfiledRaids } from './unfiled.ts'

const reader = openReader()
const { city: house } = reader.world.apps
const ann = person('ann')
const bob = person('bob')
const { signal } = new AbortController()
let anns = ''
let bobs = ''
let cities = 0
let told: string[] = []

/** From here on, the test uses this person's wallet. */
const asUser = (who: typeof ann) => fakeFacade({ wallet: walletOf(reader.world, who) })

async function open(parcel: string, who: typeof ann): Promise<CityInPlay> {
  // `openCity` can also return a city that is only visited. The check makes that a clear error and
  // narrows the type for the lines below.
  const opened = await openCity(parcel, { me: who.address, mine: true, signal })
  if (opened.visiting) throw new Error('It is their own city.')
  opened.city.isNew = false
  return opened.city
}
const host = (city: CityInPlay) => ({
  city,
  act: (action: CityAction) => applyAction(city.sim, action).ok,
  // Keeps only the titles. `told` is looked up at each call, so a test can start a new list by
  // assigning an empty one.
  tell: (banners: readonly BannerText[]) => told.push(...banners.map(({ title }) => title)),
})
const takeIn = (city: CityInPlay) => takeInRaids(host(city), signal)

/** Gives the city four bases, troops for them, and money that nobody has paid. */
function arm({ sim }: CityInPlay, troops: number): void {
  applyAction(sim, { k: 'buy', amount: 100_000, txid: 'a'.repeat(64) })
  // Tries places four tiles apart until the city has four bases. The result of `applyAction` is
  // ignored, so a place where nothing can be built is simply passed over.
  for (let y = 4; y < 60; y += 4)
    for (let x = 4; x < 60; x += 4)
      if (sim.buildings.filter(({ kind }) => kind === 'base').length < 4)
        applyAction(sim, { k: 'build', kind: 'base', x, y })
  for (let week = 0; week < 40; week++) tickCity(sim)
  // Orders at most 30 at a time: 90 troops make three orders of 30, and 100 would make a fourth of
  // 10.
  for (let left = troops; left > 0; left -= 30) applyAction(sim, { k: 'train', unit: 'brute', n: Math.min(30, left) })
  for (let week = 0; week < 5; week++) tickCity(sim)
}

beforeEach(async () => {
  // The first test gets 1.0 and 2.0, the second 3.0 and 4.0. The lists of raids outlive a test,
  // and a raid that is still out would stop the same parcel from marching again.
  anns = `${++cities}.0`
  bobs = `${++cities}.0`
  await settlePlots(reader, bob, [bobs])
  const theirs = await open(bobs, bob)
  applyAction(theirs.sim, { k: 'name', name: 'Bobtown' })
  applyAction(theirs.sim, { k: 'buy', amount: 60_000, txid: 'b'.repeat(64) })
  // A raid reads its target from the save on chain, so Bob's city has to be saved before Ann can
  // march on it.
  await saveCity(theirs)
  await settlePlots(reader, ann, [anns])
  const own = await open(anns, ann)
  applyAction(own.sim, { k: 'name', name: 'Annville' })
  arm(own, 90)
  await saveCity(own)
})
afterAll(() => reader.close())

/**
 * A function, because `bobs` changes before each test.
 */
const target = () => ({ parcel: bobs, name: 'Bobtown', dx: 0, dy: 1, here: false, stakes: true })
const quietly = (city: CityInPlay) => ({ onStep: () => {}, takeIn: () => takeIn(city), signal })
const march = (city: CityInPlay) => setOut(city, target(), quietly(city))

/**
 * Fights without giving a single command. It starts from the same city, edge, seed, army and era
 * as the battle that `setOut` returned, and the result is the record to be filed.
 */
function fight({ target: { sim }, army, era, edge, seed }: OpenBattle) {
  const { battle } = startRaidBattle(sim, edge, seed, army, era)
  while (!battle.result) battle.step()
  return foughtRaid(battle, army, era, sim)
}

test('the loot of a raid changes hands only once, though the app closes before the network answers', async () => {
  const own = await open(anns, ann)
  const battle = await march(own)
  const body = fight(battle)
  expect([body.result.winner, body.loot > 5_000]).toEqual(['raider', true])
  reader.silent = true
  // Both tries fail, but the raid must wait in the list only once.
  for (const _ of ['once', 'again']) await expect(fileFoughtRaid(anns, battle.ticket?.id ?? '', body)).rejects.toThrow()
  reader.silent = false
  expect(unfiledRaids.all()).toHaveLength(1)
  // The network files the raid, but the app closes before the answer comes.
  const hit = reader.trouble('raid/file', 'killed')
  void fileFoughtRaid(anns, battle.ticket?.id ?? '', body)
  await hit
  expect(unfiledRaids.all()).toHaveLength(1)

  const before = own.sim.funds
  const troops = own.sim.army.brute
  // Two calls at the same time and a third after them: the loot must still be added once, and only
  // the fallen troops taken away.
  await Promise.all([takeIn(own), takeIn(own)])
  await takeIn(own)
  expect([own.sim.funds - before, troops - own.sim.army.brute]).toEqual([body.loot, body.lost.raiders.brute])
  expect(unfiledRaids.all()).toEqual([])
  await saveCity(own)

  asUser(bob)
  const theirs = await open(bobs, bob)
  const rich = theirs.sim.funds
  // Drops the banners that Ann's city showed, so that the list below holds Bob's alone.
  told = []
  await takeIn(theirs)
  await takeIn(theirs)
  expect([rich - theirs.sim.funds, told]).toEqual([body.loot, ['Annville raided Bobtown']])
  await saveCity(theirs)
  asUser(ann)
})

test('if the wallet was locked when a raid ended, the surviving troops still come home', async () => {
  const own = await open(anns, ann)
  const battle = await march(own)
  const body = fight(battle)
  // Only signing fails, as with a locked wallet; the rest of the wallet works as before.
  const signRecord = () => Promise.reject(new Failure('locked', 'unlock first'))
  fakeFacade({ wallet: { ...walletOf(reader.world, ann), signRecord } })
  await expect(fileFoughtRaid(anns, battle.ticket?.id ?? '', body)).rejects.toThrow('unlock first')
  asUser(ann)
  const troops = own.sim.army.brute
  await takeIn(own)
  expect(troops - own.sim.army.brute).toBe(body.lost.raiders.brute)
  // Some troops must have survived. Otherwise the check above would also pass if the whole army
  // counted as lost.
  expect(body.lost.raiders.brute).toBeLessThan(battle.army.brute)
})

test('a raid with a forged record brings no loot, and its fallen troops are lost all the same', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const own = await open(anns, ann)
  const battle = await march(own)
  const body = fight(battle)
  // Claims 27 fallen defenders, and one more in loot than the battle gave. The raiders' own losses
  // stay true, so they can be compared below.
  const lost = { ...body.lost, defenders: { militia: 9, archer: 9, brute: 9 } }
  await fileFoughtRaid(anns, battle.ticket?.id ?? '', { ...body, lost, loot: body.loot + 1 })
  const before = own.sim.funds
  const troops = own.sim.army.brute
  await takeIn(own)
  expect([own.sim.funds - before, troops - own.sim.army.brute]).toEqual([0, body.lost.raiders.brute])
  const theirs = await open(bobs, bob)
  const rich = theirs.sim.funds
  told = []
  await takeIn(theirs)
  expect([theirs.sim.funds, told, theirs.sim.raids]).toEqual([rich, [], own.sim.raids])
  expect(theirs.sim.log.at(-1)).toMatchObject({ k: 'raided', lost: { militia: 0, archer: 0, brute: 0 } })
})

test('a battle that has not begun can still be fought, and one that was left counts as lost at a given time', async () => {
  const own = await open(anns, ann)
  const battle = await march(own)
  // The very same object comes back, from the battles that have not begun, so no second ticket is
  // asked for.
  expect(await march(own)).toBe(battle)
  // This fails before anything is saved or read, so no city has to exist at 40.0.
  await expect(setOut(own, { ...target(), parcel: '40.0' }, quietly(own))).rejects.toThrow(/on its way to Bobtown/)
  // The raid stays out but its battle can't be opened any more, which is why the next message is a
  // different one.
  noteBegun(battle)
  await expect(march(own)).rejects.toThrow(/on Bobtown, was never finished. It counts as lost at \d/)
  await fileFoughtRaid(anns, battle.ticket?.id ?? '', fight(battle))
  await takeIn(own)
  await takeIn(await open(bobs, bob))
})

test('a raid that is never filed costs the troops that marched, and nobody else hears of it', async () => {
  const own = await open(anns, ann)
  // With a life of minus one second, the ticket has run out as soon as it is given.
  house.ticketSeconds = -1
  const { army } = await march(own)
  house.ticketSeconds = 900
  told = []
  await takeIn(own)
  expect([own.sim.army.brute, told]).toEqual([0, ['A raid ran out of time']])
  // Shows that troops did march, so the zero above is a real loss.
  expect(army.brute).toBeGreaterThan(0)
  const theirs = await open(bobs, bob)
  const known = theirs.sim.raids.length
  await takeIn(theirs)
  expect(theirs.sim.raids).toHaveLength(known)
  // The raid has run out and no longer blocks the city. The march gets as far as reading the
  // city's own save, and fails there because no troops are left.
  await expect(march(own)).rejects.toThrow('your city has no troops standing')
})
