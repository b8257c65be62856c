import { listen } from '#common/events.ts'
import { unreadMailCount } from './boxes.ts'

/** Tells how many unread letters the active identity has, now and whenever that changes. */
export function watchUnread(tell: (count: number) => void): () => void {
  let here = true
  const count = async () => {
    const { address } = await window.quenrix.wallet.identityAddress()
    const unread = await unreadMailCount(address)
    if (here) tell(unread)
  }
  // A wallet that is just locking has no mail to count.
  const recount = () => void count().catch(() => {})
  recount()
  const stops = [listen('quenrix-mail', recount), listen('quenrix:signer', recount)]
  return () => {
    here = false
    for (const stop of stops) stop()
  }
}
