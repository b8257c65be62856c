// Colours the city's tiles by a value such as traffic. The picture has one pixel for each tile, stretched over the
// tile's diamond.
import { CITY_H, CITY_W, MAP_LAYERS } from '../../sim/rules/map.ts'
import type { CityState } from '../../sim/state.ts'
import type { Frame } from '../frame.ts'
import { HALF_H, HALF_W } from '../projection.ts'
import { makeCanvas, penOf } from '../sprites/canvas.ts'
import { MAP_BACKGROUND } from './edge.ts'
import { type CityOverlay, overlayPixels } from './overlays.ts'

export class OverlayLayer {
  private image: { canvas: HTMLCanvasElement; key: string } | null = null

  draw({ pen, ox, oy, zoom }: Frame, state: CityState, overlay: CityOverlay): void {
    const key = `${overlay}|${state.version}|${state.mapsVersion}`
    if (this.image?.key !== key) {
      const canvas = this.image?.canvas ?? makeCanvas(CITY_W, CITY_H)
      penOf(canvas).putImageData(new ImageData(overlayPixels(state, overlay), CITY_W, CITY_H), 0, 0)
      this.image = { canvas, key }
    }
    pen.save()
    // Dims the whole canvas, because some trees reach beyond the map's edge.
    pen.globalAlpha = 0.45
    pen.fillStyle = MAP_BACKGROUND
    pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height)
    pen.setTransform(HALF_W * zoom, HALF_H * zoom, -HALF_W * zoom, HALF_H * zoom, ox, oy)
    pen.globalAlpha = 0.85
    // Blend values such as traffic from tile to tile. Power, water and zones keep sharp edges.
    pen.imageSmoothingEnabled = MAP_LAYERS.some((layer) => layer === overlay)
    pen.drawImage(this.image.canvas, 0, 0)
    pen.restore()
  }
}
