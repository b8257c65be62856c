import { later } from '#common/clock.ts'
import { onSignerChange } from '#people/signer.ts'
import { changeChat, chatNow } from '../chat.ts'

/** The wallet has more urgent things to do when it opens. */
const START_MS = 1_500

async function knowUser(isLate: () => boolean): Promise<void> {
  const me = await window.quenrix.wallet.identityAddress().then(
    ({ address }) => address,
    () => '',
  )
  if (isLate()) return
  const { me: before, lines } = chatNow()
  // What another identity saw marked as its own is not this one's.
  changeChat({ me, knowsMe: true, lines: before && before !== me ? [] : lines })
}

/** Follows what is said, anew for each identity, until the returned function is called. */
export function startListening(): () => void {
  let stop = () => {}
  const start = () => {
    stop()
    let ended = false
    let end = () => {}
    // At once: the user may open a room before the rest begins.
    void knowUser(() => ended)
    const cancel = later(START_MS, async () => {
      const { listenForUser } = await import('./listening.ts')
      if (!ended) end = listenForUser()
    })
    stop = () => {
      ended = true
      cancel()
      end()
    }
  }
  start()
  const stopWatching = onSignerChange(start)
  return () => {
    stopWatching()
    stop()
  }
}
