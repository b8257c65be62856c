// A city's troops: how many there are, how recruits join them, and who is sent home when the bases have no room.
import { addEvent } from '../city.ts'
import { MAX_BASES, TROOP_KINDS, TROOPS_PER_BASE, troopPhrase } from '../rules/troops.ts'
import type { Army, CityState } from '../state.ts'
import { pluralS } from '../texts.ts'

export const EMPTY_ARMY: Readonly<Army> = { militia: 0, archer: 0, brute: 0 }

/** Makes an army from any value. What is missing, broken or below 0 counts as 0. */
export function cleanArmy(value: unknown): Army {
  const counts: Readonly<Record<string, unknown>> = typeof value === 'object' && value !== null ? { ...value } : {}
  const army = { ...EMPTY_ARMY }
  for (const kind of TROOP_KINDS) army[kind] = Math.max(0, Math.floor(Number(counts[kind])) || 0)
  return army
}

export const armyTotal = ({ militia, archer, brute }: Readonly<Army>): number => militia + archer + brute
export const copyArmy = ({ militia, archer, brute }: Readonly<Army>): Army => ({ militia, archer, brute })
export const armyOfCity = ({ army }: CityState): Army => copyArmy(army)

/** Standing troops and those in training. */
export const troopCount = ({ army, drill }: CityState): number =>
  armyTotal(army) + drill.reduce((sum, batch) => sum + batch.n, 0)

const basesOf = ({ buildings }: CityState) => buildings.filter(({ kind }) => kind === 'base')

/** Finished army bases: only these have room for troops. */
export const readyBases = (state: CityState): number => basesOf(state).filter((base) => base.state === 'ok').length

export const hasAllBases = (state: CityState): boolean => basesOf(state).length >= MAX_BASES
export const baseGoesUp = (state: CityState): boolean => basesOf(state).some((base) => base.state === 'up')

/** Troops that the bases have no room for; below 0, the room that is left. */
export const troopsOverRoom = (state: CityState): number => troopCount(state) - readyBases(state) * TROOPS_PER_BASE

/**
 * Which edge of the defender's map raiders come in from. The defender lies `dx` districts east and `dy` south of the
 * raiders.
 */
export function raidEdge(dx: number, dy: number): 'n' | 'e' | 's' | 'w' {
  if (dx === 0 && dy === 0) return 's'
  if (Math.abs(dx) >= Math.abs(dy)) return dx > 0 ? 'w' : 'e'
  return dy > 0 ? 'n' : 's'
}

/** Moves recruits who have finished their training into the army. */
export function finishTraining(state: CityState): void {
  if (state.drill.length === 0) return
  const joined = state.drill.filter(({ done }) => done <= state.tick)
  state.drill = state.drill.filter(({ done }) => done > state.tick)
  for (const { kind, n } of joined) {
    state.army[kind] += n
    addEvent(state, 'army', `${troopPhrase(kind, state.era, n, 'join', 'joins')} the army.`)
  }
}

/** Sends home the troops that the bases have no room for: the newest recruits first, then the most expensive troops. */
export function sendHomeOverflow(state: CityState): void {
  const over = Math.max(0, troopsOverRoom(state))
  let left = over
  while (left > 0) {
    const newest = state.drill.at(-1)
    if (!newest) break
    const gone = Math.min(left, newest.n)
    newest.n -= gone
    left -= gone
    if (newest.n === 0) state.drill.pop()
  }
  for (const kind of TROOP_KINDS.toReversed()) {
    const gone = Math.min(left, state.army[kind])
    state.army[kind] -= gone
    left -= gone
  }
  if (over > 0)
    addEvent(
      state,
      'army',
      `${over} troop${pluralS(over)} ${over === 1 ? 'is' : 'are'} sent home: the bases have no room for them.`,
    )
}
