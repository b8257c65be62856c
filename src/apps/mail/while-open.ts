// Looks for new letters while the wallet is open, and tells of each. On a phone, it only looks while the app is in
// front.
import { every, later, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { shortPaymail } from '#common/texts/short-text.ts'
import { postNotification } from '#ui/notices/notices.ts'
import type { HasApp, ShowUnread } from '../app.ts'
import { fetchNewMail } from './boxes.ts'
import { watchUnread } from './unread.ts'

const FIRST_MS = 6_000
const EVERY_MS = 120_000
/** How old the last check can be when the user comes back to the app. If it is older, the app checks again at once. */
const STALE_MS = 60_000

/** Runs until the returned function is called. */
export default function watchMail(_: HasApp, showUnread: ShowUnread): () => void {
  let isWatching = true
  let isChecking = false
  let isInFront = true
  let checkedAt = 0

  const isAway = () => window.quenrix.platform === 'mobile' && (!isInFront || document.visibilityState === 'hidden')

  async function check(): Promise<void> {
    if (!isWatching || isChecking || isAway()) return
    isChecking = true
    checkedAt = now()
    try {
      // Ask each time who is in front: each identity has a box of its own.
      const { address } = await window.quenrix.wallet.identityAddress()
      for (const { id, mail } of await fetchNewMail(address))
        if (isWatching)
          postNotification({
            app: 'mail',
            key: id,
            go: { letter: id },
            title: `Mail from ${shortPaymail(mail.from)}`,
            body: mail.subject,
          })
    } catch {
      // Show no error. The next check tries again, and Mail itself says what is wrong.
    } finally {
      isChecking = false
    }
  }
  const comeBack = () => {
    if (now() - checkedAt > STALE_MS) void check()
  }

  let stopRepeating = () => {}
  const stopWaiting = later(FIRST_MS, () => {
    void check()
    stopRepeating = every(EVERY_MS, () => void check())
  })
  document.addEventListener('visibilitychange', comeBack)
  const stops = [
    watchUnread(showUnread),
    listen('quenrix:front', (front) => {
      isInFront = front
      if (front) comeBack()
    }),
  ]
  return () => {
    isWatching = false
    stopWaiting()
    stopRepeating()
    for (const stop of stops) stop()
    document.removeEventListener('visibilitychange', comeBack)
  }
}
