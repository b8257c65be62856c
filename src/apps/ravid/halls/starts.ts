// Decides which level of the network's map is behind the front door of an app's house.
import { OUTSIDE_APP_PLACES } from '../data/activity.ts'

export interface InsideStart {
  /** The level's path; "" is the root. */
  at: string
  /** Doors to other levels, shown before the level's own doors. */
  also?: readonly { label: string; at: string }[]
}

const INSIDE_STARTS: Readonly<Record<string, InsideStart>> = {
  sumaris: { at: 'quenrix', also: [{ label: "Dravo's library: every kind of thing", at: '' }] },
  dravo: { at: '' },
  morvik: { at: 'posts', also: [{ label: 'The boards', at: 'boards' }] },
  varnok: { at: 'varnok' },
  map: { at: 'velmoria' },
  coins: { at: 'sundrel' },
  market: { at: 'market' },
  classifieds: { at: 'dwelm' },
  names: { at: 'names' },
  oramel: { at: 'oramel' },
}

/**
 * Returns the level behind an app's front door. An app without a level of its own gets a lobby. The lobby's path
 * contains the app's id or, for some outside apps, the app's name.
 */
export function insideStart(appId: string): InsideStart {
  if (Object.hasOwn(INSIDE_STARTS, appId)) return INSIDE_STARTS[appId] ?? { at: '' }
  const [name = appId] = Object.entries(OUTSIDE_APP_PLACES).find(([, id]) => id === appId) ?? []
  return { at: `lobby/${name}` }
}
