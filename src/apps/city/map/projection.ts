// Where a tile is on the screen. A tile is a diamond of 64 by 32 map pixels, and the camera's zoom says how many canvas
// pixels make one map pixel.
import { CITY_H, CITY_W } from '../sim/rules/map.ts'

/** Half a tile, in map pixels. */
export const HALF_W = 32
export const HALF_H = 16

export interface Spot {
  x: number
  y: number
}

/**
 * `cx` and `cy` are the tile coordinates in the middle of the part that no panel covers. `zoom` is canvas pixels per
 * map pixel.
 */
export interface Camera {
  cx: number
  cy: number
  zoom: number
}

export interface Box {
  left: number
  top: number
  right: number
  bottom: number
}

const MIN_ZOOM = 0.2
const MAX_ZOOM = 2.5
/** Where the zoom comes to rest. */
export const ZOOM_STEPS = [0.25, 0.5, 1, 2] as const

export const isoX = (x: number, y: number): number => (x - y) * HALF_W
export const isoY = (x: number, y: number): number => (x + y) * HALF_H
export const isoTileX = (px: number, py: number): number => (px / HALF_W + py / HALF_H) / 2
export const isoTileY = (px: number, py: number): number => (py / HALF_H - px / HALF_W) / 2

export const onMap = (x: number, y: number): boolean => x >= 0 && y >= 0 && x < CITY_W && y < CITY_H

/** The canvas pixel of the map's top corner, rounded so that pictures stay sharp while the map moves. */
export const cameraOrigin = ({ cx, cy, zoom }: Camera, middle: Spot): Spot => ({
  x: Math.round(middle.x - isoX(cx, cy) * zoom),
  y: Math.round(middle.y - isoY(cx, cy) * zoom),
})

export function tileToDevice(camera: Camera, middle: Spot, x: number, y: number): Spot {
  const origin = cameraOrigin(camera, middle)
  return { x: origin.x + isoX(x, y) * camera.zoom, y: origin.y + isoY(x, y) * camera.zoom }
}

export function deviceToTile(camera: Camera, middle: Spot, dx: number, dy: number): Spot {
  const origin = cameraOrigin(camera, middle)
  const px = (dx - origin.x) / camera.zoom
  const py = (dy - origin.y) / camera.zoom
  return { x: isoTileX(px, py), y: isoTileY(px, py) }
}

/** The step that a zoom comes to rest at: 0.7 → 0.5, 1.42 → 2. */
export function nearestZoomStep(zoom: number): number {
  const away = (step: number) => Math.abs(Math.log2(step / zoom))
  return ZOOM_STEPS.reduce<number>((best, step) => (away(step) < away(best) ? step : best), ZOOM_STEPS[0])
}

export const clampZoom = (zoom: number): number => Math.max(MIN_ZOOM, Math.min(MAX_ZOOM, zoom))

/** Whether any part of a picture is in view. */
export const isSeen = (view: Box, left: number, top: number, w: number, h: number): boolean =>
  left < view.right && top < view.bottom && left + w > view.left && top + h > view.top
