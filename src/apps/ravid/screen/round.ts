import { later } from '#common/clock.ts'

interface Round {
  /** `true` pauses the task, `false` starts it again. */
  rest(on: boolean): void
}

/** Repeats a task, with a pause of `ms` after each run. Call `rest(false)` to start. */
export function startRound(ms: number, task: () => Promise<void>): Round {
  let cancel = () => {}
  let turn = 0
  const go = async (mine: number) => {
    // A task that fails simply runs again after the pause.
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
