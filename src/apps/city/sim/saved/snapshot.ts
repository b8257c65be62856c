// Turns a whole city into text and back, to keep it on the device or to copy it. This text never goes on chain.
import { toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { CityPlot } from '../ground/plot.ts'
import { allDirty, laySeatRoads, newCityStats } from '../new-city.ts'
import { FIRST_CHARTER_RULES, NEW_CHARTER_RULES } from '../rules/charters.ts'
import { CITY_CELLS, MAP_LAYERS } from '../rules/map.ts'
import type { CityState } from '../state.ts'

const wrong = (message: string) => new Failure('damaged', message)

/** Fields that only matter while the game runs. The text leaves them out. */
const LEFT_OUT = new Set(['dirty', 'version', 'mapsVersion'])

/**
 * Only top-level fields are left out. Typed arrays get a wrapper that names their kind, because
 * JSON would otherwise write them as objects with a key for each index; `revive` takes the wrapper
 * off again.
 */
export function encodeSnapshot(state: CityState): string {
  const kept = Object.fromEntries(Object.entries(state).filter(([field]) => !LEFT_OUT.has(field)))
  return JSON.stringify(kept, (_, value: unknown) => {
    if (value instanceof Uint8Array) return { $u8: toBase64(value) }
    return value instanceof Int32Array ? { $i32: toBase64(idBytes(value)) } : value
  })
}

// Four bytes for each id, low byte first, whatever the device's own order is.
function idBytes(ids: Int32Array): Uint8Array {
  const view = new DataView(new ArrayBuffer(ids.length * 4))
  for (const [at, id] of ids.entries()) view.setInt32(at * 4, id, true)
  return new Uint8Array(view.buffer)
}

/**
 * The view starts at the beginning of the buffer, so `bytes` must fill its buffer from the start,
 * as the result of readBase64 does. A part of a larger array would be read from the wrong place.
 */
function idsOf(bytes: Uint8Array): Int32Array {
  const view = new DataView(bytes.buffer)
  return Int32Array.from({ length: Math.floor(bytes.length / 4) }, (_, at) => view.getInt32(at * 4, true))
}

const DIGITS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/'
/**
 * '=' comes at index 64, and 64 & 63 is 0. Padding thus goes through the loop below as zero bits
 * and needs no case of its own.
 */
const VALUES: ReadonlyMap<string, number> = new Map(Array.from(`${DIGITS}=`, (digit, value) => [digit, value & 63]))

/** The bytes of a padded base64 text. */
export function readBase64(text: string): Uint8Array {
  if (typeof text !== 'string' || text.length % 4) throw wrong('a snapshot array is not base64')
  const padding = text.endsWith('==') ? 2 : text.endsWith('=') ? 1 : 0
  // Four digits give three bytes, less the padding: 'AAA=' gives 3 - 1 = 2.
  const bytes = new Uint8Array((text.length / 4) * 3 - padding)
  for (let at = 0, group = 0; at < text.length; at++) {
    const value = VALUES.get(text.charAt(at))
    if (value === undefined) throw wrong('a snapshot array is not base64')
    // The group is never cleared. Older digits move up past the 24 bits that are used, and storing
    // into a byte array keeps only the lowest 8 bits of each value.
    group = (group << 6) | value
    if (at % 4 < 3) continue
    // Reached at the fourth digit of each group: `at` 3 writes from byte 0, `at` 7 from byte 3.
    const to = ((at - 3) / 4) * 3
    // The array itself drops bytes beyond its end.
    bytes[to] = group >> 16
    bytes[to + 1] = group >> 8
    bytes[to + 2] = group
  }
  return bytes
}

const isObject = (value: unknown): value is Record<string, unknown> => typeof value === 'object' && value !== null

/**
 * JSON.parse calls this from the inside out, so a wrapper has become its array by the time the
 * object around it is handled. Other values pass unchanged.
 */
function revive(_: string, value: unknown): unknown {
  if (!isObject(value)) return value
  if (typeof value.$u8 === 'string') return readBase64(value.$u8)
  return typeof value.$i32 === 'string' ? idsOf(readBase64(value.$i32)) : value
}

const isByteMap = (value: unknown) => value instanceof Uint8Array && value.length === CITY_CELLS

/**
 * Checks the maps that a city can't do without. `given` is not among them, because older snapshots
 * lack it and parseSnapshot can work it out.
 */
function checkMaps(read: Record<string, unknown>): void {
  for (const field of ['terrain', 'zone', 'road', 'wire', 'powered', 'watered', 'fill'])
    if (!isByteMap(read[field])) throw wrong(`the snapshot's ${field} is wrong`)
  if (!(read.bld instanceof Int32Array) || read.bld.length !== CITY_CELLS)
    throw wrong("the snapshot's buildings map is wrong")
  // Missing maps count as an empty object, so the failure names the first layer instead of being a
  // type error.
  const maps = isObject(read.maps) ? read.maps : {}
  for (const layer of MAP_LAYERS) if (!isByteMap(maps[layer])) throw wrong(`the snapshot's ${layer} map is wrong`)
}

/** Reads a city from a snapshot, and fills in what older snapshots lack. */
export function parseSnapshot(plot: CityPlot | null, text: string): CityState {
  const read: unknown = JSON.parse(text, revive)
  if (!isObject(read) || (read.rules !== FIRST_CHARTER_RULES && read.rules !== NEW_CHARTER_RULES))
    throw wrong('not a vivevizu-1 city')
  // Without a plot, any parcel is accepted.
  if (plot && read.parcel !== plot.parcel) throw wrong('that city is on another plot')
  checkMaps(read)
  // This device wrote the rest itself, so it is not checked.
  const saved = read as unknown as CityState
  // The order of the spreads matters: filled-in values replace the saved ones, so a `drill` of
  // null becomes an empty list. The fields that the text leaves out are set last.
  const state: CityState = { ...saved, ...filledIn(read), dirty: allDirty(), version: 1, mapsVersion: 1 }
  // Comes after checkMaps, since givenRoads relies on a road map of full size.
  if (!isByteMap(read.given)) state.given = givenRoads(saved, plot)
  return state
}

/**
 * Gives a 32-bit whole number for any parsed value: a missing field becomes NaN and then 0, and
 * 7.9 becomes 7.
 */
const whole = (value: unknown): number => Number(value) | 0
const wholeFields = <Field extends string>(value: unknown, ...fields: readonly Field[]) => {
  const source = isObject(value) ? value : {}
  return Object.fromEntries(fields.map((field) => [field, whole(source[field])])) as Record<Field, number>
}
/**
 * Null and missing both give an empty list. The items themselves are not checked.
 */
const listOr = <Item>(list: Item[] | undefined): Item[] => (Array.isArray(list) ? list : [])

function filledIn(read: Record<string, unknown>): Partial<CityState> {
  const old = read as Partial<CityState>
  // These fields are only added under the newer rules, so a city under the first ones does not
  // gain them by being saved and read.
  const charter = {
    mood: wholeFields(old.mood, 'bore', 'unrest', 'shock'),
    allow: wholeFields(old.allow, 'year', 'bought'),
    weather: isObject(old.weather) ? old.weather : null,
  }
  // `??` only steps in for null or missing values. A saved `labor` of 0 stays 0 and does not
  // become 100.
  return {
    txids: listOr(old.txids),
    stats: filledStats(old.stats),
    room: old.room ?? { r: 0, c: 0, i: 0 },
    labor: old.labor ?? 100,
    homes: old.homes ?? 100,
    skip: old.skip ?? 0,
    marks: listOr(old.marks),
    built: listOr(old.built),
    log: listOr(old.log),
    events: listOr(old.events),
    drill: listOr(old.drill),
    raids: listOr(old.raids),
    history: old.history ?? { pop: [], funds: [] },
    army: wholeFields(old.army, 'militia', 'archer', 'brute'),
    ...(old.rules === NEW_CHARTER_RULES ? charter : {}),
  }
}

/**
 * Merges the inner objects one by one, because a plain spread would replace them whole. Saved
 * stats of { pop: 7 } keep the 7 and take `avg.land` from the fresh ones.
 */
function filledStats(saved: Partial<CityState['stats']> = {}): CityState['stats'] {
  const fresh = newCityStats()
  const stats = {
    ...fresh,
    ...saved,
    avg: { ...fresh.avg, ...saved.avg },
    cover: { ...fresh.cover, ...saved.cover },
    want: { ...fresh.want, ...saved.want },
  }
  // Adding this line can't change the city's hash, since feedMoney leaves the army out while it is
  // 0.
  for (const money of [stats.month, stats.year, stats.lastYear]) if (money?.spend) money.spend.army ??= 0
  return stats
}

/**
 * Older snapshots don't say which roads came with the plot, so this takes all roads that stand where the plot had some.
 */
function givenRoads({ road }: CityState, plot: CityPlot | null): Uint8Array {
  const given = new Uint8Array(CITY_CELLS)
  // The road and terrain maps are throwaway ones, so laying the plot's roads again can't touch the
  // city's own maps. Only `given` is used afterwards.
  if (plot) laySeatRoads({ given, road: new Uint8Array(CITY_CELLS), terrain: new Uint8Array(CITY_CELLS) }, plot)
  // A plot road that has since been removed no longer counts as given.
  return given.map((one, cell) => (road[cell] ? one : 0))
}
