import { useState } from 'react'
import { useAction } from './use-action.ts'

/** Shows another text while the task goes on. */
export type Say = (text: string) => void

/**
 * One task of a panel at a time, with what it is doing and how it ended, in words:
 * `task.run('Listing…', async (say) => { …; return 'Listed.' })`.
 */
export function useTask() {
  const [working, setWorking] = useState('')
  const [done, setDone] = useState('')
  const { run, busy, error, clearError } = useAction(async (text: string, task: (say: Say) => Promise<string>) => {
    setWorking(text)
    setDone('')
    setDone(await task(setWorking))
    return true
  })
  const clear = () => {
    setDone('')
    clearError()
  }
  /** `run` answers whether it went well. */
  return { run, busy, working: busy ? working : '', done, error, clear }
}
