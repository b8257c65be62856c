// Keeps track of payments that are under way. The user may have left the screen on which they paid.
import { now } from '../clock.ts'
import { announce } from '../events.ts'

let running: readonly number[] = []

/**
 * When the oldest payment under way began, in milliseconds; null if there is none. The event "quenrix:paying" tells
 * when a payment begins or ends.
 */
export const payingSince = (): number | null => (running.length > 0 ? Math.min(...running) : null)

function change(next: readonly number[]): void {
  running = next
  announce('quenrix:paying')
}

/** Makes a payment. The app shows it as under way until it ends. */
export async function whilePaying<Answer>(pay: () => Promise<Answer>): Promise<Answer> {
  const since = now()
  change([...running, since])
  try {
    return await pay()
  } finally {
    change(running.toSpliced(running.indexOf(since), 1))
  }
}
