// The phone's back key, and a browser's: both go one step back in the page's history. While something is open one step more
// stands there, so that the key closes it in place of the app.
import { useEffect, useEffectEvent } from 'react'

const STEP = 'quenrix:open'

/** How to close what is open; the last lies in front. */
const open: (() => void)[] = []
let isListening = false
/** The step is being taken away because everything was closed in another way. */
let isLeaving = false

const isOnStep = (): boolean => history.state === STEP

function keepStep(): void {
  if (isLeaving) return
  if (open.length > 0 && !isOnStep()) {
    // Going back must not move what is in sight.
    history.scrollRestoration = 'manual'
    history.pushState(STEP, '')
  }
  if (open.length === 0 && isOnStep()) {
    isLeaving = true
    history.back()
  }
}

function onStep(): void {
  if (isOnStep()) return
  const wasPressed = !isLeaving
  isLeaving = false
  // What lies behind it may be closed next.
  keepStep()
  if (wasPressed) open.at(-1)?.()
}

/** Calls `close` at the back key while there is something to close, and nothing that was opened later. */
export function useBackKey(canClose: boolean, close: () => void): void {
  const onBack = useEffectEvent(close)
  useEffect(() => {
    if (!canClose) return
    if (!isListening) window.addEventListener('popstate', onStep)
    isListening = true
    const one = () => onBack()
    open.push(one)
    // One thing often takes another's place: only what is open after both counts.
    queueMicrotask(keepStep)
    return () => {
      open.splice(open.indexOf(one), 1)
      queueMicrotask(keepStep)
    }
  }, [canClose])
}
