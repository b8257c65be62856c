import { useEffect, useRef } from 'react'
import type { LandMap } from './land-map.ts'
import styles from './map.module.css'

/** The map's layers: the land from above, the painted ground, the marks. `LandMap` draws and moves them all. */
export function MapCanvas({ map, isAbove }: { map: LandMap; isAbove: boolean }) {
  const box = useRef<HTMLDivElement>(null)
  const above = useRef<HTMLCanvasElement>(null)
  const ground = useRef<HTMLDivElement>(null)
  const marks = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    if (!box.current || !above.current || !ground.current || !marks.current) return
    return map.mount(box.current, above.current, ground.current, marks.current)
  }, [map])
  return (
    <div ref={box} className={styles.map}>
      <canvas ref={above} hidden={!isAbove} />
      <div ref={ground} className={styles.ground} />
      {/* biome-ignore lint/a11y/noInteractiveElementToNoninteractiveRole: the map takes keys of its own. */}
      <canvas
        ref={marks}
        tabIndex={0}
        role="application"
        aria-label="Map of the land. Arrows move it, plus and minus zoom, Enter opens the district in its middle."
        className={styles.marks}
        onPointerDown={({ nativeEvent }) => map.press(nativeEvent)}
        onPointerMove={({ nativeEvent }) => map.move(nativeEvent)}
        onPointerUp={({ nativeEvent }) => map.release(nativeEvent)}
        onPointerCancel={({ nativeEvent }) => map.cancel(nativeEvent)}
        onPointerLeave={() => map.leave()}
        onKeyDown={({ nativeEvent }) => map.key(nativeEvent)}
      />
    </div>
  )
}
