/*
 * Takes cities through opening, keeping, saving, paying and raiding, with one test reader
 * answering for the chain. Several tests found a city, play some weeks and then take it out of
 * play or clear its copies, so that the next opening must find it by another route. State hashes
 * show whether the same city came back. The reader, the device's stores, the cities in play and
 * the remembered districts outlive a test, so each founded city needs a plot of its own.
 */
import { IDBFactory } from 'fake-indexeddb'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { hosts } from '#common/hosts.ts'
import { useRequest as answerRequests, request } from '#common/request.ts'
import { person } from '../../../../test/person.ts'
import type { CityAction, LoggedAction } from '../sim/actions/action.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { encodeActionLog } from '../sim/saved/action-log.ts'
import { cityStateHash } from '../sim/saved/state-hash.ts'
import { tickCity } from '../sim/tick.ts'
import { partEnds } from './chain/cut-save.ts'
import { readCitySaves, savesInLine } from './chain/read-saves.ts'
import { type CityInPlay, keepCity, putInPlay, takeOutOfPlay } from './city-in-play.ts'
import { keyOfCopy, keyOfSummary } from './device/copy.ts'
import { evictDeviceCity } from './device/room.ts'
import { payInto } from './funds.ts'
import { openCity, readCityForRaid, type VisitedCity } from './open-city.ts'
import { playedOn } from './played-on.ts'
import { openReader, settlePlots } from './reader.testing.ts'
import { leaveCity, lookForOthers, saveCity } from './save-city.ts'

const ann = person('ann')
const bob = person('bob')
const reader = openReader()
beforeAll(() => settlePlots(reader, ann, ['1.0', '2.0', '3.0', '4.0', '5.0', '6.0', '7.0', '8.0', '10.0']))
afterAll(() => reader.close())

const signal = new AbortController().signal

/**
 * Opens as Ann and narrows the result to her own city. `mine` decides only if the chain names no
 * holder.
 */
async function open(parcel: string) {
  const opened = await openCity(parcel, { me: ann.address, mine: true, signal })
  if (opened.visiting) throw new Error('It is their own city.')
  return opened
}

/**
 * Needs a plot without saves or copies, or the first check fails. Clearing `isNew` by hand does
 * what the first money does in `takeBoughtFunds`; `openCity` does not reuse a city that is still
 * new. Naming it plays five weeks, so a first save runs from 0 to 5.
 */
async function found(parcel: string): Promise<CityInPlay> {
  const { city, lost } = await open(parcel)
  expect([city.isNew, lost]).toEqual([true, null])
  city.isNew = false
  play(city, { k: 'name', name: `Plot ${parcel}` })
  return city
}

/**
 * With 0 weeks, the next action lands in the same week as this one.
 */
function play(city: CityInPlay, action: CityAction, weeks = 5): void {
  expect(applyAction(city.sim, action)).toMatchObject({ ok: true })
  for (let week = 0; week < weeks; week++) tickCity(city.sim)
}

const tax = (r: number): CityAction => ({ k: 'tax', r, c: 5, i: 5 })
const hashOf = (city: CityInPlay) => cityStateHash(city.sim)

/** Makes this device forget the city, except for what its database holds. */
function otherDevice(city: CityInPlay): void {
  // Otherwise the next opening could return this same object from memory.
  takeOutOfPlay(city)
  localStorage.clear()
}

test('a city that is opened again while it is being saved goes on where it was', async () => {
  const city = await found('1.0')
  const { saved } = leaveCity(city)
  const again = (await open('1.0')).city
  expect(again).toBe(city)
  play(again, tax(3))
  expect(await saved).toMatchObject({ parts: 1, why: null })
  // Two calls without waiting still write weeks 5 to 10 only once, as the list of saves below
  // shows.
  void saveCity(again)
  void saveCity(again)
  // What is done while a save runs is saved when the city is left.
  play(again, tax(4))
  expect(await leaveCity(again).saved).toMatchObject({ parts: 1, why: null })
  expect((await readCitySaves('1.0')).saves.map(({ from, to }) => [from, to])).toEqual([
    [0, 5],
    [5, 10],
    [10, 15],
  ])
  const visited = await openCity('1.0', { me: bob.address, mine: false, signal })
  expect([visited.visiting, visited.note]).toEqual([true, 'As its holder saved it on chain: Apr 1880.'])
})

