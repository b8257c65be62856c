// Whether the city on this device is the one on chain, only played further. If it is, nothing that was done here has to
// be set aside.
import type { LoggedAction } from '../sim/actions/action.ts'
import { decodeActionLog, encodeActionLog } from '../sim/saved/action-log.ts'
import type { CityState } from '../sim/state.ts'
import type { CitySave } from './chain/read-saves.ts'
import type { Unanswered } from './chain/save-record.ts'
import type { ChainBase } from './device/copy.ts'

/** How much of a city is on chain. */
export interface ChainFacts {
  /** The newest save; null if there is none. */
  base: ChainBase | null
  /** The txids of all saves. */
  seen: readonly string[]
  /** How many actions at the start of the city's log are on chain. */
  saved: number
}

export const baseOf = (save: CitySave | undefined): ChainBase | null =>
  save ? { txid: save.txid, to: save.to, at: save.ts * 1_000 } : null

/** How many actions two logs share at their beginning. */
export function sharedActions(one: readonly LoggedAction[], other: readonly LoggedAction[]): number {
  const [a, b] = [one, other].map((log) => encodeActionLog(log).map((entry) => JSON.stringify(entry)))
  const differs = a?.findIndex((entry, at) => entry !== b?.[at]) ?? 0
  return differs < 0 ? one.length : differs
}

/**
 * Returns how much of the city is on chain. Returns null if the saves can't be read, or if the city was played
 * differently or not as far.
 */
export function playedOn(
  { tick, log }: Pick<CityState, 'tick' | 'log'>,
  saves: readonly CitySave[],
): ChainFacts | null {
  const end = saves.at(-1)?.to ?? 0
  if (tick < end) return null
  try {
    const saved = saves.flatMap((save) => decodeActionLog(save.log ?? []))
    if (sharedActions(saved, log) < saved.length || log.slice(saved.length).some(({ t }) => t < end)) return null
    return { base: baseOf(saves.at(-1)), seen: saves.map(({ txid }) => txid), saved: saved.length }
  } catch {
    return null
  }
}

/** Returns the save that got no answer if it still follows on from the newest save on chain. Otherwise returns null. */
export const stillOpen = (sending: Unanswered | null | undefined, base: ChainBase | null): Unanswered | null =>
  sending && (sending.record.parent ?? null) === (base?.txid ?? null) ? sending : null
