import type { MapLine } from '../data/words.ts'
import styles from './map.module.css'

/** Shows lines of text about a place. A line about something coloured on the map has a mark in that colour. */
export const Lines = ({ lines }: { lines: readonly MapLine[] }) => (
  <ul className={styles.lines}>
    {lines.map(({ k, text, color }) => (
      <li key={k} style={{ '--mark': color ?? 'transparent' } as object}>
        {text}
      </li>
    ))}
  </ul>
)
