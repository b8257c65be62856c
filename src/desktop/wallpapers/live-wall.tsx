import { useEffect, useRef } from 'react'
import type { LiveWallId } from '#ui/look/live-walls.ts'
import { whenSeen } from '#ui/pictures/when-seen.ts'
import { subscribeLiveFeed } from './chain/live-feed.ts'
import styles from './live-wall.module.css'
import { createLiveWall } from './renderer.ts'

const prefersReducedMotion = (): boolean => globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false

interface LiveWallProps {
  id: LiveWallId
  /** How much the look darkens the wallpaper, 0 to 0.8. */
  dim?: number
  /** Shows a small picture that does not move. */
  sample?: boolean
  /** Makes the wallpaper fill the main area of the phone's shell. It has to be inside that area. */
  phone?: boolean
  className?: string
}

/**
 * A moving wallpaper behind the elements that follow it. The element around it must paint the background: `base` in
 * `LIVE_WALLS`.
 */
export function LiveWall({ id, dim = 0, sample = false, phone = false, className = styles.wall }: LiveWallProps) {
  const canvas = useRef<HTMLCanvasElement>(null)

  useEffect(() => {
    const place = canvas.current
    if (!place) return
    if (sample) return whenSeen(place, () => createLiveWall(place, id, { sample }).stop)
    const wall = createLiveWall(place, id, { calm: prefersReducedMotion() })
    const leave = id === 'chain' ? subscribeLiveFeed(wall) : null
    return () => {
      leave?.()
      wall.stop()
    }
  }, [id, sample])

  useEffect(() => (phone && canvas.current ? coverMainArea(canvas.current) : undefined), [phone])

  return (
    // biome-ignore lint/a11y/noAriaHiddenOnFocusable: nothing focuses this canvas, it is decoration
    <canvas
      ref={canvas}
      aria-hidden="true"
      data-live={id}
      className={className}
      style={dim > 0 ? { opacity: Math.max(0.2, 1 - dim) } : undefined}
    />
  )
}

/** Keeps the canvas over the area that scrolls, however far it is scrolled. */
function coverMainArea(canvas: HTMLCanvasElement): (() => void) | undefined {
  const area = canvas.closest('main')
  if (!area) return
  const place = () => {
    const { left, top, width, height } = area.getBoundingClientRect()
    Object.assign(canvas.style, {
      position: 'fixed',
      left: `${left}px`,
      top: `${top}px`,
      width: `${width}px`,
      height: `${height}px`,
    })
  }
  place()
  const resized = new ResizeObserver(place)
  resized.observe(area)
  window.addEventListener('resize', place)
  return () => {
    resized.disconnect()
    window.removeEventListener('resize', place)
    canvas.removeAttribute('style')
  }
}
