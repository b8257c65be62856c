import { later } from '#common/clock.ts'

interface Round {
  /** While it rests nobody is asked. */
  rest(on: boolean): void
}

/** Does something again and again, so many milliseconds after it was done. It begins with `rest(false)`. */
export function startRound(ms: number, task: () => Promise<void>): Round {
  let cancel = () => {}
  let turn = 0
  const go = async (mine: number) => {
    // What fails now is asked for again in a moment, and nobody waits for it.
    await task().catch(() => {})
    if (mine === turn) cancel = later(ms, () => void go(mine))
  }
  return {
    rest(on) {
      cancel()
      turn++
      if (!on) void go(turn)
    },
  }
}
