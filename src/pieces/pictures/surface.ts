// Creates canvases, and turns them into pictures.

/** Creates a canvas of this size, rounded to whole pixels. */
export const newSurface = (width: number, height: number): HTMLCanvasElement =>
  Object.assign(document.createElement('canvas'), {
    width: Math.max(1, Math.round(width)),
    height: Math.max(1, Math.round(height)),
  })

/** Returns an address for the canvas as a picture; null if the device can't make one. Release the address later. */
export const blobUrl = (surface: HTMLCanvasElement, type: string, quality?: number): Promise<string | null> =>
  new Promise((resolve) => surface.toBlob((blob) => resolve(blob && URL.createObjectURL(blob)), type, quality))
