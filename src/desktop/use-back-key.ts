// The phone's back key, and a browser's: both go one step back in the page's history. While something is open one step more
// stands there, so that the key closes it in place of the app.
import { useEffect, useEffectEvent } from 'react'

const STEP = 'quenrix:open'

const isOnStep = (): boolean => history.state === STEP

/** Calls `close` at the back key while there is something to close. */
export function useBackKey(canClose: boolean, close: () => void): void {
  const onBack = useEffectEvent(() => {
    if (isOnStep()) return
    if (canClose) {
      // What lies behind it may be closed next.
      history.pushState(STEP, '')
      close()
    }
  })
  useEffect(() => {
    const listener = () => onBack()
    window.addEventListener('popstate', listener)
    return () => window.removeEventListener('popstate', listener)
  }, [])
  useEffect(() => {
    if (canClose && !isOnStep()) history.pushState(STEP, '')
    // Everything was closed in another way.
    if (!canClose && isOnStep()) history.back()
  }, [canClose])
}
