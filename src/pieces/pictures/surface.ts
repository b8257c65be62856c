// Makes surfaces to draw on, and pictures of them.

/** A surface of this many pixels, rounded, and at least 1 × 1. */
export const newSurface = (width: number, height: number): HTMLCanvasElement =>
  Object.assign(document.createElement('canvas'), {
    width: Math.max(1, Math.round(width)),
    height: Math.max(1, Math.round(height)),
  })

/** The address of the surface as a picture; null if this device can't make one. The caller has to release it. */
export const blobUrl = (surface: HTMLCanvasElement, type: string, quality?: number): Promise<string | null> =>
  new Promise((resolve) => surface.toBlob((blob) => resolve(blob && URL.createObjectURL(blob)), type, quality))
