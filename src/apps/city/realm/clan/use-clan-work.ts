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
  /** As `write`, with a message that is true only until a clan lets them in. */
  ask: (what: ClanOperation, message: string) => void
}

export function useClanWork(isInClan: boolean, onDone: () => void): ClanWork {
  const [said, setSaid] = useState({ text: '', waits: false })
  const { run, busy, error } = useAction(async (what: ClanOperation, text: string, waits: boolean) => {
    setSaid({ text: '', waits })
    await postClanRecord(what)
    setSaid({ text, waits })
    onDone()
  })
  return {
    busy,
    error,
    said: said.waits && isInClan ? '' : said.text,
    write: (what, message) => void run(what, message, false),
    ask: (what, message) => void run(what, message, true),
  }
}
