/*
 * Holds a short list of news lines in a hook, oldest first, and draws whichever list it is given
 * as a live region, hidden while empty.
 */
import { type CSSProperties, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import styles from './city.module.css'
import type { NewsLine } from './city-world.ts'

const SHOWN = 4
const LINE_MS = 9_000

interface TickerLine extends NewsLine {
  readonly key: number
}

/** The latest lines of what the network writes, without repeats. When nothing new comes, they disappear one by one. */
export function useTicker(): [lines: readonly TickerLine[], add: (line: NewsLine) => void] {
  const [lines, setLines] = useState<readonly TickerLine[]>([])
  useEffect(() => {
    // Each change of the list starts the wait again, so the oldest line leaves after 9 seconds
    // without a change.
    if (lines.length > 0) return later(LINE_MS, () => setLines((old) => old.slice(1)))
  }, [lines])
  // A repeated text moves to the end. With keys 1 to 4 held, a new text gets key 5 and pushes out
  // 1.
  const add = (line: NewsLine) =>
    setLines((old) =>
      [...old.filter(({ text }) => text !== line.text), { ...line, key: (old.at(-1)?.key ?? 0) + 1 }].slice(-SHOWN),
    )
  return [lines, add]
}

export const Ticker = ({ lines }: { lines: readonly TickerLine[] }) => (
  <ul aria-live="polite" aria-label="What the network writes" className={styles.ticker} hidden={lines.length === 0}>
    {lines.map(({ key, text, hue }) => (
      <li key={key} style={{ '--hue': hue } as CSSProperties}>
        <span>{text}</span>
      </li>
    ))}
  </ul>
)
