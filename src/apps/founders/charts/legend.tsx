import { useState } from 'react'
import { Dot } from '../parts.tsx'
import styles from './charts.module.css'

/** The ids of the lines that are hidden in a chart, and a function that hides a line or brings it back. */
export function useHidden(): [ReadonlySet<string>, (id: string) => void] {
  const [hidden, setHidden] = useState<ReadonlySet<string>>(new Set())
  const toggle = (id: string) =>
    setHidden(new Set(hidden.has(id) ? [...hidden].filter((one) => one !== id) : [...hidden, id]))
  return [hidden, toggle]
}

interface LegendProps {
  label: string
  lines: readonly { id: string; name: string; color: string; figure?: string }[]
  hidden: ReadonlySet<string>
  onToggle: (id: string) => void
}

export const Legend = ({ label, lines, hidden, onToggle }: LegendProps) => (
  <fieldset className={styles.legend} aria-label={label}>
    {lines.map(({ id, name, color, figure }) => (
      <button
        key={id}
        type="button"
        aria-pressed={!hidden.has(id)}
        title={`${hidden.has(id) ? 'Show' : 'Hide'} ${name}`}
        onClick={() => onToggle(id)}
      >
        <Dot color={color} />
        {name}
        {figure && <b>{figure}</b>}
      </button>
    ))}
  </fieldset>
)
