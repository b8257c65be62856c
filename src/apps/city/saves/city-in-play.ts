// A city that is played on this device. There is one of each while the page lives, whatever screens come and go: a save goes on
// when its screen is left, and whoever opens the city again goes on with the same one.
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
  /** Nobody has founded it yet: it is neither kept nor saved. */
  isNew: boolean
  /** A save that left and was not answered. */
  sending: Unanswered | null

  /** The save that runs. */
  saving: Promise<SaveResult> | null
  /** Money is on its way to it, and nobody else may open it until that is over. Gives what came of it; never fails. */
  paying: Promise<PaymentNews> | null
  /** Somebody went on with it on another device: what is done here since has no place on chain. */
  isOvertaken: boolean
  /** Whether a screen has it open. */
  isOpen: boolean
}

/** What came of a payment for a city; no text: there is nothing to tell. */
export interface PaymentNews {
  tone: 'good' | 'bad'
  text: string
}

export interface SaveResult {
  /** Saves that went on chain. */
  parts: number
  /** The newest of them, when nothing that was to be saved is missing. */
  txid: string | null
  /** Why the rest is not on chain. */
  why: string | null
  /** It never will be: the city went on on another device. */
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

/** Weeks that went by count, too. */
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
