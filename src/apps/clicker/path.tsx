/*
 * Draws the clicks' way to the chain as three counts and a line with three stops. Dots travel
 * along the line while anything is flying, and the last count and its stop light up for a moment
 * after a landing. The component keeps no state of its own: every number comes from the caller,
 * who can also draw into one group of the picture.
 */
import type { RefObject } from 'react'
import { timeSince } from '#common/clock.ts'
import styles from './machine.module.css'
import { countText } from './rules/words.ts'

interface PathProps {
  waiting: number
  flying: number
  onChain: number
  /**
   * The component renders this group empty, so the caller can add elements to it without React
   * replacing them.
   */
  hops: RefObject<SVGGElement | null>
  landedAt: number | undefined
}

const LANDED_MS = 1200
const PACKETS = Array.from({ length: 12 }, (_, i) => i)

/** Shows how many clicks are in line, on their way to the miners, and on the chain. */
export function Path({ waiting, flying, onChain, hops, landedAt }: PathProps) {
  // Worked out only on rendering, so the light goes out at the first render 1,200 ms or more after
  // the landing.
  const hasLanded = landedAt !== undefined && timeSince(landedAt) < LANDED_MS
  return (
    <div className={styles.path}>
      <span>
        <b>{countText(waiting)}</b>
        <small className="quiet">in line</small>
      </span>
      <span data-on={flying > 0 || undefined}>
        <b>{countText(flying)}</b>
        <small className="quiet">flying to the miners</small>
      </span>
      <span data-on={hasLanded || undefined}>
        <b>{countText(onChain)}</b>
        <small className="quiet">on the chain</small>
      </span>
      <svg viewBox="0 0 380 14" aria-hidden="true">
        <path d="M63 7H317" />
        <g ref={hops} className={styles.hops} />
        {flying > 0 && (
          <g className={styles.packets}>
            {PACKETS.map((i) => (
              <circle key={i} r="2.6" style={{ animationDelay: `${i * 0.1}s` }} />
            ))}
          </g>
        )}
        {[63, 190, 317].map((x) => (
          <circle
            key={x}
            className={styles.stop}
            data-on={(x === 317 && hasLanded) || undefined}
            cx={x}
            cy="7"
            r="5.5"
          />
        ))}
      </svg>
    </div>
  )
}
