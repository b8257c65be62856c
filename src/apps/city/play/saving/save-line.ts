// What players are told about a city's saves on chain.
import { type CityInPlay, hasUnsavedChanges } from '../../saves/city-in-play.ts'
import { encodedLogLength } from '../../sim/saved/action-log.ts'
import { countNoun, formatAgo } from '../../words.ts'

export interface SaveLine {
  text: string
  tone: 'visit' | 'busy' | 'dirty' | 'ok' | 'none'
}

/** `city` is null if it is somebody else's. */
export function saveLineOf(city: CityInPlay | null, now: number): SaveLine {
  if (!city) return { text: 'Visiting: look only', tone: 'visit' }
  if (city.saving) return { text: 'Saving on chain…', tone: 'busy' }
  if (!city.base) return { text: 'not saved yet', tone: 'none' }
  const text = `saved on chain ${formatAgo(now - city.base.at)}`
  return { text, tone: hasUnsavedChanges(city) ? 'dirty' : 'ok' }
}

/** Characters. A save holds 80,000, so a log of this length should be saved soon. */
const LONG_LOG = 60_000
const MANY = 200

/** Whether so much was done since the last save that the city should be saved automatically. */
export function isSaveDue({ sim, saved, saving }: CityInPlay): boolean {
  return !saving && sim.log.length - saved > MANY && encodedLogLength(sim.log.slice(saved)) > LONG_LOG
}

/** What to say about a save when it has ended. */
export function savedText({ parts, txid, why }: { parts: number; txid: string | null; why: string | null }): string {
  if (why !== null) return `Not saved on chain: ${why}`
  if (!txid) return 'Nothing new to save: the chain has the city as it is.'
  return parts > 1 ? `Saved on chain, in ${countNoun(parts, 'save')}.` : `Saved on chain: ${txid.slice(0, 10)}…`
}
