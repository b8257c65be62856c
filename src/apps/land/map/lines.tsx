import type { MapLine } from '../data/words.ts'
import styles from './map.module.css'

/** Shows lines of text about a place, each with a mark in the colour that the map uses, if there is one. */
export const Lines = ({ lines }: { lines: readonly MapLine[] }) => (
  <ul className={styles.lines}>
    {lines.map(({ k, text, color }) => (
      <li key={k} style={{ '--mark': color ?? 'transparent' } as object}>
        {text}
      </li>
    ))}
  </ul>
)
