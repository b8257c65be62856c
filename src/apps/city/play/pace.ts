// How fast a city's weeks go by.

import type { CitySpeed } from '../saves/device/copy.ts'
import type { CityEvent } from '../sim/state.ts'

/** In the order of the buttons. `weeks` is how many go by in a second. */
export const CITY_SPEEDS = [
  { id: 'pause', icon: 'pause', name: 'Pause', weeks: 0 },
  { id: 'slow', icon: 'slow', name: 'Slow', weeks: 1 },
  { id: 'normal', icon: 'normal', name: 'Normal', weeks: 3 },
  { id: 'fast', icon: 'fast', name: 'Fast', weeks: 10 },
] as const satisfies readonly { id: CitySpeed; icon: string; name: string; weeks: number }[]

export const weeksASecond = (speed: CitySpeed): number => CITY_SPEEDS.find(({ id }) => id === speed)?.weeks ?? 0

const MOST_A_FRAME = 3
/** A longer time between two frames only counts as this much, so that a page that was asleep doesn't catch up. */
const LONGEST_STEP_MS = 250

/** Counts the weeks that are due, frame by frame. */
export class Pace {
  private due = 0

  constructor(private last: number) {}

  /** How many weeks go by in this frame, at `aSecond` a second. At 0, a week that has begun is forgotten. */
  weeks(now: number, aSecond: number): number {
    const step = Math.min(LONGEST_STEP_MS, now - this.last)
    this.last = now
    if (aSecond === 0) {
      this.due = 0
      return 0
    }
    this.due += (step * aSecond) / 1_000
    const weeks = Math.min(MOST_A_FRAME, Math.floor(this.due))
    this.due = Math.min(this.due - weeks, 1)
    return weeks
  }
}

/**
 * Returns the news that came after `last`. If `last` is gone, because cities only keep their newest news, returns
 * everything since the week `tick`.
 */
export function newsSince(events: readonly CityEvent[], last: CityEvent | undefined, tick: number): CityEvent[] {
  if (!last) return [...events]
  const at = events.indexOf(last)
  if (at >= 0) return events.slice(at + 1)
  const first = events.findIndex(({ t }) => t >= tick)
  return first < 0 ? [] : events.slice(first)
}
