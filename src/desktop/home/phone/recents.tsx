import { type TouchEvent, useRef } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { useWindows } from '../../windows/open-windows.ts'
import { useDesk } from '../desk.ts'
import { showRecents, useHome } from '../home.ts'
import styles from './recents.module.css'

const SWIPE_PX = 50
const STILL_PX = 12

/**
 * What the phone shows behind the open windows while they are side by side: how many there are, buttons to close them
 * all or to go back, and room to swipe.
 */
export function Recents() {
  const { opener } = useDesk()
  const windows = useWindows()
  const { recents } = useHome()
  const from = useRef<{ x: number; moved: boolean } | null>(null)
  if (recents === null) return null

  const last = windows.length - 1
  const onTouchMove = ({ touches }: TouchEvent) => {
    const x = touches[0]?.clientX
    if (from.current && x !== undefined && Math.abs(x - from.current.x) > STILL_PX) from.current.moved = true
  }
  const onTouchEnd = ({ changedTouches }: TouchEvent) => {
    const way = (changedTouches[0]?.clientX ?? 0) - (from.current?.x ?? 0)
    if (from.current?.moved && Math.abs(way) >= SWIPE_PX)
      showRecents(Math.max(0, Math.min(last, recents - Math.sign(way))))
    from.current = null
  }
  return (
    <section
      aria-label="Open apps"
      className={styles.recents}
      onTouchStart={({ touches }) => {
        from.current = touches[0] ? { x: touches[0].clientX, moved: false } : null
      }}
      onTouchMove={onTouchMove}
      onTouchEnd={onTouchEnd}
    >
      <p role="status">
        {windows.length > 0 ? `${Math.min(recents, last) + 1} of ${windows.length} · swipe` : 'nothing open'}
      </p>
      <footer>
        {windows.length > 0 && (
          <Button
            onClick={() => {
              for (const { id } of windows) opener.closeWindow(id)
              showRecents(null)
            }}
          >
            Close all
          </Button>
        )}
        <Button onClick={() => showRecents(null)}>Back</Button>
      </footer>
    </section>
  )
}
