import { useTask } from '#ui/use-task.ts'
import type { News } from '#ui/use-work.ts'
import { useAsked } from '../use-asked.ts'

/** What to ask before a pool is changed, and what to do after a yes. */
interface Question {
  question: string
  line: string
  yes: string
  /** Shown while `act` is under way. */
  doing: string
  /** Changes the pool, and returns what to tell the user. Throws if that fails. */
  act: () => Promise<string>
}

/**
 * Handles one question and one action at a time. `ask` takes a function that makes the question; if that function
 * throws, the error is shown.
 */
export function useQuestion({ onDone, tell }: { onDone: () => void; tell: (news: News) => void }) {
  const task = useTask(tell)
  const [asked, setAsked] = useAsked<Question>()
  return {
    task,
    asked,
    ask: (make: () => Question) => {
      task.clear()
      try {
        setAsked(make())
      } catch (error) {
        void task.run('', () => Promise.reject(error))
      }
    },
    drop: () => setAsked(null),
    agree: async () => {
      if (!asked) return
      setAsked(null)
      if (await task.run(asked.doing, asked.act)) onDone()
    },
  }
}

export type PoolWork = ReturnType<typeof useQuestion>
