import { type ReactNode, useEffect, useRef, useState } from 'react'
import { followSight } from '#ui/page/follow-sight.ts'
import { formatPlayTime } from '#ui/player/play-time.ts'
import { drawStill } from './draw-still.ts'
import styles from './still.module.css'

interface StillProps {
  /** The addresses of the video, in the order in which to try them. */
  urls: readonly string[]
  className?: string
  /** Shown until the picture is there. Without children, an empty box of 16:9 is shown. */
  children?: ReactNode
}

/** A picture out of a video, and how long the video is. The video is not read before this comes into sight. */
export function Still({ urls, className = '', children }: StillProps) {
  const place = useRef<HTMLSpanElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const [length, setLength] = useState(0)
  const [isDrawn, setDrawn] = useState(false)
  const places = urls.join(' ')
  useEffect(() => {
    const element = place.current
    const picture = canvas.current
    if (!element || !picture || !places) return
    let stop = () => {}
    let isDone = false
    const onDrawn = () => {
      isDone = true
      setDrawn(true)
    }
    const leave = followSight(element, (isInSight) => {
      stop()
      stop = () => {}
      if (isInSight && !isDone)
        stop = drawStill({ urls: places.split(' '), canvas: picture, onLength: setLength, onDrawn })
    })
    return () => {
      leave()
      stop()
    }
  }, [places])
  const isWaiting = !isDrawn && children !== undefined
  return (
    <span ref={place} className={`${styles.still} ${className}`} data-waiting={isWaiting || undefined}>
      <canvas ref={canvas} width={16} height={9} hidden={isWaiting} />
      {isWaiting && children}
      {!isWaiting && length > 0 && <small className={styles.length}>{formatPlayTime(length)}</small>}
    </span>
  )
}
