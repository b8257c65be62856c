import { Failure } from '#common/errors.ts'
import { sizeSvgDataUrl } from './svg-size.ts'

/** A picture, ready to be drawn. */
export const loadPicture = (url: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const picture = new Image()
    picture.onload = () => resolve(picture)
    picture.onerror = () => reject(new Failure('invalid', 'That picture could not be read.'))
    picture.src = url
  })

/** Reads a stranger's picture through the wallet, so that its pixels may be used. */
export const readPicture = async (url: string): Promise<HTMLImageElement> =>
  loadPicture(sizeSvgDataUrl(await window.quenrix.assets.imageData(url)))