test('a city that is opened while money is on its way has that money', async () => {
  // Not `found`: the city has to stay new until the money arrives.
  const { city } = await open('7.0')
  let arrive = () => {}
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve
  })
  const paid = payInto(city, async () => {
    await arrived
    city.isNew = false
    return 5_000
  })
  // The next payment waits for this one, and opening the city waits for both.
  const next = payInto(city, async () => (city.isNew ? 0 : 1_000))
  // Starts while both payments are pending. `paying` already holds the second one, so only its
  // text becomes the note: $1,000, not $5,000.
  const again = open('7.0')
  arrive()
  expect([await paid, await next, await again]).toEqual([
    5_000,
    1_000,
    expect.objectContaining({ city, note: 'Funds added: $1,000.' }),
  ])
  takeOutOfPlay(city)
})

test('a week with too many actions for one save is saved in several parts', async () => {
  const city = await found('2.0')
  for (let n = 0; n < 7_000; n++) play(city, tax(n % 2), 0)
  expect(partEnds(city.sim.log)).toHaveLength(3)
  expect(await saveCity(city)).toMatchObject({ parts: 3, why: null })
  const hash = hashOf(city)
  otherDevice(city)
  // A new factory holds no databases. With local storage cleared too, the city has to come from
  // replaying the three parts.
  globalThis.indexedDB = new IDBFactory()
  expect(hashOf((await open('2.0')).city)).toBe(hash)
})

test('a city goes on from its last save, even if the app ended before it heard that the save was written', async () => {
  const city = await found('3.0')
  const hit = reader.trouble('opreturn', 'killed')
  void saveCity(city)
  await hit
  play(city, tax(2))
  await keepCity(city)
  takeOutOfPlay(city)
  const { city: again, note } = await open('3.0')
  // The copy was kept without having seen the save, so `playedOn` compares their actions. They
  // agree up to week 5, which becomes the base, and nothing counts as being sent any more. The
  // empty note shows that the copy was used, not a rebuild.
  expect([hashOf(again), note, again.base?.to, again.sending]).toEqual([hashOf(city), '', 5, null])
  takeOutOfPlay(again)
})

test('a save that never got into a block is written again', async () => {
  const city = await found('6.0')
  await saveCity(city)
  play(city, tax(2))
  const { txid } = await saveCity(city)
  reader.world.main.drop(txid ?? '')
  play(city, tax(3))
  // Makes the last save look as if it was written long ago.
  city.base = city.base && { ...city.base, at: 0 }
  expect(await saveCity(city)).toMatchObject({ why: null })
  // The dropped save held weeks 5 to 10. The new one starts at 5 again and adds the weeks up to
  // 15.
  expect((await readCitySaves('6.0')).saves.map(({ from, to }) => [from, to])).toEqual([
    [0, 5],
    [5, 15],
  ])
  takeOutOfPlay(city)
})

test('after another device has saved the city, unsaved changes on this one are set aside, and the player is told', async () => {
  const here = await found('8.0')
  await saveCity(here)
  play(here, tax(2))
  await keepCity(here)
  takeOutOfPlay(here)
  // Without a copy, the next opening rebuilds a second, separate city from the first save, as
  // another device would.
  await evictDeviceCity('8.0')
  const other = (await open('8.0')).city
  play(other, tax(8), 9)
  await saveCity(other)
  for (const city of [here, other]) await lookForOthers(city)
  expect([here.isOvertaken, other.isOvertaken]).toEqual([true, false])
  // The overtaken city is not saved any more, and opening the plot returns the city from the other device.
  putInPlay(here)
  const { saved, kept } = leaveCity(here)
  expect(saved).toBeNull()
  // The overtaken copy must be stored before the plot is opened, or there is nothing to compare
  // with the chain.
  await kept
  const { city, note } = await open('8.0')
  expect(hashOf(city)).toBe(hashOf(other))
  // The copy's log holds the naming and tax(2), the chain's the naming and tax(8). They share one
  // action, so 2 - 1 = 1 change is set aside.
  expect(note).toMatch(/from somewhere else.* 1 change made on this device since was set aside\.$/)
})

test('the player is told if the city that this device knew is gone or cannot be read', async () => {
  const city = await found('4.0')
  await keepCity(city)
  takeOutOfPlay(city)
  // Read before the eviction, which removes the summary too. Put back alone, it is the only trace
  // of the city, and its name begins the message.
  const summary = localStorage.getItem(keyOfSummary('4.0')) ?? ''
  await evictDeviceCity('4.0')
  localStorage.setItem(keyOfSummary('4.0'), summary)
  expect(await open('4.0')).toMatchObject({
    city: { isNew: true },
    lost: expect.stringMatching(/^Plot 4.0 was built here/),
  })
  takeOutOfPlay(city)
  // Now there is a copy, but its body is no city. The error from reading it ends the message.
  localStorage.setItem(keyOfCopy('4.0'), '{"v":2,"z":"json","body":"{}"}')
  expect((await open('4.0')).lost).toMatch(/it is not a city\.$/)
})

