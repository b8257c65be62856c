// Finds the city on a plot: the one that is being played already, the copy on this device, or the city replayed from
// the chain. If there is none, begins a new one.
import { pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import { aside } from '../replay/aside.ts'
import { cityDate } from '../sim/city.ts'
import { type CityPlot, generatePlot } from '../sim/ground/plot.ts'
import { newCityState } from '../sim/new-city.ts'
import { parseSnapshot } from '../sim/saved/snapshot.ts'
import type { CityOrigin, CityState } from '../sim/state.ts'
import { countNoun, formatCityDate } from '../words.ts'
import { type CitySave, type CitySaves, readCitySaves, savesInLine } from './chain/read-saves.ts'
import { type CityInPlay, cityInPlay, putInPlay } from './city-in-play.ts'
import { type DeviceCityCopy, readCitySummary } from './device/copy.ts'
import { readDeviceCity } from './device/device-cities.ts'
import { type CityDistrict, parsePlotNumber, readDistrict } from './district.ts'
import { baseOf, playedOn, sharedActions, stillOpen } from './played-on.ts'

/** Somebody else's city, which the player can only look at. */
export interface VisitedCity {
  visiting: true
  parcel: string
  holder: string | null
  plot: CityPlot
  district: CityDistrict
  sim: CityState
  /** Whether nobody has saved a city on this plot, so that there is nothing to look at. */
  isBare: boolean
  note: string
}

export interface OwnCity {
  visiting: false
  city: CityInPlay
  /** A sentence to show over the city; "" if there is nothing to tell. */
  note: string
  /**
   * Why a city that was built here is lost; null if none is. Founding a new city would overwrite the old one, so ask
   * the player first.
   */
  lost: string | null
}

interface OpenOptions {
  /** The user's address. */
  me: string | null
  /** Whether the plot is among the user's deeds. This only counts if the network doesn't say who holds the plot. */
  mine: boolean
  /** Called with a sentence about whatever takes a while. */
  onStep?: (text: string) => void
  signal: AbortSignal
}

/** Time for the text to appear on the screen before the work begins. */
const DRAWN_MS = 30

interface Ground {
  parcel: string
  plot: CityPlot
  origin: CityOrigin
  district: CityDistrict
}

async function readGround(parcel: string, signal: AbortSignal): Promise<Ground> {
  if (!parsePlotNumber(parcel)) throw new Failure('invalid', `${parcel} is not a plot's number.`)
  const [height = 0, index = 0] = parcel.split('.').map(Number)
  const district = await readDistrict(height, signal).catch((cause: unknown) => {
    signal.throwIfAborted()
    throw new Failure('busy', `District ${height} could not be read: ${messageOf(cause)}`, { cause })
  })
  const count = district.parcels ?? district.txCount ?? 0
  if (count && index >= count)
    throw new Failure('not-found', `District ${height} has ${countNoun(count, 'plot')}, numbered from 0.`)
  const origin = { parcel, hash: district.hash, tier: district.settlementTier }
  return { parcel, plot: generatePlot(parcel, district), origin, district }
}

/** Opens a city. If that fails, the error says why, in words for the player. */
export async function openCity(parcel: string, options: OpenOptions): Promise<VisitedCity | OwnCity> {
  const { me, mine, onStep, signal } = options
  const played = cityInPlay(parcel)
  // Wait for the payment. Otherwise, a second copy of the city could be opened without the money.
  let paid = ''
  while (played?.paying) {
    onStep?.('Waiting for your payment…')
    paid = (await played.paying).text
    signal.throwIfAborted()
  }
  if (played && !played.isNew && !played.isOvertaken && played.holder === me) {
    played.isOpen = true
    putInPlay(played)
    return { visiting: false, city: played, note: paid, lost: null }
  }
  const ground = await readGround(parcel, signal)
  onStep?.('Reading the city from the chain…')
  const chain = await readCitySaves(parcel, signal).catch((error: unknown) => {
    signal.throwIfAborted()
    return messageOf(error)
  })
  const holder = typeof chain === 'string' ? null : chain.holder
  const isOwn = holder === null ? mine : holder === me
  const opened = isOwn ? await openOwn(ground, chain, options) : await visit(ground, chain, options)
  signal.throwIfAborted()
  if (!opened.visiting) putInPlay(opened.city)
  return { ...opened, note: `${paid} ${opened.note}`.trim() }
}

/** Replays saves in a worker, once the text about it is on the screen. */
async function replayed({ plot, origin }: Ground, saves: readonly CitySave[], signal: AbortSignal) {
  await pause(DRAWN_MS, signal)
  return aside(signal, 'replaySaves', plot, origin, saves)
}

async function visit(ground: Ground, chain: CitySaves | string, { onStep, signal }: OpenOptions): Promise<VisitedCity> {
  const { parcel, plot, origin, district } = ground
  if (typeof chain === 'string')
    throw new Failure(
      'busy',
      `The city on ${parcel} could not be read from the chain (${chain}). Try again in a moment.`,
    )
  const city = { visiting: true, parcel, holder: chain.holder, plot, district } as const
  const saves = savesInLine(chain.saves)
  if (saves.length === 0)
    return { ...city, sim: newCityState(plot, origin), isBare: true, note: 'Nobody has built a city here yet.' }
  onStep?.(`Replaying ${countNoun(saves.length, 'save')} from the chain…`)
  const { ok, sim, why } = await replayed(ground, saves, signal)
  const all = countNoun(saves.length, 'save')
  const note = why
    ? `Replayed ${ok} of ${all} from the chain; the next did not check out (${why}).`
    : `As its holder saved it on chain: ${formatCityDate(cityDate(sim))}.`
  return { ...city, sim, isBare: false, note }
}

async function openOwn(ground: Ground, chain: CitySaves | string, options: OpenOptions): Promise<OwnCity> {
  const { parcel, plot, origin, district } = ground
  const unread = typeof chain === 'string' ? chain : null
  const saves = typeof chain === 'string' ? [] : savesInLine(chain.saves)
  const holder = (typeof chain === 'string' ? null : chain.holder) ?? options.me
  const fresh: CityInPlay = {
    parcel,
    holder,
    plot,
    origin,
    district,
    sim: newCityState(plot, origin),
    speed: 'pause',
    isNew: false,
    base: null,
    seen: [],
    saved: 0,
    sending: null,
    saving: null,
    paying: null,
    isOvertaken: false,
    isOpen: true,
  }
  const notRead = `Your city on ${parcel} could not be read from the chain (${unread}). Try again in a moment.`

  options.onStep?.('Opening the city kept on this device…')
  const { copy, sim, why } = await openCopy(parcel, plot)
  if (unread !== null && !sim) throw new Failure('busy', notRead)
  const facts = copy && sim && chainFacts(copy, sim, saves)
  if (facts) {
    const note = unread ? `The chain could not be read (${unread}), so this is the copy kept on this device.` : ''
    return { visiting: false, city: { ...fresh, sim, speed: copy.speed, ...facts }, note, lost: null }
  }

  if (saves.length > 0) {
    options.onStep?.(`Rebuilding the city from ${countNoun(saves.length, 'save')} on chain…`)
    const replay = await replayed(ground, saves, options.signal)
    const city: CityInPlay = {
      ...fresh,
      sim: replay.sim,
      speed: copy?.speed ?? 'pause',
      base: baseOf(saves[replay.ok - 1]),
      seen: saves.map(({ txid }) => txid),
      saved: replay.sim.log.length,
    }
    return { visiting: false, city, note: [why, ...rebuiltNotes(sim, replay)].join(' ').trim(), lost: null }
  }

  // If this device knows of a city here, the plot is not empty.
  const name = copy?.sum?.name ?? readCitySummary(parcel)?.name
  const lost = name || why ? `${name || 'A city'} was built here, but this device cannot open it. ${why}`.trim() : null
  return { visiting: false, city: { ...fresh, isNew: true }, note: '', lost }
}

async function openCopy(
  parcel: string,
  plot: CityPlot,
): Promise<{ copy: DeviceCityCopy | null; sim: CityState | null; why: string }> {
  let copy: DeviceCityCopy | null = null
  try {
    copy = await readDeviceCity(parcel)
    return { copy, sim: copy && parseSnapshot(plot, copy.snap), why: '' }
  } catch (error) {
    const why = copy
      ? `The copy on this device could not be read (${withoutStop(messageOf(error))}).`
      : messageOf(error)
    return { copy, sim: null, why }
  }
}

/** How much of the copy is on chain; null if the chain holds anything that is not in the copy. */
function chainFacts(copy: DeviceCityCopy, sim: CityState, saves: readonly CitySave[]) {
  const { base, seen, log, sending } = copy
  const facts = saves.every(({ txid }) => seen.includes(txid))
    ? { base, seen, saved: Math.max(0, sim.log.length - log.length) }
    : // A save may have arrived although its answer did not.
      playedOn(sim, saves)
  return facts && { ...facts, sending: stillOpen(sending, facts.base) }
}

/**
 * What to tell about a city that was rebuilt from the chain. `copy` is the city on this device, if it was played
 * differently.
 */
function rebuiltNotes(copy: CityState | null, { ok, sim, why }: { ok: number; sim: CityState; why?: string }) {
  const changes = copy ? copy.log.length - sharedActions(copy.log, sim.log) : 0
  const notes = copy
    ? [
        'This city was saved on chain from somewhere else, so it was rebuilt from the chain.',
        ...(changes
          ? [`${countNoun(changes, 'change')} made on this device since ${changes === 1 ? 'was' : 'were'} set aside.`]
          : []),
      ]
    : [`Rebuilt from the chain: ${countNoun(ok, 'save')}, up to ${formatCityDate(cityDate(sim))}.`]
  return why ? [...notes, `A later save did not check out (${why}).`] : notes
}

export interface RaidCity {
  parcel: string
  name: string
  holder: string | null
  sim: CityState
  plot: CityPlot
  /** The txid of the last save that checked out. */
  save: string
  /** Whether all saves checked out. */
  whole: boolean
}

/**
 * Replays any city from the chain, up to `save` or to its newest save. Raids use this, because neither player's device
 * can be trusted.
 */
export async function readCityForRaid(
  parcel: string,
  onStep: (text: string) => void,
  { save, signal }: { save?: string; signal: AbortSignal },
): Promise<RaidCity> {
  const ground = await readGround(parcel, signal)
  onStep('Reading the city from the chain…')
  const { holder, saves: all } = await readCitySaves(parcel, signal)
  const saves = savesInLine(all)
  if (saves.length === 0) throw new Failure('not-found', 'nobody has saved a city there on chain yet')
  const last = save === undefined ? saves.length - 1 : saves.findIndex(({ txid }) => txid === save)
  if (last < 0) throw new Failure('not-found', 'the save the raid names is not on chain')
  const wanted = saves.slice(0, last + 1)
  onStep(`Replaying ${countNoun(wanted.length, 'save')} from the chain…`)
  const { ok, sim, why } = await replayed(ground, wanted, signal)
  const whole = ok === wanted.length
  const newest = wanted[ok - 1]
  if (!newest || (save !== undefined && !whole))
    throw new Failure('damaged', `its saves did not check out (${why ?? 'no reason given'})`)
  return { parcel, name: sim.name || `Plot ${parcel}`, holder, sim, plot: ground.plot, save: newest.txid, whole }
}
