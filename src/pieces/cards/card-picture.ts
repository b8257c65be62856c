import { readPicture } from '../pictures/load.ts'

/** A card's picture; null when it cannot be had. */
export const loadCardPicture = (url: string): Promise<HTMLImageElement | null> => readPicture(url).catch(() => null)
