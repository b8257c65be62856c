// Covers everything with an app after some minutes without a touch, if the settings say so. The press that ends this
// does nothing else.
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
/** All events of a press, from its beginning to the click that a phone makes of it. */
const PRESS = [
  ...['keydown', 'keypress', 'keyup', 'pointerdown', 'pointermove', 'pointerup', 'pointercancel', 'wheel'],
  ...['mousedown', 'mouseup', 'click', 'auxclick', 'contextmenu', 'touchstart', 'touchmove', 'touchend'],
]
/** How long after its last event a press counts as over. */
const OVER_MS = 400

const Saver = APPS.find(({ atRest }) => atRest)?.atRest

export function Screensaver() {
  const [seconds] = useState(() => 60 * restsAfter())
  const [isLying, setLying] = useState(false)
  useEffect(() => (seconds > 0 && !isLying ? afterRest(seconds, () => setLying(true)) : undefined), [seconds, isLying])
  return Saver && isLying && createPortal(<Cover onGone={() => setLying(false)} />, document.body)
}

/**
 * Whether a `pointermove` comes from a mouse that lies still. Browsers send one when something new appears under the
 * mouse.
 */
const isStill = (event: Event): boolean =>
  event instanceof PointerEvent && event.type === 'pointermove' && event.movementX === 0 && event.movementY === 0

/** Calls `onRest` once nobody has touched anything for this many seconds. */
function afterRest(seconds: number, onRest: () => void): () => void {
  let idle = 0
  const touched = (event: Event) => {
    if (!isStill(event)) idle = 0
  }
  const stop = every(1000 * TICK_S, () => {
    // Time in another app doesn't count: a user who comes back has just touched something.
    idle = document.hidden ? 0 : idle + TICK_S
    if (idle >= seconds) onRest()
  })
  for (const touch of TOUCHES) window.addEventListener(touch, touched, { capture: true, passive: true })
  return () => {
    stop()
    for (const touch of TOUCHES) window.removeEventListener(touch, touched, { capture: true })
  }
}

/** Covers everything, even dialogs. At a touch it becomes invisible, but it stays until that press is over. */
function Cover({ onGone }: { onGone: () => void }) {
  const cover = useRef<HTMLDialogElement>(null)
  const [isSeen, setSeen] = useState(true)
  const gone = useEffectEvent(onGone)
  const presses = useRef<Presses>(null)
  useBackKey(isSeen, () => presses.current?.wake())
  useEffect(() => {
    const dialog = cover.current
    dialog?.showModal()
    // Closing the dialog gives the focus back.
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
  /** Has the same effect as a touch. */
  readonly wake: () => void
  readonly stop: () => void
}

/**
 * Keeps all presses away from the app. Calls `onTouch` when something is pressed or moved, and `onOver` once nothing is
 * pressed any more.
 */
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
    // Once the cover has been touched, moving the mouse is not another press.
    if (isStill(event) || (isTouched && event.type.endsWith('move'))) return
    wake()
  }
  for (const name of PRESS) window.addEventListener(name, take, { capture: true, passive: false, signal })
  // If a key is released in another window, this page does not hear of it.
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
