import { type PointerEvent, useRef } from 'react'
import { IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { homeNow, showRecents } from '../home/home.ts'
import { windowsNow } from './open-windows.ts'
import styles from './window-frame.module.css'

const SWIPE_PX = 45
const STILL_PX = 12

/** Moves another window to the middle: the one that is `by` places to the right, or to the left if `by` is negative. */
function step(by: number): void {
  const at = (homeNow().recents ?? 0) + by
  showRecents(Math.max(0, Math.min(windowsNow().length - 1, at)))
}

interface SideBySideProps {
  title: string
  /** How many places to the right of the middle this window is. */
  step: number
  onOpen: () => void
  onClose: () => void
}

/**
 * Covers each window while the open windows are side by side. A tap opens the window in the middle, or moves another
 * one to the middle. A swipe moves a neighbouring window to the middle.
 */
export function SideBySide({ title, step: place, onOpen, onClose }: SideBySideProps) {
  const from = useRef(0)
  const swiped = useRef(false)
  const onPointerDown = (event: PointerEvent<HTMLElement>) => {
    from.current = event.clientX
    swiped.current = false
    event.currentTarget.setPointerCapture(event.pointerId)
  }
  const onPointerMove = ({ clientX, buttons }: PointerEvent) => {
    if (buttons > 0 && Math.abs(clientX - from.current) > STILL_PX) swiped.current = true
  }
  const onPointerUp = ({ clientX }: PointerEvent) => {
    const way = clientX - from.current
    if (swiped.current && Math.abs(way) > SWIPE_PX) step(-Math.sign(way))
  }
  return (
    <>
      <button
        type="button"
        aria-label={place === 0 ? `Open ${title}` : `Show ${title}`}
        className={styles.cover}
        onPointerDown={onPointerDown}
        onPointerMove={onPointerMove}
        onPointerUp={onPointerUp}
        // When the keyboard's focus reaches a window, moves that window to the middle, so that people see where they
        // are.
        onFocus={({ target }) => place !== 0 && target.matches(':focus-visible') && step(place)}
        onClick={() => {
          if (swiped.current) swiped.current = false
          else if (place === 0) onOpen()
          else step(place)
        }}
      />
      {place === 0 && (
        <IconButton label={`Close ${title}`} className={styles.close} onClick={onClose}>
          <Icon name="close" size={20} />
        </IconButton>
      )}
    </>
  )
}
