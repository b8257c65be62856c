// The cities that are being played on this device. A city whose screen has closed stays here while it is being saved,
// and longer if there is no other copy of it. If it is opened again in that time, the new screen gets the same record.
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
  /** The address that holds the city's deed; null if it isn't known. */
  readonly holder: string | null
  readonly plot: CityPlot
  readonly origin: CityOrigin
  readonly district: DistrictRecord
  readonly sim: CityState
  speed: CitySpeed
  /** Whether the city has yet to be founded. Until then, it is neither kept on this device nor saved on chain. */
  isNew: boolean
  /** A save that is being sent, or that got no answer. */
  sending: Unanswered | null

  /** The save that is running. */
  saving: Promise<SaveResult> | null
  /**
   * The payment that is on its way to the city. Opening the city waits for it. Resolves to what came of it, and never
   * fails.
   */
  paying: Promise<PaymentNews> | null
  /**
   * Whether the city was played further on another device. If so, what is done here can't be saved on chain any more.
   */
  isOvertaken: boolean
  /** Whether a screen has the city open. */
  isOpen: boolean
}

/** What came of a payment for a city; the text is empty if there is nothing to tell. */
export interface PaymentNews {
  tone: 'good' | 'bad'
  text: string
}

export interface SaveResult {
  /** How many saves went on chain. */
  parts: number
  /** The txid of the newest of these saves; null if there is none, or if something is still missing on chain. */
  txid: string | null
  /** Why something is still missing on chain; null if nothing is. */
  why: string | null
  /** True if the rest can't be saved any more, because the city was played further on another device. */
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

/** Weeks that passed on the city's clock count as changes, too. */
export const hasUnsavedChanges = ({ sim, saved, base }: CityInPlay): boolean =>
  sim.log.length > saved || sim.tick !== (base?.to ?? 0)

function copyOf({ sim, saved, seen, base, sending, speed }: CityInPlay): DeviceCityCopy {
  const { name, era, funds, stats, rules } = sim
  const sum = { name, pop: stats.pop, ...cityDate(sim), era, funds }
  const snap = encodeSnapshot(sim)
  return { v: 1, rules, snap, log: sim.log.slice(saved), seen, base, sending, speed, at: now(), sum }
}

/** Keeps the city on this device. With `now`, writing begins at once, in case the page closes. */
export const keepCity = async (city: CityInPlay, options?: { now: boolean }): Promise<Kept> =>
  city.isNew ? { ok: true, skipped: true } : keepDeviceCity(city.parcel, copyOf(city), options)
