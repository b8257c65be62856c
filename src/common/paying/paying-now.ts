// Keeps track of the payments that are being made, on whichever screen they were started: the user may have left it by
// now.
import { now } from '../clock.ts'
import { announce } from '../events.ts'

let running: readonly number[] = []

/**
 * When the oldest payment under way began, in milliseconds; null if there is none. "quenrix:paying" announces each
 * change.
 */
export const payingSince = (): number | null => (running.length > 0 ? Math.min(...running) : null)

function change(next: readonly number[]): void {
  running = next
  announce('quenrix:paying')
}

/** Makes a payment, and lets everybody know while it is under way. */
export async function whilePaying<Answer>(pay: () => Promise<Answer>): Promise<Answer> {
  const since = now()
  change([...running, since])
  try {
    return await pay()
  } finally {
    change(running.toSpliced(running.indexOf(since), 1))
  }
}
