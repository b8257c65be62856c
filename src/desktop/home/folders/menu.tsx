import { type KeyboardEvent, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import type { Place } from '../wide/places.ts'
import styles from './folders.module.css'

/** A line of the menu, and what it does. */
export type MenuLine = readonly [text: string, run: () => void]

interface MenuProps {
  label: string
  at: Place
  lines: readonly MenuLine[]
  /** Called before a line does its work, and when the user presses outside or leaves by a key. */
  onClose: () => void
}

/** A menu at a place of the desktop. Arrow keys walk through it; Escape, Tab and any press outside close it. */
export function Menu({ label, at, lines, onClose }: MenuProps) {
  const menu = useRef<HTMLDivElement>(null)
  const items = () => [...(menu.current?.querySelectorAll('button') ?? [])]

  useLayoutEffect(() => {
    const before = document.activeElement
    menu.current?.querySelector('button')?.focus({ preventScroll: true })
    // When the menu closes, give the focus back to where it was, unless it has already moved on.
    return () => {
      if (before instanceof HTMLElement && (document.activeElement === document.body || !document.activeElement))
        before.focus({ preventScroll: true })
    }
  }, [])

  const close = useEffectEvent(onClose)
  useEffect(() => {
    const pressed = ({ target }: PointerEvent) => {
      if (target instanceof Node && !menu.current?.contains(target)) close()
    }
    document.addEventListener('pointerdown', pressed, true)
    return () => document.removeEventListener('pointerdown', pressed, true)
  }, [])

  const onKeyDown = (event: KeyboardEvent) => {
    const all = items()
    const here = all.findIndex((item) => item.matches(':focus'))
    const to = { ArrowDown: here + 1, ArrowUp: here - 1, Home: 0, End: -1 }[event.key]
    if (to !== undefined) all.at(to % all.length)?.focus()
    else if (event.key === 'Escape' || event.key === 'Tab') onClose()
    else return
    event.preventDefault()
  }

  return (
    <div
      ref={menu}
      role="menu"
      aria-label={label}
      tabIndex={-1}
      data-retro="panel"
      className={styles.menu}
      style={{ left: at.x, top: at.y }}
      onKeyDown={onKeyDown}
      onContextMenu={(event) => event.preventDefault()}
    >
      {lines.map(([text, run]) => (
        <button
          key={text}
          type="button"
          role="menuitem"
          tabIndex={-1}
          onClick={() => {
            onClose()
            run()
          }}
        >
          {text}
        </button>
      ))}
    </div>
  )
}
