// Sends an army out to raid. A raid for stakes needs a ticket from the network first, and is fought with the army that
// is saved on chain. Practice needs no ticket, and is fought with the army as it is now.
import { now, pause } from '#common/clock.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { newId } from '#common/random.ts'
import type { Edge } from '../army/field.ts'
import { type CityInPlay, hasUnsavedChanges } from '../saves/city-in-play.ts'
import { type RaidCity, readCityForRaid } from '../saves/open-city.ts'
import { askRaidTicket, type RaidTicket } from '../saves/raids.ts'
import { saveCity } from '../saves/save-city.ts'
import { armyOfCity, armyTotal, cleanArmy, raidEdge } from '../sim/army/army.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import type { Era } from '../sim/rules/calendar.ts'
import type { Army, CityState } from '../sim/state.ts'
import { battleOf, noteRaidOut } from './raids-out.ts'

export interface RaidTarget {
  parcel: string
  name: string
  /** How many districts the target lies to the east (`dx`) and to the south (`dy`) of the raiders' city. */
  dx: number
  dy: number
  /** Whether the target is the city that the raiders come from. */
  here: boolean
  /** Whether anything is at stake; otherwise it is practice. */
  stakes: boolean
}

export interface OpenBattle {
  target: { name: string; sim: CityState; plot: CityPlot }
  army: Army
  era: Era
  edge: Edge
  seed: string
  ticket: RaidTicket | null
  /**
   * When the ticket runs out, in milliseconds by this device's clock. An unfiled raid then counts as lost. Practice has
   * no end.
   */
  until: number
}

interface March {
  onStep(text: string): void
  /** Writes the raids that the city made, and those against it, into its log. */
  takeIn(): Promise<void>
  signal: AbortSignal
}

export async function setOut(city: CityInPlay, target: RaidTarget, march: March): Promise<OpenBattle> {
  if (target.stakes) return marchForStakes(city, target, march)
  const { sim, plot } = city
  const { parcel, name, dx, dy, here } = target
  const raided = here ? { name, sim, plot } : await readCityForRaid(parcel, march.onStep, march)
  const seed = `${now().toString(36)}-${newId().slice(0, 6)}`
  return {
    target: raided,
    army: armyOfCity(sim),
    era: sim.era,
    edge: raidEdge(dx, dy),
    seed,
    ticket: null,
    until: Number.POSITIVE_INFINITY,
  }
}

const TRIES = 4
const LISTED_MS = 2_500

/** Reads a city as it was at a save. Tries a few times, because a new save takes a moment to be listed. */
async function readAtSave(parcel: string, save: string, { onStep, signal }: March): Promise<RaidCity> {
  for (let tried = 1; ; tried++) {
    try {
      return await readCityForRaid(parcel, onStep, { save, signal })
    } catch (error) {
      if (tried === TRIES || codeOf(error) !== 'not-found') throw error
      await pause(tried * LISTED_MS, signal)
    }
  }
}

/** Saves the raiders' city on chain with everything that has happened to it, and reads it back from there. */
async function saveAndReadCity(city: CityInPlay, march: March): Promise<RaidCity> {
  march.onStep('Taking in the raids your city was in…')
  await march.takeIn()
  march.signal.throwIfAborted()
  march.onStep('Saving your city on chain, so the army that marches is the one on chain…')
  let { why } = await saveCity(city)
  // A save that was already running may have begun before the last change.
  if (hasUnsavedChanges(city)) why = (await saveCity(city)).why
  if (!city.base || hasUnsavedChanges(city))
    throw new Failure('busy', `your city could not be saved on chain${why ? ` (${why})` : ''}`)
  const own = await readAtSave(city.parcel, city.base.txid, march)
  if (armyTotal(own.sim.army) === 0)
    throw new Failure('invalid', 'your city has no troops standing in its save on chain')
  return own
}

async function targetCity({ parcel, name }: RaidTarget, { onStep, signal }: March): Promise<RaidCity> {
  const city = await readCityForRaid(parcel, onStep, { signal })
  if (!city.whole) throw new Failure('damaged', `the newest save of ${name} does not check out, so it cannot be raided`)
  return city
}

const ASKS = 3
const SAVED_MS = 4_000
// What the network says when the save of one of the two cities is out of date.
const OWN_IS_OLD = /save your city on chain first|has not taken in its last raid/
const TARGET_IS_OLD = /saved again since your army looked/

async function marchForStakes(city: CityInPlay, target: RaidTarget, march: March): Promise<OpenBattle> {
  const { parcel } = city
  const waiting = battleOf(city, target)
  if (waiting) return waiting
  let own = await saveAndReadCity(city, march)
  let theirs = await targetCity(target, march)
  for (let asked = 1; ; asked++) {
    march.onStep(`Asking the house for the raid on ${target.name}…`)
    march.signal.throwIfAborted()
    try {
      const ask = { attacker: parcel, defender: target.parcel, save: own.save, target: theirs.save }
      const ticket = await askRaidTicket({ ...ask, army: armyOfCity(own.sim) })
      const { edge, seed, army } = ticket
      // The ticket's times are by the network's clock, so only use the difference between them.
      const until = now() + 1_000 * (ticket.expires - ticket.issued)
      const battle = { target: theirs, army: cleanArmy(army), era: own.sim.era, edge, seed, ticket, until }
      noteRaidOut(parcel, target, battle)
      return battle
    } catch (error) {
      // Another screen of this city may have been given the ticket in the meantime.
      const begun = battleOf(city, target)
      if (begun) return begun
      const said = messageOf(error)
      if (asked === ASKS || !(OWN_IS_OLD.test(said) || TARGET_IS_OLD.test(said))) throw error
      if (TARGET_IS_OLD.test(said)) theirs = await targetCity(target, march)
      else {
        await pause(SAVED_MS, march.signal)
        own = await saveAndReadCity(city, march)
      }
    }
  }
}
