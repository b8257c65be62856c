import type { ReactNode } from 'react'
import { countText } from './rules/words.ts'
import styles from './word-row.module.css'

interface WordRowProps {
  word: string
  n: number
  /** How long the word's bar is, in percent. */
  part: number
  place?: number
  isOwn: boolean
  /** A line under the word. */
  line?: string
  onSay?: (word: string) => void
  children?: ReactNode
}

/** A word with its count, and a bar behind them. */
export const WordRow = ({ word, n, part, place, isOwn, line, onSay, children }: WordRowProps) => (
  <li className={styles.row} data-own={isOwn || undefined} style={{ '--part': `${part}%` } as object}>
    {place !== undefined && <i title={`Place ${place}`}>{place}</i>}
    {onSay ? (
      <button type="button" title="Say this one too" onClick={() => onSay(word)}>
        {word}
        {line && <small className="quiet">{line}</small>}
      </button>
    ) : (
      <b>{word}</b>
    )}
    {children}
    <span>{countText(n)}</span>
  </li>
)

export const WordList = ({ label, children }: { label?: string; children: ReactNode }) => (
  <ol className={styles.list} aria-label={label}>
    {children}
  </ol>
)
