// The map's ground in 16 chunks. Each is kept as a picture, in up to three sizes, and drawn again when it has changed.
import { isThumbed } from '#common/thumbed.ts'
import type { Frame } from '../frame.ts'
import { isSeen } from '../projection.ts'
import { makeCanvas } from '../sprites/canvas.ts'
import { Baker, CHUNK_HIGH, CHUNK_WIDE, type ChunkPlace, chunkPlace, type Level } from './bake.ts'
import type { Land } from './tile-pictures.ts'

export const CHUNKS = 16

interface ChunkCanvas {
  c: HTMLCanvasElement
  level: Level
  /** The chunk's stamp when the picture was drawn. */
  stamp: number
  /** The number of the last frame that used the picture. */
  used: number
}

interface Chunk extends ChunkPlace {
  readonly k: number
  /** Goes up whenever the chunk looks different, which puts its pictures out of date. */
  stamp: number
  readonly at: Map<Level, ChunkCanvas>
}

export const bakeLevel = (zoom: number): Level => (zoom <= 0.25 ? 0.25 : zoom <= 0.5 ? 0.5 : 1)

export class GroundChunks {
  readonly chunks: readonly Chunk[] = Array.from({ length: CHUNKS }, (_, k) => ({
    ...chunkPlace(k),
    k,
    stamp: 1,
    at: new Map(),
  }))
  /** How many chunk pictures have been drawn since the map was made. */
  bakes = 0
  private readonly order = [...this.chunks].sort((a, b) => a.x0 + a.y0 - b.x0 - b.y0 || a.x0 - b.x0)
  private readonly baker = new Baker()
  private pixels = 0
  private readonly budget = isThumbed() ? 6_000_000 : 9_000_000

  /** Marks the flagged chunks as out of date, or all of them if there are no flags. */
  stale(flags?: Uint8Array): void {
    for (const chunk of this.chunks) if (!flags || flags[chunk.k]) chunk.stamp++
  }

  /**
   * Draws the chunks in view, from back to front. A chunk without any picture gets one at once. Of the chunks whose
   * picture is outdated or has another size, at most one gets a new picture in each call. Returns false if others still
   * have to wait for theirs.
   */
  draw({ pen, ox, oy, zoom, view }: Frame, land: Land, live: Uint8Array, frameNo: number): boolean {
    const level = bakeLevel(zoom)
    let budget = 1
    let isComplete = true
    for (const chunk of this.order) {
      const { left, top, stamp } = chunk
      if (!isSeen(view, left, top, CHUNK_WIDE, CHUNK_HIGH)) continue
      let shown = chunk.at.get(level) ?? nearest(chunk, level)
      if (shown?.stamp !== stamp || shown.level !== level) {
        if (!shown || budget > 0) {
          shown = this.bake(chunk, level, land, live)
          budget--
        } else isComplete = false
      }
      shown.used = frameNo
      pen.drawImage(shown.c, ox + left * zoom, oy + top * zoom, CHUNK_WIDE * zoom, CHUNK_HIGH * zoom)
    }
    return isComplete
  }

  private bake(chunk: Chunk, level: Level, land: Land, live: Uint8Array): ChunkCanvas {
    let own = chunk.at.get(level)
    if (!own) {
      const c = makeCanvas(Math.round(CHUNK_WIDE * level), Math.round(CHUNK_HIGH * level))
      own = { c, level, stamp: 0, used: 0 }
      chunk.at.set(level, own)
      this.pixels += c.width * c.height
    }
    this.baker.bake(land, live, chunk, level, own.c)
    own.stamp = chunk.stamp
    this.bakes++
    return own
  }

  /**
   * Frees pictures if they take too much memory, beginning with those that have not been used for the longest time.
   * Never frees a picture that was used in frame `frameNo` or later.
   */
  protected trimBefore(frameNo: number): void {
    if (this.pixels <= this.budget) return
    const kept = this.chunks.flatMap(({ at }) => [...at.values()].map((canvas) => ({ at, canvas })))
    kept.sort((a, b) => a.canvas.used - b.canvas.used)
    for (const { at, canvas } of kept) {
      if (this.pixels <= 0.8 * this.budget || canvas.used >= frameNo) break
      this.pixels -= canvas.c.width * canvas.c.height
      // Make the canvas tiny, because phones otherwise take a while to free its memory.
      canvas.c.width = 0
      at.delete(canvas.level)
    }
  }
}

/** The chunk's picture whose size is closest to the wanted size; undefined if the chunk has no picture. */
function nearest({ at }: Chunk, level: Level): ChunkCanvas | undefined {
  const away = (one: ChunkCanvas) => Math.abs(Math.log2(one.level / level))
  return [...at.values()].reduce<ChunkCanvas | undefined>(
    (best, one) => (best && away(best) <= away(one) ? best : one),
    undefined,
  )
}
