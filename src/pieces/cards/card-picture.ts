import { loadPicture } from '#common/picture.ts'
import { readPicture } from '../pictures/load.ts'

/** A card's picture, from the web or as it was drawn here; null when it cannot be had. */
export const loadCardPicture = (url: string): Promise<HTMLImageElement | null> =>
  (url.startsWith('data:') ? loadPicture(url, { anonymous: true }) : readPicture(url)).catch(() => null)
