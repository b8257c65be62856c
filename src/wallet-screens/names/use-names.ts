import { useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'

export interface NameWork {
  running: string | null
  message: { text: string; good: boolean } | null
  say(text: string): void
  /** Runs one task at a time; what it gives is said, and `after` follows when the network has had time to see it. */
  run(what: string, task: () => Promise<string | null>): Promise<void>
}

/** The one task that the names screen does at a time. */
export function useNameWork(onChanged: () => void): NameWork {
  const [running, setRunning] = useState<string | null>(null)
  const [message, setMessage] = useState<NameWork['message']>(null)
  return {
    running,
    message,
    say: (text) => setMessage({ text, good: false }),
    run: async (what, task) => {
      setRunning(what)
      setMessage(null)
      try {
        const done = await task()
        if (done) {
          setMessage({ text: done, good: true })
          later(3000, onChanged)
        }
      } catch (error) {
        setMessage({ text: messageOf(error), good: false })
      }
      setRunning(null)
    },
  }
}
