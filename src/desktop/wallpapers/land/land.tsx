import { useEffect, useRef, useState } from 'react'
import { listen } from '#common/events.ts'
import type { Wallpaper } from '#common/types/look.ts'
import { isLiveWall, type LiveWallId, liveWall } from '#ui/look/live-walls.ts'
import { whenSeen } from '#ui/pictures/when-seen.ts'
import styles from './land.module.css'
import { type Colour, duskMist, type LandColours, paintLand } from './paint-land.ts'
import { showVyk, VYK_PICTURES, type VykPose } from './vyk-pictures.ts'

/** The width and height of one dot, in pixels of the page, unless `dot` says otherwise. */
const DOT = 3

export const liveIdOf = (wall: Wallpaper): LiveWallId | null =>
  wall.kind === 'live' && isLiveWall(wall.id) ? wall.id : null

/**
 * Whether there is land in front of the wallpaper. The app's own wallpaper has it, and so do the moving ones that have
 * a `mist`.
 */
export const hasLand = (wall: Wallpaper): boolean => {
  const id = liveIdOf(wall)
  return id ? liveWall(id)?.mist !== undefined : wall.kind === 'preset' && wall.id === 'quenrix'
}

interface LandProps {
  /** The moving wallpaper behind the land; null paints a sky of dusk in the look's colours. */
  wall: LiveWallId | null
  /** Height of the bar that covers the ground, in pixels. */
  floor: number
  /** Where the vyk lies: 0 is the left edge, 1 the right one. */
  seat?: number
  vyk?: VykPose | null
  /** Pixels for one dot: 1 in a small picture. */
  dot?: number
}

/**
 * The land in front of the sky, with the vyk on it if `vyk` is set. The land fills the element around it, and does not
 * move. Draws nothing if `wall` is a wallpaper without `mist`.
 */
export function Land({ wall, floor, seat = 0.7, vyk = null, dot = DOT }: LandProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [place, setPlace] = useState<{ left: number; bottom: number } | null>(null)
  const mist = wall && liveWall(wall)?.mist
  const isBare = wall !== null && !mist

  useEffect(() => {
    const land = canvas.current
    if (!land) return
    const paint = () => {
      const width = Math.ceil(land.clientWidth / dot)
      const height = Math.ceil(land.clientHeight / dot)
      if (width === 0 || height === 0) return
      const plan = { width, height, floor: Math.round(floor / dot), seat }
      const { pixels, left, bottom } = paintLand(plan, coloursOf(land, mist))
      Object.assign(land, { width, height })
      land.getContext('2d')?.putImageData(pixels, 0, 0)
      setPlace({ left: left * dot, bottom: bottom * dot })
    }
    const start = () => {
      const resized = new ResizeObserver(paint)
      resized.observe(land)
      const stopListening = listen('quenrix:look', paint)
      return () => {
        resized.disconnect()
        stopListening()
      }
    }
    return dot < DOT ? whenSeen(land, start) : start()
  }, [mist, floor, seat, dot])

  if (isBare) return null
  return (
    <div aria-hidden="true" className={styles.land}>
      <canvas ref={canvas} />
      {vyk && place && <Vyk key={vyk} pose={vyk} dot={dot} place={place} />}
    </div>
  )
}

function Vyk({ pose, dot, place }: { pose: VykPose; dot: number; place: { left: number; bottom: number } }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useEffect(() => (canvas.current ? showVyk(canvas.current, pose) : undefined), [pose])
  const { rows } = VYK_PICTURES[pose]
  return (
    <div className={styles.vyk} style={{ ...place, width: rows[0].length * dot, height: rows.length * dot }}>
      <canvas ref={canvas} />
    </div>
  )
}

const colourOf = (hex: string): Colour => {
  const channel = (at: number) => Number.parseInt(hex.slice(at, at + 2), 16) || 0
  return [channel(1), channel(3), channel(5)]
}

/** Reads the colours of the look that the page has now. */
function coloursOf(place: Element, mist: string | null | undefined): LandColours {
  const style = getComputedStyle(place)
  const token = (name: string) => colourOf(style.getPropertyValue(name).trim())
  const ground = token('--ground')
  if (mist) return { ground, mist: colourOf(mist) }
  const dusk = { desk: token('--desk'), accent: token('--copper') }
  return { ground, mist: duskMist(dusk.desk, dusk.accent), dusk }
}
