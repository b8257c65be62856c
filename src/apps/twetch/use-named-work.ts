import { useRef, useState } from 'react'
import { messageOf } from '#common/errors.ts'
import type { News } from '#ui/use-work.ts'

export interface NamedWork {
  /** The name of the running task; null if there is none. */
  doing: string | null
  /** Runs a task, and reports if it fails. Does nothing while another task is running. */
  run: (name: string, task: () => Promise<void>) => Promise<void>
}

/** Runs one task at a time, and names it in `doing`, so that the right button can look busy. */
export function useNamedWork(tell: (news: News | null) => void): NamedWork {
  const running = useRef(false)
  const [doing, setDoing] = useState<string | null>(null)
  const run: NamedWork['run'] = async (name, task) => {
    if (running.current) return
    running.current = true
    setDoing(name)
    tell(null)
    try {
      await task()
    } catch (error) {
      tell({ tone: 'bad', text: messageOf(error) })
    } finally {
      running.current = false
      setDoing(null)
    }
  }
  return { doing, run }
}
