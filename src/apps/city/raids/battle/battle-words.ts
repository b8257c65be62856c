// How a battle is described in words.
import type { BattleResult } from '../../army/field.ts'
import { BATTLE_STEPS_PER_SECOND } from '../../army/measures.ts'
import type { RaidBody } from '../../army/raid.ts'
import { armyTotal } from '../../sim/army/army.ts'
import { countNoun, formatCityCount } from '../../words.ts'

const clock = (seconds: number): string => {
  const whole = Math.max(0, Math.ceil(seconds))
  return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

/** 1791 steps → "3:00", 1790 → "2:59". */
export const formatBattleClock = (steps: number): string => clock(steps / BATTLE_STEPS_PER_SECOND)
export const formatTicketClock = (ms: number): string => clock(ms / 1_000)

/** `result` is null for a raid that was called off. */
export function battleTitle(name: string, result: BattleResult | null): string {
  if (!result) return 'The raid was called off'
  if (result.winner === 'raider') return `The Town Hall of ${name} fell`
  return result.raidersLeft > 0 ? 'Time ran out' : 'Your army fell'
}

/** What to say after a practice raid. `seat` is what is left of the town hall, in percent. */
export function practiceLine({ winner, ticks, raidersLeft, defendersLeft }: BattleResult, seat: number): string {
  if (winner === 'raider') return `Taken in ${formatBattleClock(ticks)}, with ${raidersLeft} of your troops standing.`
  const defenders = defendersLeft ? countNoun(defendersLeft, 'defender') : 'No defender'
  return `The Town Hall stood, at ${seat}%. ${defenders} ${defendersLeft > 1 ? 'are' : 'is'} left.`
}

/** Who fell in a raid for stakes. */
export function fallenLine({ lost }: RaidBody): string {
  const ours = armyTotal(lost.raiders)
  const theirs = armyTotal(lost.defenders)
  const own = ours ? `${formatCityCount(ours)} of your troops fell.` : 'Not one of your troops fell.'
  return theirs ? `${own} ${formatCityCount(theirs)} of its army fell.` : own
}
