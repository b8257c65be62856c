import { later } from '#common/clock.ts'
import { onSignerChange } from '#people/signer.ts'

/** The wallet has more urgent things to do when it opens. */
const START_MS = 1_500

/** Follows what is said, anew for each identity, until the returned function is called. */
export function startListening(): () => void {
  let stop = () => {}
  const start = () => {
    stop()
    let ended = false
    let end = () => {}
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
