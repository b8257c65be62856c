// Where in a site its user has been: pages of its folder, and fragments within a page.

export interface Place {
  /** The path of the page; null for a site that is one page. */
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

/** The user went on: what lay ahead is forgotten. Where they are already adds nothing. */
export function goneTo(places: Places, next: Place): Places {
  const now = placeOf(places)
  if (now.page === next.page && now.hash === next.hash) return places
  // A page could go on for ever.
  const all = [...places.all.slice(0, places.at + 1), next].slice(-PLACES_MAX)
  return { all, at: all.length - 1 }
}

/** One place back (-1) or on (1), or the same where there is none. */
export const moved = (places: Places, step: -1 | 1): Places =>
  places.all[places.at + step] ? { ...places, at: places.at + step } : places
