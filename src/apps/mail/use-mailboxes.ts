import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { type Letter, readMailBox } from './boxes.ts'

interface Mailboxes {
  inbox: readonly Letter[]
  sent: readonly Letter[]
}

const NONE: Mailboxes = { inbox: [], sent: [] }

/** Both boxes of an identity, as they lie on the device. */
export function useMailboxes(address: string | null): Mailboxes {
  const [boxes, setBoxes] = useState(NONE)
  useEffect(() => {
    if (!address) return setBoxes(NONE)
    const read = () => setBoxes({ inbox: readMailBox(address, 'inbox'), sent: readMailBox(address, 'sent') })
    read()
    return listen('quenrix-mail', read)
  }, [address])
  return boxes
}
