import { type RefObject, useEffect, useRef, useSyncExternalStore } from 'react'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { CityView } from '../../map/city-view.ts'
import type { CityState } from '../../sim/state.ts'
import type { HoverFeed } from './hover-feed.ts'
import styles from './hover-tag.module.css'
import { lensPlace, priceTag, tagPlace } from './price-tag.ts'

interface HoverTagProps {
  feed: HoverFeed
  sim: CityState
  phone: boolean
  view: RefObject<CityView | null>
  /** The element that the tag has to stay within. */
  container: RefObject<HTMLElement | null>
}

/**
 * The price beside the pointer, or why the tool can't be used there. If a finger hides the tile, a lens shows that part
 * of the map.
 */
export function HoverTag({ feed, sim, phone, view, container }: HoverTagProps) {
  const hover = useSyncExternalStore(feed.subscribe, feed.latest)
  const box = container.current
  const tag = hover?.action && priceTag(sim, [hover.action].flat())
  if (!hover || !tag || !box) return null
  const size = { w: box.clientWidth, h: box.clientHeight }
  const { width, left, top } = tagPlace(hover, tag.text, phone, size)
  return (
    <>
      <div className={styles.place} style={{ left, top, width }} data-above={phone}>
        <span className={styles.tag} data-bad={!tag.ok}>
          {!tag.ok && <CityIcon name="alert" size={18} />}
          {tag.text}
        </span>
      </div>
      {hover.covered && <Lens view={view} place={lensPlace(hover, size)} isBad={!tag.ok} />}
    </>
  )
}

interface LensProps {
  view: RefObject<CityView | null>
  place: { left: number; top: number }
  isBad: boolean
}

function Lens({ view, place, isBad }: LensProps) {
  const glass = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const map = view.current
    map?.setLens(glass.current)
    return () => map?.setLens(null)
  }, [view])
  return <canvas ref={glass} className={styles.lens} data-bad={isBad} style={place} />
}
