// The back key of a phone or browser goes one step back in the page's history. While something is open, we keep an
// extra step there, so that the key closes what is open and not the app.
import { useEffect, useEffectEvent } from 'react'

const STEP = 'quenrix:open'

/** Functions that each close one open thing, such as a dialog or a page. The last function closes what is in front. */
const open: (() => void)[] = []
let isListening = false
/**
 * Whether this code itself is going back in the history. It does so to remove its extra step, after everything was
 * closed without the back key.
 */
let isRemovingStep = false

const isOnStep = (): boolean => history.state === STEP

function keepStep(): void {
  if (isRemovingStep) return
  if (open.length > 0 && !isOnStep()) {
    // Going back must not scroll the page.
    history.scrollRestoration = 'manual'
    history.pushState(STEP, '')
  }
  if (open.length === 0 && isOnStep()) {
    isRemovingStep = true
    history.back()
  }
}

function onStep(): void {
  if (isOnStep()) return
  const wasPressed = !isRemovingStep
  isRemovingStep = false
  // Put the step back, since the next press may have to close what lies behind.
  keepStep()
  if (wasPressed) open.at(-1)?.()
}

/**
 * Makes the back key call `close` while `canClose` is true, unless something that was opened later has to be closed
 * first.
 */
export function useBackKey(canClose: boolean, close: () => void): void {
  const onBack = useEffectEvent(close)
  useEffect(() => {
    if (!canClose) return
    if (!isListening) window.addEventListener('popstate', onStep)
    isListening = true
    const one = () => onBack()
    open.push(one)
    // When one dialog takes the place of another, wait until both have changed before looking at what is open.
    queueMicrotask(keepStep)
    return () => {
      open.splice(open.indexOf(one), 1)
      queueMicrotask(keepStep)
    }
  }, [canClose])
}
