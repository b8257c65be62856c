import { loadPicture } from '#common/picture.ts'
import { readPicture } from '../pictures/load.ts'

/** A card's picture, from the web or drawn on this device; null if it can't be loaded. */
export const loadCardPicture = (url: string): Promise<HTMLImageElement | null> =>
  (url.startsWith('data:') ? loadPicture(url, { anonymous: true }) : readPicture(url)).catch(() => null)
