import { useState } from 'react'
import { later } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import { type News, useTell } from '#ui/use-work.ts'

export interface NameWork {
  running: string | null
  message: News | null
  say(text: string): void
  /** Removes the message. */
  clear(): void
  /**
   * Runs a task, and shows its error or the text that it returns. If there is a text, calls `onChanged` three seconds
   * later, when the network should know the change.
   */
  run(what: string, task: () => Promise<string | null>): Promise<void>
}

/** Runs the tasks of the names screen. While one is running, the screen disables the buttons that start another. */
export function useNameWork(onChanged: () => void): NameWork {
  const [running, setRunning] = useState<string | null>(null)
  const [message, setMessage] = useState<News | null>(null)
  const tell = useTell(setMessage)
  return {
    running,
    message,
    say: (text) => tell({ tone: 'bad', text }),
    clear: () => tell(null),
    run: async (what, task) => {
      setRunning(what)
      tell(null)
      try {
        const done = await task()
        if (done) {
          tell({ tone: 'good', text: done })
          later(3000, onChanged)
        }
      } catch (error) {
        tell({ tone: 'bad', text: messageOf(error) })
      }
      setRunning(null)
    },
  }
}
