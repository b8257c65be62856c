// Saves a city on chain. Each save names the one before it, and begins where that one ended. So no save may be lost or
// written twice.
import { now, timeSince } from '#common/clock.ts'
import { codeOf, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { aside } from '../replay/aside.ts'
import { type Replay, splitCitySave } from './chain/cut-save.ts'
import { readCitySaves, savesInLine } from './chain/read-saves.ts'
import { postSave, signSave } from './chain/save-record.ts'
import { type CityInPlay, hasUnsavedChanges, keepCity, type SaveResult, takeOutOfPlay } from './city-in-play.ts'
import { forgetSavedFunds } from './funds.ts'
import { type ChainFacts, playedOn, stillOpen } from './played-on.ts'

const NOTHING_NEW: SaveResult = { parts: 0, txid: null, why: null }
const NEVER: SaveResult = {
  parts: 0,
  txid: null,
  why: 'It has since been played on another device.',
  isOvertaken: true,
}

/** Saves what is not on chain yet. Only one save runs at a time: if one is running, this returns that one. */
export function saveCity(city: CityInPlay): Promise<SaveResult> {
  city.saving ??= save(city).finally(() => {
    city.saving = null
  })
  return city.saving
}

async function save(city: CityInPlay): Promise<SaveResult> {
  if (city.isNew) return NOTHING_NEW
  if (city.isOvertaken) return NEVER
  let parts = 0
  try {
    if (city.sending && (await settle(city))) parts++
    if (hasUnsavedChanges(city)) parts += await saveRest(city)
    // The figures of the holder's nation include this city, so have them read again.
    if (parts) announce('vivevizu:nations')
    return { parts, txid: parts ? (city.base?.txid ?? null) : null, why: null }
  } catch (error) {
    return city.isOvertaken ? NEVER : { parts, txid: null, why: messageOf(error) }
  }
}

/**
 * Finds out what became of a save that got no answer, and sends it again if need be. Returns false if it was refused
 * for good.
 */
async function settle(city: CityInPlay): Promise<boolean> {
  if (await catchUp(city)) return true
  try {
    await send(city)
    return true
  } catch (error) {
    // An empty `sending` means that the network refused the save. Its actions then go into the next save.
    if (city.sending) throw error
    return false
  }
}

/** Writes what is not on chain yet; returns the number of saves. */
async function saveRest(city: CityInPlay): Promise<number> {
  const { signal } = new AbortController()
  const replay: Replay = (...given) => aside(signal, 'cityFromLog', ...given)
  const parts = await splitCitySave(city, city.base?.to ?? 0, city.saved, replay)
  for (const [at, part] of parts.entries()) {
    const record = await signSave(city.parcel, part, city.base?.txid ?? null)
    const saved = city.saved + part.log.length
    city.sending = { record, actions: part.log.length }
    // Write the save down before it is sent. If the page closes now, the next start finds out what became of it.
    await keepCity(city)
    await send(city)
    // The chain had other saves of this city, so what is left has to begin where those end.
    if (city.saved !== saved || city.base?.to !== part.to) return at + 1 + (await saveRest(city))
  }
  return parts.length
}

/**
 * Sends the save that is waiting for an answer. It is always the very same record, which the network writes only once.
 */
async function send(city: CityInPlay): Promise<void> {
  const { sending } = city
  if (!sending) return
  try {
    const txid = await postSave(sending.record)
    const base = { txid, to: sending.record.payload.to, at: now() }
    goOnFrom(city, { base, seen: [...city.seen, txid], saved: city.saved + sending.actions })
  } catch (error) {
    // The save may be on chain all the same, from this try or an earlier one.
    if (await catchUp(city).catch(() => false)) return
    if (codeOf(error) === 'refused') city.sending = null
    throw error
  }
}

/** How long it can take until a save is listed. If it is not listed by then, no block took it. */
const LISTED_WITHIN_MS = 600_000

/**
 * Brings `city` up to date with the chain, where a save may have arrived without an answer, or got lost. Returns false
 * if nothing was new, or if the city was played further on another device.
 */
async function catchUp(city: CityInPlay): Promise<boolean> {
  const { base, seen } = city
  const saves = savesInLine((await readCitySaves(city.parcel)).saves)
  const isLost = base && timeSince(base.at) > LISTED_WITHIN_MS && !saves.some(({ txid }) => txid === base.txid)
  if (!isLost && saves.every(({ txid }) => seen.includes(txid))) return false
  const facts = playedOn(city.sim, saves)
  if (facts) goOnFrom(city, facts)
  else city.isOvertaken = true
  return facts !== null
}

/** Sets `isOvertaken` if the chain shows that the city was played further on another device. */
export async function lookForOthers(city: CityInPlay): Promise<void> {
  const saves = savesInLine((await readCitySaves(city.parcel)).saves)
  const isNews = saves.some(({ txid }) => !city.seen.includes(txid))
  if (isNews && playedOn(city.sim, saves) === null) city.isOvertaken = true
}

/** Notes what is on chain. The next save begins where that ends. */
function goOnFrom(city: CityInPlay, facts: ChainFacts): void {
  Object.assign(city, facts)
  city.sending = stillOpen(city.sending, facts.base)
  void keepCity(city)
  forgetSavedFunds(city)
}

/**
 * Call this when the city's screen closes. Keeps the city on this device (`kept`), and saves on chain what is new
 * (`saved`). Both may finish after the screen is gone. `saved` is null if there is nothing to save, or if the city was
 * played further on another device.
 */
export function leaveCity(city: CityInPlay): { kept: ReturnType<typeof keepCity>; saved: Promise<SaveResult> | null } {
  city.isOpen = false
  const kept = keepCity(city)
  const isDue = city.paying || city.saving || (!city.isNew && hasUnsavedChanges(city))
  const saved = isDue && !city.isOvertaken ? saveAll(city) : null
  void Promise.all([kept, saved]).then(([{ ok }]) => {
    // If the city is neither kept on the device nor saved on chain, this record is the only copy, so it stays.
    if (!city.isOpen && (ok || !hasUnsavedChanges(city))) takeOutOfPlay(city)
  })
  return { kept, saved }
}

async function saveAll(city: CityInPlay): Promise<SaveResult> {
  // Wait for money that is still on its way, so that it is saved as well.
  while (city.paying) await city.paying
  const running = await city.saving
  return running && !hasUnsavedChanges(city) ? running : saveCity(city)
}
