const CRISP_BELOW = 100

/** A picture so small is pixel art, and stays crisp when it is enlarged. */
export const isPixelArt = ({ naturalWidth, naturalHeight }: HTMLImageElement): boolean =>
  naturalWidth > 0 && Math.max(naturalWidth, naturalHeight) < CRISP_BELOW
