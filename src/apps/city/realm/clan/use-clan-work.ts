import { useState } from 'react'
import { useAction } from '#ui/use-action.ts'
import { type ClanOperation, postClanRecord } from './clans.ts'

/** What the player does to clans, one thing at a time. */
export interface ClanWork {
  busy: boolean
  error: string | null
  /** What the last press came to. */
  said: string
  write: (what: ClanOperation, message: string) => void
}

export function useClanWork(onDone: () => void): ClanWork {
  const [said, setSaid] = useState('')
  const { run, busy, error } = useAction(async (what: ClanOperation, message: string) => {
    setSaid('')
    await postClanRecord(what)
    setSaid(message)
    onDone()
  })
  return { busy, error, said, write: (what, message) => void run(what, message) }
}
