// Draws the casino, frame by frame, while it is on the screen.
import type { RefObject } from 'react'
import type { OpenCasino } from '../open-casino.ts'
import { pictureSize, playArea } from './size.ts'

interface Elements {
  readonly box: HTMLElement
  readonly canvas: HTMLCanvasElement
  /** The strip at the top and the buttons at the bottom, which hide parts of the picture. */
  readonly strip: RefObject<HTMLElement | null>
  readonly keys: RefObject<HTMLElement | null>
}

/** The longest time that one frame counts for, even after a long pause. */
const MOST_SECONDS = 0.05

/**
 * Returns what tells the sizes of elements. The browser reports each change, because asking for the sizes in every
 * frame would make it lay out the page in the middle of the frame.
 */
function watchSizes() {
  const sizes = new Map<Element, { readonly w: number; readonly h: number }>()
  const read = (element: HTMLElement) => {
    const size = { w: element.offsetWidth, h: element.offsetHeight }
    sizes.set(element, size)
    return size
  }
  const watch = new ResizeObserver((changes) => {
    for (const { target } of changes) {
      if (target.isConnected) read(target as HTMLElement)
      else {
        watch.unobserve(target)
        sizes.delete(target)
      }
    }
  })
  const sizeOf = (element: HTMLElement) => {
    const known = sizes.get(element)
    if (known) return known
    // The whole box, because the padding at the phone's lower edge can change alone.
    watch.observe(element, { box: 'border-box' })
    return read(element)
  }
  return { sizeOf, stop: () => watch.disconnect() }
}

export function runFrames(casino: OpenCasino, { box, canvas, strip, keys }: Elements, drawn: () => void): () => void {
  const pen = canvas.getContext('2d')
  if (!pen) return () => {}
  const { sizeOf, stop } = watchSizes()
  const highOf = ({ current }: RefObject<HTMLElement | null>) => (current ? sizeOf(current).h : 0)
  let last = casino.now()
  let request = requestAnimationFrame(frame)
  casino.isShown = true
  casino.hear()

  function frame() {
    request = requestAnimationFrame(frame)
    const now = casino.now()
    const seconds = Math.min(MOST_SECONDS, (now - last) / 1000)
    last = now
    const room = sizeOf(box)
    const size = pictureSize(room.w, room.h)
    const { w, h, scale } = size
    if (canvas.width !== w || canvas.height !== h) Object.assign(canvas, { width: w, height: h })
    const wide = `${w * scale}px`
    const high = `${h * scale}px`
    if (canvas.style.width !== wide || canvas.style.height !== high)
      Object.assign(canvas.style, { width: wide, height: high })
    casino.scale = scale
    const area = playArea(size, highOf(strip), highOf(keys))
    if (pen) casino.frame(pen, area, seconds, now)
    // Tests read here where the player stands, because they can't see it in the picture.
    const at = casino.place === 'floor' ? casino.hall.at : ''
    if (canvas.dataset.at !== at) canvas.dataset.at = at
    drawn()
  }

  return () => {
    cancelAnimationFrame(request)
    stop()
    casino.isShown = false
    casino.letGo()
    casino.music.stop()
  }
}
