// On chain, a city is a list of what was done. Replaying that from the bare plot gives the same city, or shows which
// save is wrong.
import type { LoggedAction } from '../actions/action.ts'
import { applyAction } from '../actions/apply.ts'
import type { CityPlot } from '../ground/plot.ts'
import { newCityState } from '../new-city.ts'
import type { CityOrigin, CityState } from '../state.ts'
import { tickCity } from '../tick.ts'
import { decodeActionLog, LOG_TICK_LIMIT } from './action-log.ts'
import { encodeSnapshot, parseSnapshot } from './snapshot.ts'
import { cityStateHash } from './state-hash.ts'

/** One save: the actions between two ticks, and the hash of the city that they lead to. */
export interface ChainSave {
  from: number
  to: number
  /** The actions as they came from the chain, still unchecked. */
  log?: unknown
  hash: string
}

/**
 * Plays the city on to a tick, including the actions of that tick. Returns null if the city accepts all of them.
 * Otherwise stops at the refused action, and returns when and why it was refused.
 */
function applyLogUntil(state: CityState, actions: readonly LoggedAction[], toTick: number): string | null {
  let next = actions.findIndex(({ t }) => t >= state.tick)
  if (next < 0) next = actions.length
  for (;;) {
    for (let action = actions[next]; action?.t === state.tick; action = actions[++next]) {
      const result = applyAction(state, action)
      if (!result.ok) return `an action at tick ${state.tick} was refused: ${result.why}`
    }
    if (state.tick >= toTick) return null
    tickCity(state)
  }
}

/** Makes a city by carrying out a list of actions, up to `toTick` or to the first action that is refused. */
export function cityFromLog(
  plot: CityPlot,
  origin: CityOrigin,
  actions: readonly LoggedAction[],
  toTick: number,
): CityState {
  const city = newCityState(plot, origin)
  applyLogUntil(city, actions, toTick)
  return city
}

/**
 * Plays the city on by one save. Returns null, or why the save is wrong. After a wrong save, don't use the city any
 * more.
 */
function replaySave(city: CityState, save: ChainSave | null | undefined): string | null {
  const { from, to, log, hash } = save ?? { from: Number.NaN, to: Number.NaN, hash: '' }
  // Without LOG_TICK_LIMIT, a single save could keep a visitor's device busy for ever.
  if (!Number.isInteger(from) || !Number.isInteger(to) || to < from || to > LOG_TICK_LIMIT) return 'its ticks are wrong'
  if (from !== city.tick) return `it starts at tick ${from}, not ${city.tick}`
  let actions: LoggedAction[]
  try {
    actions = decodeActionLog(log ?? [])
  } catch (error) {
    return error instanceof Error ? error.message : String(error)
  }
  if (actions.some(({ t }) => t < from || t > to)) return 'its actions are outside its ticks'
  const refusal = applyLogUntil(city, actions, to)
  if (refusal) return refusal
  return cityStateHash(city) === hash ? null : 'the city does not come out to its hash'
}

/**
 * Replays a city's saves in order, up to the first wrong one. Returns how many are good (`ok`), the city after the last
 * good one and, if a save is wrong, the reason (`why`).
 */
export function replaySaves(
  plot: CityPlot,
  origin: CityOrigin,
  saves: readonly (ChainSave | null | undefined)[],
): { ok: number; sim: CityState; why?: string } {
  const city = newCityState(plot, origin)
  for (const [ok, save] of saves.entries()) {
    const before = encodeSnapshot(city)
    const why = replaySave(city, save)
    if (why !== null) return { ok, sim: parseSnapshot(plot, before), why: `save ${ok + 1}: ${why}` }
  }
  return { ok: saves.length, sim: city }
}
