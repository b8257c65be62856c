import { useEffect, useRef, useState } from 'react'
import { formatPlayTime } from '#ui/player/play-time.ts'
import styles from './ploove.module.css'

const WIDTH = 480
/** The very first picture is often black. */
const INTO = 1

interface Drawing {
  urls: readonly string[]
  canvas: HTMLCanvasElement
  onLength: (seconds: number) => void
}

/** Reads as much of a video as one picture needs, and lets go of it. Returns what calls it off. */
function drawStill({ urls, canvas, onLength }: Drawing): () => void {
  const media = document.createElement('video')
  let tried = 0
  const end = () => {
    tried = urls.length
    media.removeAttribute('src')
    media.load()
  }
  const next = () => {
    const url = urls[tried++]
    if (url) media.src = url
  }
  media.muted = true
  media.playsInline = true
  media.preload = 'metadata'
  media.onerror = next
  media.onloadedmetadata = () => {
    if (Number.isFinite(media.duration)) onLength(media.duration)
    media.currentTime = Number.isFinite(media.duration) ? Math.min(INTO, media.duration / 2) : 0
  }
  media.onseeked = () => {
    canvas.width = WIDTH
    canvas.height = Math.round((WIDTH * media.videoHeight) / (media.videoWidth || WIDTH))
    canvas.getContext('2d')?.drawImage(media, 0, 0, canvas.width, canvas.height)
    end()
  }
  next()
  return end
}

/** A picture out of a video, and how long it plays; read when it comes into sight. */
export function Still({ urls }: { urls: readonly string[] }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [length, setLength] = useState(0)
  const places = urls.join(' ')
  useEffect(() => {
    const place = canvas.current
    if (!place) return
    let stop = () => {}
    const watcher = new IntersectionObserver((seen) => {
      if (!seen.some(({ isIntersecting }) => isIntersecting)) return
      watcher.disconnect()
      stop = drawStill({ urls: places.split(' '), canvas: place, onLength: setLength })
    })
    watcher.observe(place)
    return () => {
      watcher.disconnect()
      stop()
    }
  }, [places])
  return (
    <span className={styles.still}>
      <canvas ref={canvas} width={16} height={9} />
      {length > 0 && <small>{formatPlayTime(length)}</small>}
    </span>
  )
}
