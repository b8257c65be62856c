// Where the stars of a level are, and in which colour.
//
// The groups wind up a globe by the golden angle, the fullest at the bottom. Half of their things swarm around them;
// the others are strung between groups that are next to each other. That way, the map fills a circle from every side.
// Colour follows height, as in an evening sky: gold at the bottom, then rose, violet and ice blue. So neighbours have
// similar colours, however the globe is turned.
import { hashUnit } from '#common/seeded.ts'

export interface Spot {
  readonly x: number
  readonly y: number
  readonly z: number
  readonly hue: number
}

const TURN = 2 * Math.PI
const GOLDEN = Math.PI * (3 - Math.sqrt(5))
const SIZE = 100

const spotAt = (x: number, y: number, z: number): Spot => {
  const height = Math.min(1, Math.max(0, 0.5 + (0.56 * y) / SIZE))
  return { x, y, z, hue: (402 - 206 * height) % 360 }
}

const steady = (label: string, salt: number) => hashUnit(label, String(salt))

/** The place of the i-th star out of `of` on a ball, `away` from its centre. */
export function onBall(i: number, of: number, away: number): Spot {
  const high = 1 - (2 * (i + 0.5)) / of
  const flat = Math.sqrt(1 - high * high)
  return spotAt(away * flat * Math.cos(i * GOLDEN), away * high, away * flat * Math.sin(i * GOLDEN))
}

function groupSpot(i: number, of: number) {
  const high = -1 + (2 * (i + 0.62)) / of
  const flat = Math.sqrt(Math.max(0, 1 - high * high))
  const away = SIZE * (0.7 + 0.16 * steady(`g${i}`, 1))
  return { x: away * flat * Math.cos(i * GOLDEN), y: 0.96 * away * high, z: away * flat * Math.sin(i * GOLDEN) }
}

/** A spot for each group, the fullest first, and one for each of its things. */
export function galaxy(sizes: readonly number[]): { readonly group: Spot; readonly things: readonly Spot[] }[] {
  const groups = sizes.map((_, i) => groupSpot(i, sizes.length))
  return groups.map((own, i) => ({
    group: spotAt(own.x, own.y, own.z),
    things: Array.from({ length: sizes[i] ?? 0 }, (_, j) => {
      const label = `${i}:${j}`
      const scatter = (salt: number) => steady(label, salt) + steady(label, salt + 20) + steady(label, salt + 40) - 1.5
      // On such a globe, the neighbours of the i-th group are 3, 5 and 8 further on, so the threads wind as on a pine
      // cone.
      const next = groups[i + ([3, 5, 8][j % 3] ?? 3)]
      if (j % 2 && next) {
        const way = 0.12 + 0.76 * steady(label, 3)
        const bulge = 1 + 0.5 * way * (1 - way)
        const between = (from: number, to: number, salt: number) =>
          bulge * (from + (to - from) * way) + 5 * scatter(salt)
        return spotAt(between(own.x, next.x, 4), between(own.y, next.y, 5), between(own.z, next.z, 6))
      }
      const lean = TURN * steady(`g${i}`, 3)
      const turn = j * GOLDEN + lean
      const reach = 5 + 2.6 * Math.sqrt(j + 1) + 4 * steady(label, 1)
      return spotAt(
        own.x + reach * Math.cos(turn),
        own.y + reach * (0.6 * Math.sin(turn + lean) + 0.5 * scatter(2)),
        own.z + reach * Math.sin(turn),
      )
    }),
  }))
}
