// Draws the water, before the ground is drawn over it. One small pattern fills the whole area in which there is water.
// Its four pictures are shown in turn, so that the water moves.
import { CITY_W, DIRTY_CHUNK, TERRAIN_WATER } from '../../sim/rules/map.ts'
import type { Frame } from '../frame.ts'
import { type Box, HALF_H, HALF_W, isoX, isoY } from '../projection.ts'
import { atlasStamp, isoSprite } from '../sprites/atlas.ts'
import { makeCanvas, penOf } from '../sprites/canvas.ts'
import { drawSprite } from '../sprites/sprite.ts'
import type { Level } from './bake.ts'
import { bakeLevel, CHUNKS } from './chunks.ts'
import { traceMap } from './edge.ts'

/**
 * Each picture shows for 380 ms, so the movement repeats after 1520 ms.
 */
const PHASES = 4
const PHASE_MS = 380
const WIDE = 2 * HALF_W
const HIGH = 2 * HALF_H

export class Water {
  /** The water tiles, row by row. */
  tiles: readonly number[] = []
  /**
   * One box for each chunk that holds water, in map pixels, so that it stays valid when the camera
   * moves or zooms.
   */
  private boxes: readonly Box[] = []
  /**
   * The finished patterns, good for one state of the atlas and one level only.
   */
  private fills: { stamp: number; level: Level; phases: readonly CanvasPattern[] } | null = null

  /**
   * Has to run again whenever water appears or disappears. Until the first run there are no boxes,
   * and `draw` paints nothing.
   */
  findTiles(terrain: Uint8Array): void {
    const tiles: number[] = []
    const boxes: (Box | undefined)[] = Array.from({ length: CHUNKS })
    for (const [cell, ground] of terrain.entries()) {
      if (ground !== TERRAIN_WATER) continue
      tiles.push(cell)
      const x = cell % CITY_W
      const y = Math.floor(cell / CITY_W)
      const k = Math.floor(y / DIRTY_CHUNK) * (CITY_W / DIRTY_CHUNK) + Math.floor(x / DIRTY_CHUNK)
      // A tile's diamond is widest where it meets row y + 1, so its left edge is taken from there.
      // Tile (0, 0) spans -32 to 32 across and 0 to 32 down.
      const left = isoX(x, y + 1)
      const top = isoY(x, y)
      boxes[k] = union(boxes[k], { left, top, right: left + WIDE, bottom: top + HIGH })
    }
    this.tiles = tiles
    this.boxes = boxes.filter((box) => box !== undefined)
  }

  draw(frame: Frame, steady: boolean): void {
    const { pen, ox, oy, zoom, view, now } = frame
    const seen = this.boxes
      .filter((box) => box.left < view.right && box.right > view.left && box.top < view.bottom && box.bottom > view.top)
      .reduce<Box | undefined>(union, undefined)
    // With no water in view the list is empty, the remainder below is NaN, and `fill` is
    // undefined, which ends the method.
    const phases = seen ? this.phasesFor(zoom) : []
    const fill = phases[Math.floor(now / PHASE_MS) % phases.length]
    if (!seen || !fill) return
    const level = bakeLevel(zoom)
    // Scales the pattern from its level to the present zoom and moves it left by half a tile, so
    // that its edge meets the left corner of tile (0, 0).
    fill.setTransform(new DOMMatrix([zoom / level, 0, 0, zoom / level, ox - HALF_W * zoom, oy]))
    pen.save()
    if (!steady) {
      pen.beginPath()
      traceMap(frame)
      pen.clip()
    }
    pen.fillStyle = fill
    // Rounds outwards so that no gap shows at the edges. From 10.6 to 20.2, the fill starts at 10
    // and is 12 wide.
    const left = Math.floor(ox + Math.max(seen.left, view.left) * zoom)
    const top = Math.floor(oy + Math.max(seen.top, view.top) * zoom)
    const right = ox + Math.min(seen.right, view.right) * zoom
    const bottom = oy + Math.min(seen.bottom, view.bottom) * zoom
    pen.fillRect(left, top, Math.ceil(right - left) + 1, Math.ceil(bottom - top) + 1)
    pen.restore()
  }

  private phasesFor(zoom: number): readonly CanvasPattern[] {
    const stamp = atlasStamp()
    const level = bakeLevel(zoom)
    // Zooming within one level reuses the patterns, because `draw` stretches them.
    if (this.fills?.stamp !== stamp || this.fills.level !== level) {
      const phases = Array.from({ length: PHASES }, (_, phase) => patternOf(phase, level))
      // `createPattern` may return null. `draw` counts the phases that are left, so a shorter list
      // still works.
      this.fills = { stamp, level, phases: phases.filter((phase) => phase !== null) }
    }
    return this.fills.phases
  }
}

const union = (a: Box | undefined, b: Box): Box =>
  a
    ? {
        left: Math.min(a.left, b.left),
        top: Math.min(a.top, b.top),
        right: Math.max(a.right, b.right),
        bottom: Math.max(a.bottom, b.bottom),
      }
    : b

/** A rectangle of 64 by 32 map pixels. Its copies, side by side, line up with the tiles. */
function patternOf(phase: number, level: Level): CanvasPattern | null {
  const cell = makeCanvas(WIDE, HIGH)
  const pen = penOf(cell)
  const water = isoSprite(`water-${phase}`)
  // The middle diamond leaves the four corners of the rectangle empty. Copies half a tile away on
  // both axes fill them, as neighbouring tiles would.
  for (const [dx, dy] of [
    [0, 0],
    [-HALF_W, -HALF_H],
    [HALF_W, -HALF_H],
    [-HALF_W, HALF_H],
    [HALF_W, HALF_H],
  ] as const)
    drawSprite(pen, water, dx, HIGH - water.h + dy)
  return pen.createPattern(level < 1 ? shrunk(cell, level) : cell, 'repeat')
}

/** Makes the pattern smaller. Copies around it are shrunk with it, so that its edges still fit together. */
function shrunk(cell: HTMLCanvasElement, level: Level): HTMLCanvasElement {
  const many = makeCanvas(3 * WIDE, 3 * HIGH)
  const pen = penOf(many)
  for (let at = 0; at < 9; at++) pen.drawImage(cell, (at % 3) * WIDE, Math.floor(at / 3) * HIGH)
  const small = makeCanvas(WIDE * level, HIGH * level)
  const paper = penOf(small)
  paper.imageSmoothingQuality = 'high'
  // Shifted by one copy, so that just the middle one of the nine lands on the small canvas.
  // Smoothing at its edges then takes in water from the copies beside it, not transparent pixels.
  paper.drawImage(many, -WIDE * level, -HIGH * level, 3 * WIDE * level, 3 * HIGH * level)
  return small
}
