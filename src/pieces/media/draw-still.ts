// Pictures out of videos. A phone reads only a few videos at once, so each waits for its turn.
import { later } from '#common/clock.ts'

const WIDTH = 480
/** The very first picture is often black. */
const INTO = 1
const AT_ONCE = 2
/** One that nobody serves must not keep the others waiting. */
const LONGEST_MS = 20_000

interface Drawing {
  urls: readonly string[]
  canvas: HTMLCanvasElement
  onLength: (seconds: number) => void
  onDrawn: () => void
}

const waiting = new Set<() => void>()
let reading = 0

function letIn(): void {
  for (const begin of waiting) {
    if (reading >= AT_ONCE) return
    waiting.delete(begin)
    reading += 1
    begin()
  }
}

/** Reads as much of a video as one picture needs, and lets go of it. Returns what calls it off. */
export function drawStill(drawing: Drawing): () => void {
  let end = () => {}
  const begin = () => {
    end = read(drawing, () => {
      reading -= 1
      letIn()
    })
  }
  waiting.add(begin)
  letIn()
  return () => {
    if (!waiting.delete(begin)) end()
  }
}

function read({ urls, canvas, onLength, onDrawn }: Drawing, onEnd: () => void): () => void {
  const media = document.createElement('video')
  let tried = 0
  let isOver = false
  const end = () => {
    if (isOver) return
    isOver = true
    stopWaiting()
    media.removeAttribute('src')
    media.load()
    onEnd()
  }
  const next = () => {
    if (isOver) return
    const url = urls[tried++]
    if (url) media.src = url
    else end()
  }
  const stopWaiting = later(LONGEST_MS, end)
  media.muted = true
  media.playsInline = true
  media.preload = 'metadata'
  media.onerror = next
  media.onloadedmetadata = () => {
    if (Number.isFinite(media.duration)) onLength(media.duration)
    media.currentTime = Number.isFinite(media.duration) ? Math.min(INTO, media.duration / 2) : 0
  }
  media.onseeked = () => {
    // A file may have sound alone.
    if (!isOver && media.videoWidth > 0) {
      canvas.width = WIDTH
      canvas.height = Math.round((WIDTH * media.videoHeight) / media.videoWidth)
      canvas.getContext('2d')?.drawImage(media, 0, 0, canvas.width, canvas.height)
      onDrawn()
    }
    end()
  }
  next()
  return end
}