test('while the chain cannot be read, a city opens from its copy on the device or not at all, never as a new city', async () => {
  // Tries are spaced by pauses, in `readDistrict` alone 800, 1,600 and 2,400 ms. The fake timers
  // jump to the next one instead of waiting.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
  const city = await found('5.0')
  await keepCity(city)
  takeOutOfPlay(city)
  reader.silent = true
  const { note, city: again } = await open('5.0')
  takeOutOfPlay(again)
  expect(note).toMatch(/^The chain could not be read \(.*\), so this is the copy kept on this device\.$/)
  await evictDeviceCity('5.0')
  // District 5 is remembered from the founding, so this gets as far as the chain. District 9 was
  // not read before, so 9.0 fails earlier, at its ground.
  await expect(open('5.0')).rejects.toThrow('Your city on 5.0 could not be read from the chain')
  await expect(open('9.0')).rejects.toThrow('District 9 could not be read')
  reader.silent = false
  vi.useRealTimers()
})

// The save covers weeks 0 to 5 with tax(3) in week 2. A copy at week 8 with that action continues
// from 5; one at week 3, or with tax(4) instead, has no base.
test.each<[string, number, LoggedAction[], number | undefined]>([
  ['has all saved actions goes on from the last save', 8, [{ t: 2, ...tax(3) }], 5],
  ['is weeks behind the saves does not go on from them', 3, [{ t: 2, ...tax(3) }], undefined],
  ['has other actions than the saves does not go on from them', 8, [{ t: 2, ...tax(4) }], undefined],
])('a copy of a city that %s', (_, tick, log, base) => {
  const save = { txid: 'a', ts: 0, from: 0, to: 5, log: encodeActionLog([{ t: 2, ...tax(3) }]), hash: '' }
  expect(playedOn({ tick, log }, [save])?.base?.to).toBe(base)
})

test('a save that does not continue the one before it is ignored', () => {
  const saves = [
    [0, 100],
    [100, 200],
    [100, 150],
    [200, 300],
  ].map(([from = 0, to = 0]) => ({ from, to }))
  // After [100, 200] the line stands at 200, so [100, 150] is skipped and [200, 300] follows.
  expect(savesInLine(saves).map(({ to }) => to)).toEqual([100, 200, 300])
})

test('a city can be visited and raided even if two devices saved the same weeks', async () => {
  const city = await found('10.0')
  await saveCity(city)
  play(city, tax(2))
  const { txid } = await saveCity(city)
  takeOutOfPlay(city)
  const { holder, saves } = await readCitySaves('10.0')
  const payloads = saves.map(({ txid, ts, ...payload }) => ({ txid, ts, payload }))
  const [first] = payloads
  // Lists the first save twice under different txids: 0 to 5, 0 to 5 again, then 5 to 10.
  const listed = { holder, saves: [first, { ...first, txid: 'e'.repeat(64) }, ...payloads.slice(1)] }
  // Fetched while the reader still answers, because the replacement below returns it for every
  // address without "/city/".
  const district = await (await request(`${hosts.reader}/api/velmora/district/10`)).json()
  const putBack = answerRequests(async (url) => Response.json(url.includes('/city/') ? listed : district))
  const visited = await openCity('10.0', { me: bob.address, mine: false, signal })
  const raided = await readCityForRaid('10.0', () => {}, { signal })
  const again = await readCityForRaid('10.0', () => {}, { save: txid ?? '', signal })
  putBack()
  // `whole` compares the replayed saves with those in line, so the skipped duplicate does not make
  // a city incomplete.
  expect([raided.save, raided.whole, again.whole]).toEqual([txid, true, true])
  for (const { sim } of [visited as VisitedCity, raided, again]) expect(cityStateHash(sim)).toBe(hashOf(city))
})

// Both answers arrive with status 200. If they were read as an empty list of saves, `openCity`
// could begin a new city over an existing one.
test.each([
  ['of a login page', '<html>', 'The network gave an answer that makes no sense. Try again later.'],
  ['of another kind', '{"status":"maintenance"}', 'the reader answered 200'],
])('an answer %s is an error, and does not count as a city without saves', async (_, answer, why) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }).setTimerTickMode('nextTimerAsync')
  const putBack = answerRequests(async () => new Response(answer))
  await expect(readCitySaves('1.0')).rejects.toThrow(`The city could not be read from the chain: ${why}`)
  putBack()
  vi.useRealTimers()
})
