// Draws the ground for each frame. While the zoom stays the same, the ground is kept on a canvas a little larger than
// the screen, and each frame copies the part that is in view.
import type { Frame } from '../frame.ts'
import { isSeen } from '../projection.ts'
import { makeCanvas, penOf } from '../sprites/canvas.ts'
import { CHUNK_HIGH, CHUNK_WIDE } from './bake.ts'
import { GroundChunks } from './chunks.ts'
import { drawEdge, MAP_BACKGROUND, traceMap } from './edge.ts'
import type { Land } from './tile-pictures.ts'

interface Back {
  c: HTMLCanvasElement
  zoom: number
  ox: number
  oy: number
  /** False if the whole canvas has to be drawn again: a chunk on it was out of date, or the zoom has changed since. */
  complete: boolean
  /** The stamp of each chunk as it was drawn on the canvas; null for chunks outside the canvas. */
  readonly stamps: (number | null)[]
}

export class GroundLayer extends GroundChunks {
  /** How often the canvas with the ground has been drawn as a whole. */
  backs = 0
  private back: Back | null = null
  /** The number of the last frame that drew all chunks in view, and not only a changed one. */
  private drawnAt = 0

  /** Draws the ground in view. `steady` means that the zoom has not changed since the last frame. */
  show(frame: Frame, land: Land, live: Uint8Array, frameNo: number, steady: boolean): void {
    const { pen, ox, oy, dpr } = frame
    const { width, height } = pen.canvas
    if (!steady) {
      this.drawnAt = frameNo
      if (this.back) this.back.complete = false
      this.draw(frame, land, live, frameNo)
      return
    }
    const margin = Math.round(192 * Math.max(1, dpr))
    const back = this.usable(frame, margin) ?? this.redrawn(frame, margin, land, live, frameNo)
    this.renew(frame, back, margin, land, live, frameNo)
    pen.drawImage(back.c, margin - (ox - back.ox), margin - (oy - back.oy), width, height, 0, 0, width, height)
  }

  private usable({ pen, ox, oy, zoom }: Frame, margin: number): Back | null {
    const { back } = this
    if (!back?.complete || back.zoom !== zoom) return null
    if (back.c.width !== pen.canvas.width + 2 * margin || back.c.height !== pen.canvas.height + 2 * margin) return null
    if (Math.abs(back.ox - ox) > margin || Math.abs(back.oy - oy) > margin) return null
    return back
  }

  /**
   * Draws one changed chunk again on the kept canvas. A growing city changes in most frames, so drawing the whole
   * canvas each time would be too slow.
   */
  private renew(frame: Frame, back: Back, margin: number, land: Land, live: Uint8Array, frameNo: number): void {
    const chunk = this.chunks.find(({ k, stamp }) => back.stamps[k] !== null && back.stamps[k] !== stamp)
    if (!chunk) return
    const { left, top } = chunk
    const { zoom } = frame
    const view = { left, top, right: left + CHUNK_WIDE, bottom: top + CHUNK_HIGH }
    const place = { ...frame, pen: penOf(back.c), ox: back.ox + margin, oy: back.oy + margin, view }
    const { pen, ox, oy } = place
    // Clip to whole pixels, because a soft edge would leave a seam.
    const x = Math.floor(ox + left * zoom)
    const y = Math.floor(oy + top * zoom)
    pen.save()
    pen.beginPath()
    pen.rect(x, y, Math.ceil(CHUNK_WIDE * zoom) + 1, Math.ceil(CHUNK_HIGH * zoom) + 1)
    pen.clip()
    if (this.paint(place, land, live, frameNo)) back.stamps[chunk.k] = chunk.stamp
    pen.restore()
  }

  private redrawn(frame: Frame, margin: number, land: Land, live: Uint8Array, frameNo: number): Back {
    const { ox, oy, zoom, view } = frame
    const w = frame.pen.canvas.width + 2 * margin
    const h = frame.pen.canvas.height + 2 * margin
    const c = this.back?.c ?? makeCanvas(w, h)
    if (c.width !== w || c.height !== h) Object.assign(c, { width: w, height: h })
    const pen = penOf(c)
    pen.imageSmoothingEnabled = frame.pen.imageSmoothingEnabled
    const aside = margin / zoom
    const wide = {
      left: view.left - aside,
      top: view.top - aside,
      right: view.right + aside,
      bottom: view.bottom + aside,
    }
    const place = { ...frame, pen, ox: ox + margin, oy: oy + margin, view: wide }
    this.drawnAt = frameNo
    const complete = this.paint(place, land, live, frameNo)
    this.backs++
    const stamps = this.chunks.map(({ left, top, stamp }) =>
      isSeen(wide, left, top, CHUNK_WIDE, CHUNK_HIGH) ? stamp : null,
    )
    this.back = { c, zoom, ox, oy, complete, stamps }
    return this.back
  }

  /**
   * Draws the map's edge and the chunks, but only within the pen's clip. Returns whether all chunks were up to date.
   */
  private paint(place: Frame, land: Land, live: Uint8Array, frameNo: number): boolean {
    const { pen } = place
    const { width, height } = pen.canvas
    pen.clearRect(0, 0, width, height)
    // Cover everything outside the map. The water is drawn before the ground, and would show there.
    pen.fillStyle = MAP_BACKGROUND
    pen.beginPath()
    pen.rect(0, 0, width, height)
    traceMap(place)
    pen.fill('evenodd')
    drawEdge(place)
    return this.draw(place, land, live, frameNo)
  }

  /**
   * If the chunk pictures take too much memory, frees some of them. Keeps those on the current canvas, because the next
   * change in the city would need them again.
   */
  trim(): void {
    this.trimBefore(this.drawnAt)
  }
}
