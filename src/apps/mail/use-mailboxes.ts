/*
 * Reads an identity's inbox and sent letters together, and again at each quenrix-mail event, so
 * that a mounted screen follows the stored letters.
 */
import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { readMailBox } from './boxes.ts'
import type { Letter } from './kept-letters.ts'

interface Mailboxes {
  inbox: readonly Letter[]
  sent: readonly Letter[]
}

/** The letters that this device has for an identity; null until they are read. */
export function useMailboxes(address: string | null): Mailboxes | null {
  const [boxes, setBoxes] = useState<Mailboxes | null>(null)
  useEffect(() => {
    setBoxes(null)
    if (!address) return
    let newest = 0
    const read = async () => {
      // Reads can overlap and end out of order. Only the latest run may set the boxes; the
      // cleanup's -1 matches no run.
      const run = ++newest
      const [inbox, sent] = await Promise.all([readMailBox(address, 'inbox'), readMailBox(address, 'sent')])
      if (run === newest) setBoxes({ inbox, sent })
    }
    void read()
    const stop = listen('quenrix-mail', () => void read())
    return () => {
      newest = -1
      stop()
    }
  }, [address])
  return boxes
}
