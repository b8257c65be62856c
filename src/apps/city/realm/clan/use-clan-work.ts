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
  /** The press that waits for a second one; only one does. */
  asked: string | null
  ask: (what: string) => void
}

export function useClanWork(onDone: () => void): ClanWork {
  const [said, setSaid] = useState('')
  const [asked, ask] = useState<string | null>(null)
  const { run, busy, error } = useAction(async (what: ClanOperation, message: string) => {
    setSaid('')
    await postClanRecord(what)
    setSaid(message)
    ask(null)
    onDone()
  })
  return { busy, error, said, write: (what, message) => void run(what, message), asked, ask }
}
