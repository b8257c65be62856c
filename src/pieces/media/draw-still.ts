// Takes still pictures out of videos. A phone reads only a few videos at once, so each waits for its turn.
import { later } from '#common/clock.ts'

const WIDTH = 480
/** The picture is taken at most this many seconds into the video. The very first picture is often black. */
const SECONDS_INTO_VIDEO = 1
const AT_ONCE = 2
/** How long reading a video may take. After that, the next one gets its turn. */
const LONGEST_MS = 20_000
const AGAIN_MS = 100
const MOST_TRIES = 20

interface Drawing {
  urls: readonly string[]
  canvas: HTMLCanvasElement
  onLength: (seconds: number) => void
  onDrawn: () => void
  /**
   * Called at the end, whether the picture was drawn or not. Not called if the drawing is cancelled before its turn.
   */
  onEnd?: () => void
  /**
   * Set this if the pixels of the canvas will be read. That only works if the video's server allows it; otherwise, no
   * picture is drawn.
   */
  isCopied?: boolean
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

/** Draws one picture out of a video on `canvas`. The returned function cancels this. */
export function drawStill(drawing: Drawing): () => void {
  let end = () => {}
  const begin = () => {
    end = read(drawing, () => {
      reading -= 1
      letIn()
      drawing.onEnd?.()
    })
  }
  waiting.add(begin)
  letIn()
  return () => {
    if (!waiting.delete(begin)) end()
  }
}

/** A picture out of a video, as a data URL; null if there is none. */
export const stillOf = (urls: readonly string[]): Promise<string | null> =>
  new Promise((resolve) => {
    const canvas = document.createElement('canvas')
    const onDrawn = () => resolve(canvas.toDataURL('image/jpeg', 0.9))
    drawStill({ urls, canvas, isCopied: true, onLength: () => {}, onDrawn, onEnd: () => resolve(null) })
  })

function read({ urls, canvas, isCopied, onLength, onDrawn }: Drawing, onEnd: () => void): () => void {
  const media = document.createElement('video')
  let tried = 0
  let drawn = 0
  let isOver = false
  let stopTrying = () => {}
  const end = () => {
    if (isOver) return
    isOver = true
    stopWaiting()
    stopTrying()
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
  if (isCopied) media.crossOrigin = 'anonymous'
  media.muted = true
  media.playsInline = true
  // Safari never moves to another position in the video if this is "metadata".
  media.preload = 'auto'
  media.onerror = next
  media.onloadedmetadata = () => {
    if (Number.isFinite(media.duration)) onLength(media.duration)
    media.currentTime = Number.isFinite(media.duration) ? Math.min(SECONDS_INTO_VIDEO, media.duration / 2) : 0
  }
  const draw = () => {
    if (isOver) return
    // A file may have nothing but sound.
    if (media.videoWidth === 0) return end()
    canvas.width = WIDTH
    canvas.height = Math.round((WIDTH * media.videoHeight) / media.videoWidth)
    canvas.getContext('2d')?.drawImage(media, 0, 0, canvas.width, canvas.height)
    drawn += 1
    if (drawn < MOST_TRIES && isBlank(canvas)) {
      stopTrying = later(AGAIN_MS, draw)
      return
    }
    onDrawn()
    end()
  }
  media.onseeked = draw
  next()
  return end
}

/**
 * Whether nothing was drawn: a busy browser may say that the picture is there, and draw nothing. If the canvas can't be
 * read, because the video comes from another server, this returns false.
 */
function isBlank(canvas: HTMLCanvasElement): boolean {
  try {
    return canvas.getContext('2d')?.getImageData(0, 0, 1, 1).data[3] === 0
  } catch {
    return false
  }
}
