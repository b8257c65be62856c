import { type KeyboardEvent, type ReactNode, useRef } from 'react'
import styles from './tabs.module.css'

interface TabsProps<T extends string> {
  /** What the user chooses with the tabs, for screen readers. */
  label: string
  /** What each place is called, in this order. */
  options: Readonly<Partial<Record<T, ReactNode>>>
  value: T
  onChange: (value: T) => void
  /** Smaller, for example for a filter within a page. */
  small?: boolean
  /** The id of the element whose content the tabs change. */
  controls?: string
}

/** Tabs for the places in an app or on a screen. The arrow keys go from one to the next. */
export function Tabs<T extends string>({ label, options, value, onChange, small, controls }: TabsProps<T>) {
  const list = useRef<HTMLDivElement>(null)
  const names = Object.keys(options) as T[]
  const onKeyDown = (event: KeyboardEvent) => {
    const next = stepOf(event.key, names.indexOf(value), names.length)
    const name = next === null ? undefined : names[next]
    if (name === undefined) return
    event.preventDefault()
    onChange(name)
    list.current?.querySelectorAll('button')[next ?? 0]?.focus()
  }
  return (
    <div
      ref={list}
      role="tablist"
      aria-label={label}
      className={small ? `${styles.tabs} ${styles.small}` : styles.tabs}
      onKeyDown={onKeyDown}
    >
      {names.map((name) => (
        <button
          key={name}
          type="button"
          role="tab"
          aria-selected={name === value}
          aria-controls={controls}
          tabIndex={name === value ? 0 : -1}
          onClick={() => onChange(name)}
        >
          {options[name]}
        </button>
      ))}
    </div>
  )
}

function stepOf(key: string, at: number, count: number): number | null {
  if (key === 'ArrowRight') return (at + 1) % count
  if (key === 'ArrowLeft') return (at + count - 1) % count
  if (key === 'Home') return 0
  return key === 'End' ? count - 1 : null
}
