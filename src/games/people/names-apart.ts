// Hides a name that overlaps the name of somebody nearer to the player, so that names can be read in a crowd.

/** Where the player sees a name. `side`, `up` and `half` (half the name's size) are in radians. */
export interface NamePlace {
  side: number
  up: number
  half: { side: number; up: number }
  away: number
  hidden: boolean
}

/**
 * How close two names may be, as a share of the distance at which they touch. A name is hidden when the name of
 * somebody nearer to the player comes closer than `COVERED`. It comes back once the two are further apart than `FREE`.
 * With a single limit, names would blink as people walk.
 */
const COVERED = 0.85
const FREE = 1

function touches(one: NamePlace, other: NamePlace, part: number): boolean {
  const apart = Math.abs(one.side - other.side)
  return (
    Math.min(apart, 2 * Math.PI - apart) < part * (one.half.side + other.half.side) &&
    Math.abs(one.up - other.up) < part * (one.half.up + other.half.up)
  )
}

const byNearness = (one: NamePlace, other: NamePlace) => one.away - other.away

/** Decides for each name whether a nearer one hides it. Sorts the list, the nearest first. */
export function keepNamesApart(names: NamePlace[]): void {
  names.sort(byNearness)
  for (let at = 0; at < names.length; at++) {
    const name = names[at]
    if (!name) continue
    const part = name.hidden ? FREE : COVERED
    name.hidden = false
    for (let before = 0; before < at && !name.hidden; before++) {
      const nearer = names[before]
      name.hidden = nearer !== undefined && !nearer.hidden && touches(name, nearer, part)
    }
  }
}
