// Keeps cities on this device: in the page's database or, if that is missing, full or failing, in local storage.
import { Failure, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { allStored, readStoredJson, writeStored } from '#common/storage/storage.ts'
import {
  type DeviceCityCopy,
  isRecord,
  keyOfCopy,
  keyOfOldCopy,
  keyOfSummary,
  OLD_KEY,
  oldCopyOf,
  summaryOf,
} from './copy.ts'
import { dropStoredCity, openCityDatabase, openedCityDatabase, storeCity, storedCity } from './database.ts'
import { type Envelope, envelopeText, openDeviceEnvelope, packedEnvelope, plainEnvelope } from './envelope.ts'
import { evictDeviceCity, inFlight, MOST_TRIES, pickEvictionCity, storeWithRoom } from './room.ts'

export type Kept = { ok: true; skipped?: true } | { ok: false; why: string }

const NO_ROOM = 'this device has no room left for it'
const SKIPPED: Kept = { ok: true, skipped: true }

interface Write {
  readonly parcel: string
  readonly copy: DeviceCityCopy
  readonly number: number
}

let writes = 0
/** The newest write of each city since the page was loaded. */
const newest = new Map<string, number>()

/** Whether this is the city's newest write. An older one must not overwrite it. */
const isNewest = ({ parcel, number }: Write): boolean => newest.get(parcel) === number

const isFull = (error: unknown): boolean => isRecord(error) && error.name === 'QuotaExceededError'

function reasonOf(error: unknown): string {
  if (isFull(error)) return NO_ROOM
  const { message = '', name = '' } = isRecord(error) ? (error as Partial<Error>) : {}
  return `the write failed (${message || name || 'no reason given'})`
}

/** Keeps the city on this device. With `now`, writing begins before this returns, in case the page closes. */
export function keepDeviceCity(parcel: string, copy: DeviceCityCopy, { now = false } = {}): Promise<Kept> {
  const write = { parcel, copy, number: ++writes }
  newest.set(parcel, write.number)
  inFlight.set(parcel, copy)
  return now ? keepAtOnce(write) : keepInTurn(write)
}

async function keepAtOnce(write: Write): Promise<Kept> {
  const envelope = plainEnvelope(write.copy)
  const database = openedCityDatabase()
  if (!database) return keepLocally(write, envelope, NO_ROOM)
  try {
    await storeCity(database, write.parcel, envelope, true)
    return landed(write, 'db')
  } catch (error) {
    return keepLocally(write, envelope, reasonOf(error))
  }
}

async function keepInTurn(write: Write): Promise<Kept> {
  const envelope = await packedEnvelope(write.copy)
  const database = await openCityDatabase()
  let why = NO_ROOM
  for (let tries = 0; database && tries < MOST_TRIES; tries++) {
    if (!isNewest(write)) return SKIPPED
    try {
      await storeCity(database, write.parcel, envelope, false)
      return landed(write, 'db')
    } catch (error) {
      why = reasonOf(error)
      const other = isFull(error) ? pickEvictionCity(write.parcel, 'db') : null
      if (other === null) break
      await evictDeviceCity(other)
    }
  }
  return keepLocally(write, envelope, why)
}

function keepLocally(write: Write, envelope: Envelope, why: string): Kept {
  if (!isNewest(write)) return SKIPPED
  const { parcel } = write
  return storeWithRoom(parcel, keyOfCopy(parcel), envelopeText(envelope)) ? landed(write, 'local') : { ok: false, why }
}

function landed(write: Write, place: 'db' | 'local'): Kept {
  if (!isNewest(write)) return { ok: true }
  const { parcel, copy } = write
  inFlight.delete(parcel)
  const database = openedCityDatabase()
  if (place === 'db') writeStored(keyOfCopy(parcel), null)
  else if (database) void dropStoredCity(database, parcel)
  writeStored(keyOfOldCopy(parcel), null)
  storeWithRoom(parcel, keyOfSummary(parcel), JSON.stringify(summaryOf(copy)))
  announce('vivevizu:kept')
  return { ok: true }
}

const localEnvelope = (parcel: string): Readonly<Record<string, unknown>> | null => {
  const stored = readStoredJson(keyOfCopy(parcel))
  return isRecord(stored) && stored.v === 2 && typeof stored.body === 'string' ? stored : null
}

/** The newest copy on this device; null if none was found. Fails if copies were found, but none of them makes sense. */
export async function readDeviceCity(parcel: string): Promise<DeviceCityCopy | null> {
  const flying = inFlight.get(parcel)
  if (flying) return flying
  const database = await openCityDatabase()
  const envelopes = [database && (await storedCity(database, parcel)), localEnvelope(parcel)]
  const copies: DeviceCityCopy[] = []
  let reason: string | null = null
  for (const envelope of envelopes) {
    if (!envelope) continue
    try {
      copies.push(await openDeviceEnvelope(envelope))
    } catch (error) {
      reason ??= messageOf(error)
    }
  }
  const old = oldCopyOf(parcel)
  if (old) copies.push(old)
  if (copies.length === 0 && reason !== null)
    throw new Failure('damaged', `The copy on this device could not be read: ${reason}.`)
  return copies.reduce<DeviceCityCopy | null>((best, copy) => (best && best.at >= copy.at ? best : copy), null)
}

let moving: Promise<number> | null = null

/** Moves the copies that older versions of the app made to where copies are kept now. Later calls do nothing more. */
export function migrateDeviceCities(): Promise<number> {
  moving ??= moveOldCopies()
  return moving
}

async function moveOldCopies(): Promise<number> {
  let moved = 0
  for (const key of Object.keys(allStored((one) => OLD_KEY.test(one)))) {
    const [, parcel = ''] = OLD_KEY.exec(key) ?? []
    if (await moveOldCopy(parcel)) moved++
  }
  if (moved > 0) announce('vivevizu:kept')
  return moved
}

async function moveOldCopy(parcel: string): Promise<boolean> {
  const old = oldCopyOf(parcel)
  if (!old || newest.has(parcel)) return false
  if ((await keptAt(parcel)) < old.at) {
    if (newest.has(parcel) || !(await keepDeviceCity(parcel, old)).ok) return false
    if ((await keptAt(parcel)) < old.at) return false
  }
  writeStored(keyOfOldCopy(parcel), null)
  return true
}

/** When the copy in the database was made or, without a database, the one in local storage; -1 if there is none. */
async function keptAt(parcel: string): Promise<number> {
  const database = await openCityDatabase()
  const envelope = database ? await storedCity(database, parcel) : localEnvelope(parcel)
  return isRecord(envelope) ? Number(envelope.at) || 0 : -1
}
