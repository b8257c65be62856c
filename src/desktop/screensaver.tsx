// After minutes without a touch an app lies over everything, when the settings say so. Whatever ends it does nothing else.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { APPS } from '#apps/apps.ts'
import { every, later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { restsAfter } from '#common/screensaver.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { useBackKey } from '#ui/page/use-back-key.ts'
import styles from './screensaver.module.css'

const TICK_S = 5
const TOUCHES = ['keydown', 'pointerdown', 'pointermove', 'wheel'] as const
/** What a press brings with it, from its beginning to the click that a phone makes of it. */
const PRESS = [
  ...['keydown', 'keypress', 'keyup', 'pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'wheel'],
  ...['mousedown', 'mouseup', 'click', 'auxclick', 'contextmenu', 'touchstart', 'touchmove', 'touchend'],
]
/** So long after the last of it, a press is over. */
const OVER_MS = 400

const Saver = APPS.find(({ atRest }) => atRest)?.atRest

export function Screensaver() {
  const [seconds] = useState(() => 60 * restsAfter())
  const [isLying, setLying] = useState(false)
  useEffect(() => (seconds > 0 && !isLying ? afterRest(seconds, () => setLying(true)) : undefined), [seconds, isLying])
  return Saver && isLying && createPortal(<Cover onGone={() => setLying(false)} />, document.body)
}

/** A mouse that lies still is told of when something new comes under it. */
const isStill = (event: Event): boolean =>
  event instanceof PointerEvent && event.type === 'pointermove' && event.movementX === 0 && event.movementY === 0

/** Calls `onRest` once nobody has touched anything for so long. */
function afterRest(seconds: number, onRest: () => void): () => void {
  let idle = 0
  const touched = (event: Event) => {
    if (!isStill(event)) idle = 0
  }
  const stop = every(1000 * TICK_S, () => {
    // Who comes back from another app has touched something.
    idle = document.hidden ? 0 : idle + TICK_S
    if (idle >= seconds) onRest()
  })
  for (const touch of TOUCHES) window.addEventListener(touch, touched, { capture: true, passive: true })
  return () => {
    stop()
    for (const touch of TOUCHES) window.removeEventListener(touch, touched, { capture: true })
  }
}

/** Over every dialog. At a touch it is gone from sight, and stays until that press is over. */
function Cover({ onGone }: { onGone: () => void }) {
  const cover = useRef<HTMLDialogElement>(null)
  const [isSeen, setSeen] = useState(true)
  const gone = useEffectEvent(onGone)
  const presses = useRef<Presses>(null)
  useBackKey(isSeen, () => presses.current?.wake())
  useEffect(() => {
    const dialog = cover.current
    dialog?.showModal()
    // Closed, it gives the focus back.
    return () => dialog?.close()
  }, [])
  useEffect(() => {
    if (!isSeen) return
    announce('quenrix:screensaver', true)
    return () => announce('quenrix:screensaver', false)
  }, [isSeen])
  useEffect(() => {
    const held = holdPresses(
      () => setSeen(false),
      () => gone(),
    )
    presses.current = held
    return held.stop
  }, [])
  return (
    <dialog ref={cover} aria-label="Screensaver" className={styles.cover} data-seen={isSeen || undefined}>
      {Saver && isSeen && (
        <AppErrorBoundary name="Screensaver">
          <Saver onLeave={onGone} />
        </AppErrorBoundary>
      )}
    </dialog>
  )
}

interface Presses {
  /** The same as a touch, from elsewhere. */
  readonly wake: () => void
  readonly stop: () => void
}

/** Takes all presses for itself. `onTouch` hears of the first sign of life, `onOver` when nothing is pressed any more. */
function holdPresses(onTouch: () => void, onOver: () => void): Presses {
  const ended = new AbortController()
  const { signal } = ended
  const held = new Set<string | number>()
  let stopWaiting = () => {}
  let isTouched = false
  const wait = () => {
    stopWaiting()
    stopWaiting = later(OVER_MS, () => held.size === 0 && onOver())
  }
  const wake = () => {
    isTouched = true
    onTouch()
    wait()
  }
  const take = (event: Event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
    const id = event instanceof KeyboardEvent ? event.code : event instanceof PointerEvent ? event.pointerId : ''
    if (/^(key|pointer)down$/.test(event.type)) held.add(id)
    if (/^(keyup|pointerup|pointercancel)$/.test(event.type)) held.delete(id)
    // A mouse that moves on presses nothing.
    if (isStill(event) || (isTouched && event.type.endsWith('move'))) return
    wake()
  }
  for (const name of PRESS) window.addEventListener(name, take, { capture: true, passive: false, signal })
  // What is let go in another window is not heard here.
  const forget = () => {
    held.clear()
    if (isTouched) wait()
  }
  window.addEventListener('blur', forget, { signal })
  return {
    wake,
    stop() {
      stopWaiting()
      ended.abort()
    },
  }
}
