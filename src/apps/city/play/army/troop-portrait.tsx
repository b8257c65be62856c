/*
 * Draws a single idle troop on a small canvas, again whenever the era or kind changes, with a
 * fixed seed so that it keeps its looks.
 */
import { useEffect, useRef } from 'react'
import { drawTroop } from '../../map/troops/figure.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import type { TroopKind } from '../../sim/rules/troops.ts'
import styles from './army.module.css'

const SIZE = 44
const SEED = 5

/** One troop, as it looks on the map. */
export function TroopPortrait({ era, kind }: { era: Era; kind: TroopKind }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => {
    const pen = canvas.current?.getContext('2d')
    if (!canvas.current || !pen) return
    const scale = Math.max(1, Math.round(devicePixelRatio))
    // Setting the size resets the canvas and its pen, so smoothing and scale must be set
    // afterwards.
    canvas.current.width = SIZE * scale
    canvas.current.height = SIZE * scale
    pen.imageSmoothingEnabled = false
    pen.scale(scale, scale)
    // Vehicles are much wider than soldiers, so draw them at a smaller scale.
    const tile = kind === 'brute' && era > 0 ? 44 : 66
    drawTroop(pen, {
      x: SIZE / 2,
      y: SIZE - 4,
      T: tile,
      era,
      kind,
      team: 1,
      dir: 0,
      pose: 'idle',
      frame: 0,
      seed: SEED,
    })
  }, [era, kind])
  return (
    <span className={styles.portrait} aria-hidden="true">
      <canvas ref={canvas} />
    </span>
  )
}
