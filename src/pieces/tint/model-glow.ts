// Changes the colour in which a 3D model glows.
import type { ModelViewerElement } from '@google/model-viewer'
import { loadPicture } from '#common/picture.ts'
import { newSurface } from '../pictures/surface.ts'
import type { Tint } from './egg.ts'
import { glowRecolour } from './recolour.ts'
import { canvasPngUrl, recolour } from './tinted-picture.ts'

/**
 * Also the size of the canvas when a picture states no size of its own.
 */
const SIDE = 2048

/**
 * Handles one material after the other, and skips those without a glowing texture. If no model is
 * loaded, it does nothing.
 */
export async function tintModelGlow(viewer: ModelViewerElement, tint: Tint): Promise<void> {
  for (const { emissiveTexture } of viewer.model?.materials ?? []) {
    const source = emissiveTexture?.texture?.source
    if (!source) continue
    const glowing = await source.createThumbnail(SIDE, SIDE)
    // The thumbnail is released even if recolouring fails, but not before `tinted` has finished
    // reading it.
    const url = await tinted(glowing, tint).finally(() => URL.revokeObjectURL(glowing))
    try {
      // `createTexture` has to finish before the address is released below, since it loads the
      // picture from there.
      emissiveTexture.setTexture(await viewer.createTexture(url))
    } finally {
      URL.revokeObjectURL(url)
    }
  }
}

async function tinted(url: string, tint: Tint): Promise<string> {
  const picture = await loadPicture(url)
  const surface = newSurface(picture.naturalWidth || SIDE, picture.naturalHeight || SIDE)
  recolour(surface, picture, (pixels) => glowRecolour(pixels, tint))
  return canvasPngUrl(surface)
}
