// Who is where on the land: players of the maze, and where they fell.
import { flag, listOf, maybe, number, or, type Read, record, text } from '#common/shape.ts'
import { Height, SOMEONE } from '#games/trail/who.ts'

/**
 * A player of the maze. Don't give missing fields a default, because `mergeRunners` would overwrite known values with
 * it.
 */
const RunnerShape = record({
  ...SOMEONE,
  district: Height,
  online: maybe(flag),
  best: maybe(number),
  furthest: maybe(number),
  kills: maybe(number),
})
export type Runner = Read<typeof RunnerShape>
export const MazeBoard = record({ current: listOf(RunnerShape), online: listOf(RunnerShape) })

const SkullShape = record({ ...SOMEONE, district: Height, t: or(number, 0), message: or(text, '') })
export type Skull = Read<typeof SkullShape>
export const Skulls = record({ skulls: listOf(SkullShape) })

/** Lists each player once, as online if any of the lists says so. For everything else, later lists take precedence. */
export function mergeRunners(...lists: readonly (readonly Runner[])[]): Runner[] {
  const byAddress = new Map<string, Runner>()
  for (const runner of lists.flat()) {
    const before = byAddress.get(runner.addr)
    const online = before?.online === true || runner.online === true
    byAddress.set(runner.addr, { ...before, ...runner, online })
  }
  return [...byAddress.values()]
}

export const furthestOf = (runners: readonly Runner[]): number =>
  runners.reduce((most, { best = 0, furthest = 0 }) => Math.max(most, best, furthest), 0)

/** Sorts the players: those online first, then by how far they have gone. */
export const byStanding = (runners: readonly Runner[]): Runner[] =>
  [...runners].sort(
    (a, b) => Number(b.online ?? false) - Number(a.online ?? false) || (b.furthest ?? 0) - (a.furthest ?? 0),
  )

export function groupBy<Item>(items: readonly Item[], keyOf: (item: Item) => number): ReadonlyMap<number, Item[]> {
  const groups = new Map<number, Item[]>()
  for (const item of items) {
    const group = groups.get(keyOf(item))
    if (group) group.push(item)
    else groups.set(keyOf(item), [item])
  }
  return groups
}
