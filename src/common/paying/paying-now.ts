// Payments that are being made, whoever asked for them: their user may have left the screen that did.
import { now } from '../clock.ts'
import { announce } from '../events.ts'

let running: readonly number[] = []

/** When the oldest of them was begun, in milliseconds; null while there is none. "quenrix:paying" tells of each change. */
export const payingSince = (): number | null => (running.length > 0 ? Math.min(...running) : null)

function change(next: readonly number[]): void {
  running = next
  announce('quenrix:paying')
}

/** Does the paying work, and lets everybody know of it meanwhile. */
export async function whilePaying<Answer>(pay: () => Promise<Answer>): Promise<Answer> {
  const since = now()
  change([...running, since])
  try {
    return await pay()
  } finally {
    change(running.toSpliced(running.indexOf(since), 1))
  }
}
