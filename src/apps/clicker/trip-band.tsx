/*
 * Draws the stretch of a walk between two milestones, worked out from a count of steps. `Trip`
 * keeps no state: `tripProgress` turns the steps into the marks on either side, the share of the
 * way covered and what remains, and the rest words and places those values. A missing start is
 * drawn as home, and a missing next mark as the end of the map.
 */
import { Badge } from '#ui/lists/badge.tsx'
import { Stars } from './feel/stars.tsx'
import { PlaceMark, Runner } from './marks/marks.tsx'
import { tripDistanceText, tripProgress, walkedKm } from './rules/trip.ts'
import { countText, unitText } from './rules/words.ts'
import styles from './trip-band.module.css'

interface TripProps {
  word: string
  steps: number
  onWay: number
  /**
   * The badge is left out for 0 as well as for undefined.
   */
  place: number | undefined
  speed: number
}

/** Shows how far the user's word has walked, and the next milestone. */
export function Trip({ word, steps, onWay, place, speed }: TripProps) {
  // `at` is a share of the stretch: 0.05 makes the bar 5% wide, but the runner is held at 12% or
  // more, so it stands ahead of the bar at first.
  const { from, to, at, toGoKm, clicksToGo } = tripProgress(steps)
  const far = tripDistanceText(walkedKm(steps))
  return (
    <section className={styles.trip} aria-label="How far your word has walked">
      <Stars speed={speed} />
      <p className={styles.head}>
        <span>
          <b>{word || 'your word'}</b>{' '}
          {steps > 0
            ? `has walked ${far}${onWay > 0 ? ` with ${countText(onWay)} on the way` : ''}`
            : 'has not set out yet. Click it.'}
        </span>
        {place !== undefined && place > 0 && <Badge>{`Place ${countText(place)}`}</Badge>}
      </p>
      <div className={styles.road}>
        <span>
          <PlaceMark of={from ?? 'Home'} />
          {from?.name ?? 'Home'}
        </span>
        <div className={styles.way} role="img" aria-label={to ? `On the way to ${to.name}` : 'Past every mark'}>
          <i style={{ width: `${(at * 100).toFixed(3)}%` }} />
          <span className={styles.runner} style={{ left: `${Math.max(12, at * 100).toFixed(3)}%` }}>
            <Runner step={speed > 2 ? 0 : 1} />
          </span>
        </div>
        <span>
          <PlaceMark of={to ?? 'Beyond'} />
          {to?.name ?? 'Beyond the map'}
        </span>
      </div>
      <small className="quiet">
        {to
          ? `${tripDistanceText(toGoKm)} to go: ${unitText(clicksToGo, 'click')}`
          : 'Further than anything on the map.'}
      </small>
    </section>
  )
}
