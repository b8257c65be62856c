// The maze as a screensaver.
import { useEffect, useEffectEvent, useRef } from 'react'
import type { AtRest } from '../app.ts'
import styles from './at-rest.module.css'
import { dream } from './dream/dream.ts'

export default function MazeAtRest({ onLeave }: AtRest) {
  const place = useRef<HTMLDivElement>(null)
  const leave = useEffectEvent(onLeave)
  useEffect(() => {
    // `dream` returns null when the device can't draw in 3D, and then the screensaver leaves at
    // once. Otherwise the effect returns the function that ends the dream, which React calls on
    // unmount.
    const end = place.current && dream(place.current)
    if (!end) return leave()
    return end
  }, [])
  return <div ref={place} role="img" aria-label="The Velmora Maze drifts by" className={styles.dream} />
}
