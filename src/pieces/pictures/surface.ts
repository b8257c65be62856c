// Surfaces to draw on, and their pictures.

/** A surface of so many pixels, whole and at least one. */
export const newSurface = (width: number, height: number): HTMLCanvasElement =>
  Object.assign(document.createElement('canvas'), {
    width: Math.max(1, Math.round(width)),
    height: Math.max(1, Math.round(height)),
  })

/** The surface as a picture, to be released by whoever asked; null when this device cannot make one. */
export const blobUrl = (surface: HTMLCanvasElement, type: string, quality?: number): Promise<string | null> =>
  new Promise((resolve) => surface.toBlob((blob) => resolve(blob && URL.createObjectURL(blob)), type, quality))
