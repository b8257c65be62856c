// The ring of bars around the player's cover. It turns, and pulses with a beat of its own, not with the music's.
import { STAGE_BARS } from '../icons/now-bars.tsx'

interface Ring {
  levels: readonly number[]
  /** A slow average of the energy. More energy than that makes a beat. */
  average: number
  beat: number
  energy: number
  hue: number
}

export const STILL_RING: Ring = { levels: Array(STAGE_BARS).fill(0), average: 0.2, beat: 0, energy: 0, hue: 0 }

const FULL = 2 * Math.PI

/**
 * Returns the ring for the next frame, at `s` seconds. `active`: something plays; `calm`: the user wants less motion.
 */
export function movedRing(ring: Ring, s: number, active: boolean, calm: boolean): Ring {
  const energy = active ? 0.35 + 0.35 * Math.max(0, Math.sin(FULL * 1.9 * s)) ** 6 : 0
  const average = 0.96 * ring.average + 0.04 * energy
  const beat = Math.max(0.9 * ring.beat, active ? Math.min(1, Math.max(0, (energy - 1.08 * average) * 4)) : 0)
  const rest = (bar: number) => (calm ? 0.04 : 0.04 + 0.03 * Math.sin(0.8 * s + 0.4 * bar))
  const dance = (bar: number) =>
    0.15 + 0.5 * Math.abs(Math.sin(s * (2 + 0.4 * (bar % 5)) + 0.7 * bar)) * (0.5 + 0.6 * beat)
  const levels = ring.levels.map((level, bar) => {
    const target = active ? dance(bar) : rest(bar)
    return target > level ? target : 0.86 * level + 0.14 * target
  })
  return { levels, average, beat, energy, hue: (ring.hue + (active ? 0.12 + 0.6 * beat : 0.02)) % 360 }
}

interface RingPlace {
  width: number
  height: number
  x: number
  y: number
  radius: number
}

/**
 * Draws the ring at `s` seconds. `idle` is the colour of all bars while nothing plays, and null while something does.
 */
export function drawRing(
  pen: CanvasRenderingContext2D,
  { levels, beat, hue }: Ring,
  { width, height, x, y, radius }: RingPlace,
  s: number,
  idle: string | null,
): void {
  pen.clearRect(0, 0, width, height)
  pen.lineCap = 'round'
  pen.lineWidth = Math.max(1.5, (Math.PI * radius) / STAGE_BARS)
  pen.globalAlpha = idle ? 0.35 : 1
  levels.forEach((level, bar) => {
    const angle = (bar / STAGE_BARS) * FULL - Math.PI / 2 + s * (idle ? 0.03 : 0.12)
    // The bars get shorter towards the words below the ring.
    const down = Math.max(0, Math.sin(angle))
    const long = (4 + level * 0.22 * Math.min(width, height) * (1 + 0.25 * beat)) * (1 - 0.8 * down ** 2)
    const across = Math.cos(angle)
    const up = Math.sin(angle)
    pen.strokeStyle = idle ?? `hsla(${(hue + 4 * bar) % 360}, 80%, ${62 + 18 * level}%, ${0.35 + 0.65 * level})`
    pen.beginPath()
    pen.moveTo(x + across * (radius + 6), y + up * (radius + 6))
    pen.lineTo(x + across * (radius + 6 + long), y + up * (radius + 6 + long))
    pen.stroke()
  })
}
