// The commands that a player can give to raiders, and how a filed raid writes them down.
import type { RaidBattle } from './battle.ts'
import { type BattleCommand, type BattleUnit, RAIDERS } from './field.ts'
import { distance, MAX_BATTLE_COMMANDS, MAX_RAIDERS, wholeOf } from './measures.ts'
import { lastUnit } from './paths.ts'

/** When a group is sent to a goal, each troop gets its own place, at most this far from the goal. */
const FORMATION_SPREAD = 640
const MAX_ID = 1_000_000

/**
 * A command that nothing has checked yet. Its fields can hold anything, because it may come from a stranger's filed
 * raid.
 */
export interface AskedCommand {
  t?: unknown
  ids: Iterable<unknown>
  k: unknown
  x?: unknown
  y?: unknown
  target?: unknown
}

/** Returns the command in the form that the battle uses, or null if it is not valid. */
export function readCommand(asked: AskedCommand, battle: Pick<RaidBattle, 't' | 'paths'>): BattleCommand | null {
  const known = new Set([...asked.ids].map(wholeOf).filter((id) => id > 0 && id < MAX_ID))
  const ids = [...known].sort((a, b) => a - b).slice(0, MAX_RAIDERS)
  if (ids.length === 0) return null
  const t = Math.max(battle.t, wholeOf(asked.t))
  const { w, h } = battle.paths
  const within = (value: unknown, tiles: number) =>
    Math.max(0, Math.min(lastUnit(tiles), Math.round(Number(value)) || 0))
  switch (asked.k) {
    case 'move':
    case 'amove':
      return { t, ids, k: asked.k, x: within(asked.x, w), y: within(asked.y, h) }
    case 'attack': {
      const target = wholeOf(asked.target)
      return target > 0 ? { t, ids, k: 'attack', target } : null
    }
    case 'stop':
      return { t, ids, k: 'stop' }
    default:
      return null
  }
}

export function obey(battle: RaidBattle, command: BattleCommand): void {
  const units = command.ids.flatMap((id) => {
    const unit = battle.unit(id)
    return unit && unit.team === RAIDERS && unit.hp > 0 ? [unit] : []
  })
  if (command.k === 'move' || command.k === 'amove') march(battle, command, units)
  else for (const unit of units) turnOnOrStop(unit, command.k === 'attack' ? command.target : 0)
}

function turnOnOrStop(unit: BattleUnit, target: number): void {
  unit.order = target ? { k: 'attack', x: unit.x, y: unit.y, target } : null
  unit.target = target
  if (!target) unit.moving = false
}

/**
 * Sends a group of troops to a goal. They keep their formation, but close up if it is too wide. A troop whose place is
 * blocked goes to the goal itself.
 */
function march(
  { paths }: RaidBattle,
  { k, x, y }: Extract<BattleCommand, { k: 'move' | 'amove' }>,
  units: readonly BattleUnit[],
): void {
  const meanOf = (axis: 'x' | 'y') => Math.floor(units.reduce((sum, unit) => sum + unit[axis], 0) / units.length)
  const midX = meanOf('x')
  const midY = meanOf('y')
  const spread = Math.max(...units.map((unit) => distance(unit.x - midX, unit.y - midY)))
  const held = (offset: number) =>
    spread > FORMATION_SPREAD ? Math.trunc((offset * FORMATION_SPREAD) / spread) : offset
  for (const unit of units) {
    const place = { x: x + held(unit.x - midX), y: y + held(unit.y - midY) }
    unit.order = { k, ...(paths.isOpen(place.x, place.y) ? place : { x, y }), target: 0 }
    unit.target = 0
  }
}

export type RaidLogEntry = readonly (number | string | IdRuns)[]
type IdRuns = readonly (readonly [first: number, count: number])[]

/** Writes ids in a row as the first one and their number: 5, 6, 7, 9 → [5, 3], [9, 1]. */
function packIdRuns(ids: readonly number[]): IdRuns {
  const runs: [number, number][] = []
  for (const id of ids) {
    const run = runs.at(-1)
    if (run && run[0] + run[1] === id) run[1]++
    else runs.push([id, 1])
  }
  return runs
}

const MOST_IN_RUN = 1_000

/**
 * Turns the packed ids of a filed raid back into ids. Returns at most `MAX_RAIDERS` of them, because a stranger's list
 * could stand for far more.
 */
function unpackIdRuns(runs: unknown): Set<number> {
  const ids = new Set<number>()
  for (const run of Array.isArray(runs) ? runs : []) {
    if (!Array.isArray(run)) continue
    const first = wholeOf(run[0])
    const count = wholeOf(run[1])
    if (first <= 0 || count < 1 || count > MOST_IN_RUN) continue
    for (let id = first; id < first + count; id++) {
      if (ids.size >= MAX_RAIDERS) return ids
      ids.add(id)
    }
  }
  return ids
}

export const encodeRaidCommands = (log: readonly BattleCommand[]): RaidLogEntry[] =>
  log.map((command) => {
    const runs = packIdRuns(command.ids)
    switch (command.k) {
      case 'attack':
        return [command.t, 'A', command.target, runs]
      case 'stop':
        return [command.t, 's', runs]
      default:
        return [command.t, command.k === 'move' ? 'm' : 'a', command.x, command.y, runs]
    }
  })

const GOING: ReadonlyMap<unknown, 'move' | 'amove'> = new Map([
  ['m', 'move'],
  ['a', 'amove'],
])

/** The commands of a filed raid, without those that can't be read. */
export function decodeRaidCommands(list: unknown): AskedCommand[] {
  const entries: unknown[] = Array.isArray(list) ? list.slice(0, MAX_BATTLE_COMMANDS) : []
  return entries.flatMap((entry): AskedCommand[] => {
    if (!Array.isArray(entry)) return []
    const [tick, code, ...rest]: unknown[] = entry
    const t = wholeOf(tick)
    if (code === 'A') return [{ t, k: 'attack', target: wholeOf(rest[0]), ids: unpackIdRuns(rest[1]) }]
    if (code === 's') return [{ t, k: 'stop', ids: unpackIdRuns(rest[0]) }]
    const k = GOING.get(code)
    return k ? [{ t, k, x: wholeOf(rest[0]), y: wholeOf(rest[1]), ids: unpackIdRuns(rest[2]) }] : []
  })
}
