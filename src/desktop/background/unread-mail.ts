import { useEffect, useState } from 'react'
import { listen } from '#common/events.ts'
import { unreadMailCount } from '#people/mail/boxes.ts'

/** How many letters of the identity in front wait to be read. */
export function useUnreadMail(): number {
  const [unread, setUnread] = useState(0)
  useEffect(() => {
    let here = true
    const count = async () => {
      const { address } = await window.quenrix.wallet.identityAddress()
      if (here) setUnread(unreadMailCount(address))
    }
    // A wallet that is just locking has no mail to count.
    const recount = () => void count().catch(() => {})
    recount()
    const stops = [listen('quenrix-mail', recount), listen('quenrix:signer', recount)]
    return () => {
      here = false
      for (const stop of stops) stop()
    }
  }, [])
  return unread
}
