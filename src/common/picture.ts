import { Failure } from './errors.ts'
import { tamePicture } from './strangers-pictures/tame-picture.ts'

/** A picture, ready to be drawn. `anonymous` is for one that comes from outside and whose pixels will be read. */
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
