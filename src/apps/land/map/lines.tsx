import type { MapLine } from '../data/words.ts'
import styles from './map.module.css'

/** Describes a place line by line, each with the colour that it has on the map. */
export const Lines = ({ lines }: { lines: readonly MapLine[] }) => (
  <ul className={styles.lines}>
    {lines.map(({ k, text, color }) => (
      <li key={k} style={{ '--mark': color ?? 'transparent' } as object}>
        {text}
      </li>
    ))}
  </ul>
)
