// The ski game's board, as the reader serves it: who came how far, and who is on the slope now.
import { allOf, as, count, flag, listOf, MISFIT, maybe, type Read, record, type Shape } from '#common/shape.ts'
import type { MountainSkier } from './mountain.ts'
import { Height, SOMEONE, whoLabel } from './who.ts'

type MedalCounts = readonly [gold: number, silver: number, bronze: number]
const MedalCountsShape: Shape<MedalCounts> = as(allOf(count), ([gold = 0, silver = 0, bronze = 0]) => [
  gold,
  silver,
  bronze,
])

const SkierRow = record({
  ...SOMEONE,
  best: as(Height, (best) => (best > 0 ? best : MISFIT)),
  medals: maybe(MedalCountsShape),
  online: maybe(flag),
})
/** Somebody on the board; `best` is the furthest district. */
export type RankedSkier = Read<typeof SkierRow>

const OnSlopeRow = record({ ...SOMEONE, last: maybe(Height) })
export type SkierOnSlope = Read<typeof OnSlopeRow>

/** An answer without a list counts as a failure, so that the screens keep the list they have. */
const ranked: Shape<RankedSkier[]> = (value) => (Array.isArray(value) ? listOf(SkierRow)(value) : MISFIT)

export const SkiBoard = record({ best: ranked, online: listOf(OnSlopeRow) })
export type SkiBoard = Read<typeof SkiBoard>

const ON_MOUNTAIN = 50

/** Returns the skiers for the trail map: those who came furthest, and everybody who is on the slope now. */
export function mountainSkiers({
  best,
  online,
}: {
  readonly best: readonly RankedSkier[]
  readonly online: readonly SkierOnSlope[]
}): MountainSkier[] {
  const last = new Map(online.map((skier) => [skier.addr, skier.last]))
  const shown = best.slice(0, ON_MOUNTAIN).map((skier) => ({
    addr: skier.addr,
    who: whoLabel(skier),
    best: skier.best,
    last: last.get(skier.addr),
    online: skier.online === true || last.has(skier.addr),
  }))
  const known = new Set(shown.map(({ addr }) => addr))
  const others = online.filter(({ addr }) => !known.has(addr))
  return [
    ...shown,
    ...others.map((skier) => ({ addr: skier.addr, who: whoLabel(skier), best: 0, last: skier.last, online: true })),
  ]
}
