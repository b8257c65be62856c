import { loadPicture } from '#common/picture.ts'
import { sizeSvgDataUrl } from './svg-size.ts'

/** Reads a stranger's picture through the wallet, so that its pixels may be used. */
export const readPicture = async (url: string): Promise<HTMLImageElement> =>
  loadPicture(sizeSvgDataUrl(await window.quenrix.assets.imageData(url)), { anonymous: true })
