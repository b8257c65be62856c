import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { focusInside } from '../page/keep-focus.ts'
import styles from './columns.module.css'

type Place = 'side' | 'middle' | 'beside'

type ColumnsProps = Partial<Record<Place, ReactNode>> & {
  /** The place that a narrow window shows. */
  here: Place
  /** The id of the item that was opened from the list at the side, and now shows in the middle. */
  opened?: string | null
}

/**
 * Shows up to three places of an app: one at a time in a narrow window, and two or three side by side in a wider one.
 * Hidden places keep their state.
 */
export function Columns({ here, opened = here === 'side' ? null : here, ...places }: ColumnsProps) {
  const columns = useRef<HTMLDivElement>(null)
  useFocusOn(columns, opened)
  return (
    <div ref={columns} className={styles.columns}>
      {(['side', 'middle', 'beside'] as const).map(
        (place) =>
          places[place] && (
            <div
              key={place}
              data-place={place}
              className={[styles[place], place === here && styles.here].filter(Boolean).join(' ')}
            >
              {places[place]}
            </div>
          ),
      )}
    </div>
  )
}

/**
 * Moves the focus for keyboard users in a wide window, where the list stays visible: into an item when they open it
 * from the list, and back to the list when the item closes.
 */
function useFocusOn(columns: { current: HTMLElement | null }, opened: string | null): void {
  const pressed = useRef<HTMLElement | null>(null)
  useLayoutEffect(() => {
    const [side, middle] = ['side', 'middle'].map((place) =>
      columns.current?.querySelector<HTMLElement>(`:scope > [data-place="${place}"]`),
    )
    const at = document.activeElement
    if (!side || getComputedStyle(side).display === 'none') return
    if (opened === null) {
      if (at === document.body || middle?.contains(at)) pressed.current?.focus()
      pressed.current = null
    } else if (middle && at instanceof HTMLElement && side.contains(at) && at.matches(':focus-visible')) {
      pressed.current = at
      focusInside(middle)
    }
  }, [columns, opened])
}
