import { pause } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'

const BUSY = /busy|try again|slow down|not seen|time(d )? ?out|failed to fetch|load failed|network/i
const FIRST_WAIT_MS = 2_500
const LONGEST_WAIT_MS = 20_000

/**
 * Runs `work`, and tries again if it fails because the reader is busy or out of reach: up to `tries` times in all. The
 * wait between two tries doubles each time, up to 20 seconds.
 */
export async function retryWhileBusy<Result>(work: () => Promise<Result>, tries = 5): Promise<Result> {
  for (let tried = 1; ; tried++) {
    try {
      return await work()
    } catch (error) {
      if (tried >= tries || !BUSY.test(messageOf(error))) throw error
      await pause(Math.min(LONGEST_WAIT_MS, FIRST_WAIT_MS * 2 ** (tried - 1)))
    }
  }
}
