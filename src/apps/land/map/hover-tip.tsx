/*
 * Shows a small text box beside the mouse, about one district or a whole square, and keeps it
 * inside the map.
 */
import type { Facts } from '../data/facts.ts'
import { districtWords, regionWords } from '../data/words.ts'
import type { MapState } from './land-map.ts'
import { Lines } from './lines.tsx'
import styles from './map.module.css'

const WIDE = 300
const LINE = 22

/** What lies under the mouse. */
export function HoverTip({ facts, state: { hover, sector, size } }: { facts: Facts; state: MapState }) {
  if (!hover) return null
  const { at, height } = hover
  const [head, ...lines] = sector > 1 ? regionWords(facts, height, sector) : districtWords(facts, height)
  const left = Math.min(Math.max(8, at.x + 16), Math.max(8, size.width - WIDE))
  const below = at.y + 18
  // Near the lower edge the tip flips above the mouse. With height 400, `at.y` 300 and two lines
  // after the heading, 318 > 280, so top is 300 - 18 - 66 = 216.
  const top = below > size.height - 120 ? Math.max(8, at.y - 18 - LINE * (lines.length + 1)) : below
  return (
    <div role="tooltip" className={styles.tip} style={{ left, top }}>
      <b>{head?.text}</b>
      <Lines lines={lines} />
    </div>
  )
}
