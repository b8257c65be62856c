import { useEffect, useRef, useState } from 'react'
import { wantsLessMotion } from '../less-motion.ts'
import { followSight } from '../page/follow-sight.ts'
import { StrangersPicture } from '../pictures/strangers-picture.tsx'
import { useTamePicture } from '../pictures/use-tame-picture.ts'
import { openPlayerApp } from './open-player.ts'
import { togglePlay } from './player.ts'
import type { PlayerItem } from './player-item.ts'
import { drawRing, movedRing, STILL_RING } from './ring.ts'
import styles from './stage-art.module.css'
import { usePlayer } from './use-player.ts'

/** The text that stands in `by` for files from this device, instead of a person. */
const NOBODY = 'on this device'

const lineOf = ({ by, local }: PlayerItem): string =>
  by && by !== NOBODY ? by : local ? 'from this device' : 'on chain'

/** The large cover in the player. While something plays, it turns like a record, inside a ring of bars that pulses. */
export function StageArt() {
  const { queue, at, playing, waiting } = usePlayer()
  const item = queue[at]
  // The key makes the stage start over with each item, because each has its own cover pictures.
  return <Stage key={item?.key} item={item} playing={playing} active={playing && !waiting} />
}

interface StageProps {
  item: PlayerItem | undefined
  playing: boolean
  active: boolean
}

function Stage({ item, playing, active }: StageProps) {
  const [tried, setTried] = useState(0)
  const cover = item?.cover?.[tried]
  const glow = useTamePicture(cover)
  const stage = useRef<HTMLElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const disc = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    if (stage.current && canvas.current && disc.current)
      return runRing(stage.current, canvas.current, disc.current, active)
  }, [active])

  return (
    <section ref={stage} className={styles.stage} data-active={active || undefined} aria-label="Now playing">
      {glow && (
        <div className={styles.glow}>
          <div style={{ backgroundImage: `url(${JSON.stringify(glow)})` }} />
        </div>
      )}
      <i className={styles.aura} />
      <canvas ref={canvas} />
      <button
        ref={disc}
        type="button"
        className={styles.disc}
        title={item ? (playing ? 'Pause' : 'Play') : 'Pick something to play'}
        aria-label={item ? (playing ? 'Pause' : 'Play') : 'Nothing playing'}
        onClick={() => (item ? togglePlay() : openPlayerApp())}
      >
        {cover ? (
          <StrangersPicture src={cover} alt="" onError={() => setTried(tried + 1)} />
        ) : item ? (
          <span>{item.kind === 'video' ? '▶' : '♪'}</span>
        ) : (
          <img src="./brand/vyk-awake.svg" alt="" className={styles.vyk} />
        )}
      </button>
      <p>
        <b>{item?.name ?? 'Nothing playing'}</b>
        <small>{item ? lineOf(item) : 'Pick a song, a podcast or a video'}</small>
      </p>
    </section>
  )
}

/**
 * Draws the ring: in every frame while something plays and the ring is in sight, otherwise only when it comes into sight
 * and after a change of size. For users who want less motion, it stands still. Returns the function that ends the
 * drawing.
 */
function runRing(stage: HTMLElement, canvas: HTMLCanvasElement, disc: HTMLElement, active: boolean): () => void {
  const pen = canvas.getContext('2d')
  if (!pen) return () => {}
  const calm = wantsLessMotion()
  const idle = active ? null : getComputedStyle(stage).getPropertyValue('--copper').trim() || '#a984e8'
  let place = { width: 0, height: 0, x: 0, y: 0, radius: 0 }
  let ring = STILL_RING
  let frame = 0

  const measure = () => {
    const { clientWidth: width, clientHeight: height } = canvas
    const ratio = Math.min(2, devicePixelRatio)
    canvas.width = width * ratio
    canvas.height = height * ratio
    pen.setTransform(ratio, 0, 0, ratio, 0, 0)
    const radius = disc.offsetWidth / 2
    place =
      radius > 0
        ? { width, height, x: disc.offsetLeft + radius, y: disc.offsetTop + disc.offsetHeight / 2, radius }
        : { width, height, x: width / 2, y: 0.4 * height, radius: 0.27 * Math.min(width, height) }
  }
  const draw = (ms: number) => {
    ring = movedRing(ring, ms / 1000, active, calm)
    stage.style.setProperty('--beat', ring.beat.toFixed(3))
    stage.style.setProperty('--energy', Math.min(1, 1.4 * ring.energy).toFixed(3))
    drawRing(pen, ring, place, ms / 1000, idle)
  }
  const show = (ms: number) => {
    draw(ms)
    if (active && !calm) frame = requestAnimationFrame(show)
  }
  const watch = new ResizeObserver(() => {
    measure()
    // After the canvas was resized, a ring that stands still has to be drawn again. A moving ring is drawn with the
    // next frame anyway.
    if (!active || calm) draw(performance.now())
  })
  watch.observe(canvas)
  measure()
  const stopLooking = followSight(canvas, (isInSight) => {
    cancelAnimationFrame(frame)
    if (isInSight) frame = requestAnimationFrame(show)
  })
  return () => {
    cancelAnimationFrame(frame)
    stopLooking()
    watch.disconnect()
  }
}
