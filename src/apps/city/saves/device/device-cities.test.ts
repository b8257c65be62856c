/*
 * Checks how city copies are kept, read, evicted and moved, with an in-memory IndexedDB and local
 * storage. `beforeEach` empties both but not the module's own state: each parcel's newest write
 * number, the copies that have not landed, and the one migration promise. So the last test needs a
 * parcel, 123.45, that no earlier test has kept.
 */
import 'fake-indexeddb/auto'
import '../../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { newSampleCity } from '../../sim/samples.testing.ts'
import { encodeSnapshot } from '../../sim/saved/snapshot.ts'
import { type DeviceCityCopy, keyOfCopy, keyOfOldCopy, readCitySummary } from './copy.ts'
import { dropStoredCity, openCityDatabase } from './database.ts'
import { keepDeviceCity, migrateDeviceCities, readDeviceCity } from './device-cities.ts'
import { envelopeText, openDeviceEnvelope, packedEnvelope, plainEnvelope } from './envelope.ts'

const base = { txid: 'ab'.repeat(32), to: 8, at: 1 }

/**
 * Without changes, a copy counts as wholly on chain, and so may be evicted: its log is empty and
 * its tick 8 equals `base.to`. `at` decides which copy is newer.
 */
function copyAt(at: number, changes: Partial<DeviceCityCopy> = {}, tick = 8): DeviceCityCopy {
  const snap = encodeSnapshot(Object.assign(newSampleCity(), { tick }))
  const sum = { name: `City ${at}`, pop: 0, year: 1880, month: 0, era: 0, funds: 0 } as const
  return { v: 1, rules: 'vivevizu-1', snap, log: [], seen: [], base, speed: 'slow', at, sum, ...changes }
}

const nameOf = async (parcel: string) => (await readDeviceCity(parcel))?.sum.name

/** Leaves the database room for only this many cities. */
function roomFor(cities: number): void {
  const put = IDBObjectStore.prototype.put
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(function (this: IDBObjectStore, value, key) {
    // Requests in a transaction run in order, so this counts the cities before the `put`. With
    // room for 3, a fourth city finds 3 and aborts; after one eviction it finds 2 and passes.
    const count = this.count()
    const request = put.call(this, value, key)
    count.onsuccess = () => {
      if (count.result < cities) return
      this.transaction.abort()
      // `abort()` alone leaves the error null, and without a quota error `keepInTurn` would not
      // evict. The abort event comes later, so `storeCity` sees this value.
      Object.defineProperty(this.transaction, 'error', { value: new DOMException('', 'QuotaExceededError') })
    }
    return request
  })
}

beforeEach(async () => {
  localStorage.clear()
  const database = await openCityDatabase()
  for (const parcel of ['1.1', '1.2', '1.3', '1.4', '123.45']) if (database) await dropStoredCity(database, parcel)
})

test('a city comes back as it was kept, packed or plain', async () => {
  const copy = copyAt(5)
  expect(await keepDeviceCity('1.1', copy)).toEqual({ ok: true })
  expect(await readDeviceCity('1.1')).toEqual(copy)
  const packed = await packedEnvelope(copy)
  expect(envelopeText(packed).length).toBeLessThan(envelopeText(plainEnvelope(copy)).length / 3)
  expect(await openDeviceEnvelope(JSON.parse(envelopeText(packed)))).toEqual(copy)
  expect(readCitySummary('1.1')).toMatchObject({ name: 'City 5', onChain: true, unsaved: 0, ranOn: false })
})

test('the newest copy of a city is read, wherever the device keeps it', async () => {
  await keepDeviceCity('1.1', copyAt(5))
  localStorage.setItem(keyOfCopy('1.1'), envelopeText(plainEnvelope(copyAt(9))))
  expect(await nameOf('1.1')).toBe('City 9')
})

test('a slow write never replaces a newer copy of a city', async () => {
  // This write waits for packing, so the next one takes a higher number before this one checks
  // `isNewest`.
  const slow = keepDeviceCity('1.1', copyAt(5))
  const now = keepDeviceCity('1.1', copyAt(6), { now: true })
  expect([await slow, await now]).toEqual([{ ok: true, skipped: true }, { ok: true }])
  expect([await nameOf('1.1'), readCitySummary('1.1')?.name]).toEqual(['City 6', 'City 6'])
})

test('a full device removes only cities that are completely saved on chain, the oldest first', async () => {
  await keepDeviceCity('1.1', copyAt(1, {}, 9)) // its clock has moved on since it was saved
  await keepDeviceCity('1.2', copyAt(3))
  await keepDeviceCity('1.3', copyAt(2))
  roomFor(3)
  expect(await keepDeviceCity('1.4', copyAt(4))).toEqual({ ok: true })
  // City 1 is the oldest but stays, as its tick 9 differs from `base.to` 8. Of the others, `at` 2
  // goes before 3.
  expect(await Promise.all(['1.1', '1.2', '1.3', '1.4'].map(nameOf))).toEqual(['City 1', 'City 3', undefined, 'City 4'])
})

test('if the device has no room for a city, it says so, and the copy in memory can still be read', async () => {
  roomFor(0)
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  const kept = await keepDeviceCity('1.1', copyAt(4))
  expect(kept).toEqual({ ok: false, why: 'this device has no room left for it' })
  // The failed write never reached `landed`, so `inFlight` still holds the copy.
  expect(await nameOf('1.1')).toBe('City 4')
})

test('a damaged copy of a city is reported, unless another copy can be read', async () => {
  // The envelope itself is well formed, but its body `{}` lacks the `v: 1` of a copy.
  localStorage.setItem(keyOfCopy('1.2'), JSON.stringify({ v: 2, at: 1, z: 'json', body: '{}' }))
  await expect(readDeviceCity('1.2')).rejects.toThrow('The copy on this device could not be read: it is not a city.')
  localStorage.setItem(keyOfOldCopy('1.2'), JSON.stringify(copyAt(3)))
  expect(await nameOf('1.2')).toBe('City 3')
})

test('copies from older versions of the app are moved once, except for a city that was played since', async () => {
  for (const parcel of ['1.3', '123.45', '12345678.1'])
    localStorage.setItem(keyOfOldCopy(parcel), JSON.stringify(copyAt(3)))
  await keepDeviceCity('1.3', copyAt(7))
  // Keeping 1.3 removed its old copy, so one is put back for the migration to skip.
  localStorage.setItem(keyOfOldCopy('1.3'), JSON.stringify(copyAt(3)))
  // Both calls share one promise, so the second gives 1 again, not 0.
  expect([await migrateDeviceCities(), await migrateDeviceCities()]).toEqual([1, 1])
  expect(await nameOf('123.45')).toBe('City 3')
  expect(localStorage.getItem(keyOfOldCopy('123.45'))).toBeNull()
  // Eight digits before the dot don't match `OLD_KEY`.
  expect(localStorage.getItem(keyOfOldCopy('12345678.1'))).not.toBeNull()
})
