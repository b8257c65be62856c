import { later } from '#common/clock.ts'
import { onSignerChange } from '#people/signer.ts'
import { changeChat, chatNow } from '../chat.ts'

/** How long to wait before listening: the wallet has more urgent things to do when it opens. */
const START_MS = 1_500

async function knowUser(isLate: () => boolean): Promise<void> {
  const me = await window.quenrix.wallet.identityAddress().then(
    ({ address }) => address,
    () => '',
  )
  if (isLate()) return
  const { me: before, lines } = chatNow()
  // Drop the lines that another identity saw: they mark that identity's messages as the user's own.
  changeChat({ me, knowsMe: true, lines: before && before !== me ? [] : lines })
}

/** Follows the chat until the returned function is called, and starts over when the identity changes. */
export function startListening(): () => void {
  let stop = () => {}
  const start = () => {
    stop()
    let ended = false
    let end = () => {}
    // Ask at once who the user is, because they may open a room before listening begins.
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
