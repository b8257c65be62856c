// Remembers where in a site the user has been: pages of its folder, and fragments within a page.

export interface Place {
  /** The path of the page; null if the site is a single file, or a folder without a page to begin with. */
  readonly page: string | null
  /** Without "#". */
  readonly hash: string
}

interface Places {
  readonly all: readonly Place[]
  readonly at: number
}

const PLACES_MAX = 200

export const beginAt = (place: Place): Places => ({ all: [place], at: 0 })

export const placeOf = ({ all, at }: Places): Place => all[at] ?? { page: null, hash: '' }

/**
 * Adds the place that the user went to, and forgets the places that "forward" led to. Changes nothing if the user is
 * already there.
 */
export function goneTo(places: Places, next: Place): Places {
  const now = placeOf(places)
  if (now.page === next.page && now.hash === next.hash) return places
  // Keep only the latest places: a page could add them without end.
  const all = [...places.all.slice(0, places.at + 1), next].slice(-PLACES_MAX)
  return { all, at: all.length - 1 }
}

/** Goes one place back (-1) or forward (1). Returns the same object if there is no such place. */
export const moved = (places: Places, step: -1 | 1): Places =>
  places.all[places.at + step] ? { ...places, at: places.at + step } : places
