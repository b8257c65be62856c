import { Failure } from './errors.ts'
import { tamePicture } from './strangers-pictures/tame-picture.ts'

/**
 * Loads a picture, ready to be drawn. Set `anonymous` for a stranger's picture: it is then made safe, and its pixels
 * can be read.
 */
export async function loadPicture(url: string, { anonymous = false } = {}): Promise<HTMLImageElement> {
  const picture = new Image()
  picture.src = anonymous ? await tamePicture(url) : url
  try {
    await picture.decode()
  } catch (cause) {
    throw new Failure('invalid', 'That picture could not be read.', { cause })
  }
  return picture
}
