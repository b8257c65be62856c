// A city that is being played on this device. There is only one of each while the page is open, whatever screens come and go: a
// save goes on after its screen is left, and whoever opens the city again gets the same one.
import { now } from '#common/clock.ts'
import { cityDate } from '../sim/city.ts'
import type { DistrictRecord } from '../sim/ground/land-class.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import { encodeSnapshot } from '../sim/saved/snapshot.ts'
import type { CityOrigin, CityState } from '../sim/state.ts'
import type { Unanswered } from './chain/save-record.ts'
import type { CitySpeed, DeviceCityCopy } from './device/copy.ts'
import { type Kept, keepDeviceCity } from './device/device-cities.ts'
import type { ChainFacts } from './played-on.ts'

export interface CityInPlay extends ChainFacts {
  readonly parcel: string
  /** The address that holds its deed. */
  readonly holder: string | null
  readonly plot: CityPlot
  readonly origin: CityOrigin
  readonly district: DistrictRecord
  readonly sim: CityState
  speed: CitySpeed
  /** Whether nobody has founded it yet. Until then, it is neither kept nor saved. */
  isNew: boolean
  /** A save that was sent and not answered. */
  sending: Unanswered | null

  /** The save that is running. */
  saving: Promise<SaveResult> | null
  /** A payment on its way to the city, which can't be opened until that is over. Resolves to what came of it; never fails. */
  paying: Promise<PaymentNews> | null
  /** Whether it was played further on another device. What is done here then has no place on chain. */
  isOvertaken: boolean
  /** Whether a screen has it open. */
  isOpen: boolean
}

/** What came of a payment for a city; the text is empty if there is nothing to tell. */
export interface PaymentNews {
  tone: 'good' | 'bad'
  text: string
}

export interface SaveResult {
  /** Saves that went on chain. */
  parts: number
  /** The newest of them; null if there is none, or if something is still missing on chain. */
  txid: string | null
  /** Why the rest is not on chain. */
  why: string | null
  /** Whether it never will be, because the city was played further on another device. */
  isOvertaken?: boolean
}

const playing = new Map<string, CityInPlay>()

export const cityInPlay = (parcel: string): CityInPlay | null => playing.get(parcel) ?? null

export function putInPlay(city: CityInPlay): void {
  playing.set(city.parcel, city)
}

export function takeOutOfPlay(city: CityInPlay): void {
  if (playing.get(city.parcel) === city) playing.delete(city.parcel)
}

/** Weeks that have gone by count as changes, too. */
export const hasUnsavedChanges = ({ sim, saved, base }: CityInPlay): boolean =>
  sim.log.length > saved || sim.tick !== (base?.to ?? 0)

function copyOf({ sim, saved, seen, base, sending, speed }: CityInPlay): DeviceCityCopy {
  const { name, era, funds, stats, rules } = sim
  const sum = { name, pop: stats.pop, ...cityDate(sim), era, funds }
  const snap = encodeSnapshot(sim)
  return { v: 1, rules, snap, log: sim.log.slice(saved), seen, base, sending, speed, at: now(), sum }
}

/** Keeps the city on this device; with `now` at once, for a page that may be closing. */
export const keepCity = async (city: CityInPlay, options?: { now: boolean }): Promise<Kept> =>
  city.isNew ? { ok: true, skipped: true } : keepDeviceCity(city.parcel, copyOf(city), options)
