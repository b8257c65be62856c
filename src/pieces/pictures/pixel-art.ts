const CRISP_BELOW = 100

/** Whether a picture is so small that it must be pixel art. Enlarge such a picture without smoothing. */
export const isPixelArt = ({ naturalWidth, naturalHeight }: HTMLImageElement): boolean =>
  naturalWidth > 0 && Math.max(naturalWidth, naturalHeight) < CRISP_BELOW
