// Starts arranging the phone's home when an icon is pressed and held.
import { type PointerEvent, useEffect, useRef } from 'react'
import { later } from '#common/clock.ts'

const HOLD_MS = 480
const STEADY_PX = 8
const BUZZ_MS = 12

interface Held {
  at: { x: number; y: number }
  cancel: () => void
  fired: boolean
}

interface LongPress {
  onPointerDown: (event: PointerEvent) => void
  onPointerMove: (event: PointerEvent) => void
  onPointerUp: () => void
  onPointerCancel: () => void
  onPointerLeave: () => void
  /**
   * Whether the click that is being handled belongs to a long press. Call this once for each click: a second call
   * returns false.
   */
  tookClick: () => boolean
}

/** Calls `onHold` when an icon is pressed and held. Pass null while that should do nothing. */
export function useLongPress(onHold: (() => void) | null): LongPress {
  const press = useRef<Held | null>(null)
  const end = () => {
    press.current?.cancel()
    if (!press.current?.fired) press.current = null
  }
  useEffect(() => () => press.current?.cancel(), [])
  return {
    onPointerDown: ({ clientX: x, clientY: y }) => {
      // Forget the previous press: it may have ended without a click.
      press.current?.cancel()
      press.current = null
      if (!onHold) return
      const held: Held = { at: { x, y }, fired: false, cancel: () => {} }
      held.cancel = later(HOLD_MS, () => {
        held.fired = true
        navigator.vibrate?.(BUZZ_MS)
        onHold()
      })
      press.current = held
    },
    onPointerMove: ({ clientX, clientY }) => {
      const at = press.current?.at
      if (at && (Math.abs(clientX - at.x) > STEADY_PX || Math.abs(clientY - at.y) > STEADY_PX)) end()
    },
    onPointerUp: end,
    onPointerCancel: end,
    onPointerLeave: end,
    tookClick: () => {
      const fired = press.current?.fired ?? false
      press.current = null
      return fired
    },
  }
}
