import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { useAction } from './use-action.ts'
import { useIsShown } from './use-is-shown.ts'
import type { News } from './use-work.ts'

/** Changes the text that says what the task is doing. */
export type Say = (text: string) => void

/**
 * Runs one task of a panel at a time, and returns texts that say what it is doing and how it ended:
 * `task.run('Listing…', async (say) => { …; return 'Listed.' })`.
 * If the panel is closed before the task ends, `tell` gets the text that says how it ended. By default, the app then
 * shows that text.
 */
export function useTask(tell = (news: News) => announce('quenrix:told', news)) {
  const isShown = useIsShown()
  const tellUnseen = (news: News) => {
    if (!isShown()) tell(news)
  }
  const [working, setWorking] = useState('')
  const [done, setDone] = useState('')
  const { run, busy, error, clearError } = useAction(async (text: string, task: (say: Say) => Promise<string>) => {
    setWorking(text)
    setDone('')
    try {
      const end = await task(setWorking)
      setDone(end)
      tellUnseen({ tone: 'good', text: end })
      return true
    } catch (caught) {
      tellUnseen({ tone: 'bad', text: messageOf(caught) })
      throw caught
    }
  })
  const clear = () => {
    setDone('')
    clearError()
  }
  /** `run` returns true if the task went well. */
  return { run, busy, working: busy ? working : '', done, error, clear }
}
