import { useState } from 'react'
import { useAction } from '#ui/use-action.ts'
import { type ClanOperation, postClanRecord } from './clans.ts'

/** What the player does to clans, one thing at a time. */
export interface ClanWork {
  busy: boolean
  error: string | null
  /** What the last press did; "" if there is nothing to say. */
  said: string
  /**
   * Sends a change to the network, then says `message`. With `trueInClan`, the message is only shown while the player
   * is in a clan (true) or in none (false).
   */
  write: (what: ClanOperation, message: string, trueInClan?: boolean) => void
}

export function useClanWork(isInClan: boolean, onDone: () => void): ClanWork {
  const [said, setSaid] = useState<{ text: string; trueInClan?: boolean | undefined }>({ text: '' })
  const { run, busy, error } = useAction(async (what: ClanOperation, text: string, trueInClan?: boolean) => {
    setSaid({ text: '' })
    await postClanRecord(what)
    setSaid({ text, trueInClan })
    onDone()
  })
  return {
    busy,
    error,
    said: (said.trueInClan ?? isInClan) === isInClan ? said.text : '',
    write: (...wanted) => void run(...wanted),
  }
}
