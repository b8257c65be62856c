import { useTask } from '#ui/use-task.ts'
import type { News } from '#ui/use-work.ts'
import { useAsked } from '../use-asked.ts'

/** What is asked before a pool is changed, and what a yes does. */
interface Question {
  question: string
  line: string
  yes: string
  /** What is said while it goes on. */
  doing: string
  /** Answers how it went, in a sentence. */
  act: () => Promise<string>
}

/** One question and one action at a time. `ask` takes what makes the question, and shows why there is none. */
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
