// A file that is being added to the Library: how large it will be, on which shelf, and how it gets on chain.
import { formatBytes } from '#common/texts/file-size.ts'
import { readTags } from '#people/pictures/own-pictures.ts'
import { readBareFile, shrinkPicture } from '#people/pictures/shrink.ts'
import { SHELVES } from '#pieces/facts/shelves.ts'
import { inscriptionKindOf, mediaContentType } from '#pieces/media/kinds.ts'
import { checkSize, putOnChain } from '#pieces/media/put-on-chain.ts'

export interface AddForm {
  file: File
  name: string
  /** Separated by commas or spaces. */
  tags: string
  isPrivate: boolean
  shrink: boolean
}

const SHRUNK_BYTES = 1_048_576

/** Whether a file is a picture that could be made smaller. */
export const canShrink = (file: File): boolean =>
  file.size > SHRUNK_BYTES && mediaContentType(file).startsWith('image/') && !/gif|svg/i.test(file.type)

export const willShrink = ({ file, shrink }: AddForm): boolean => shrink && canShrink(file)

/** How many bytes are put on chain, at most. */
export const bytesToPut = (form: AddForm): number => (willShrink(form) ? SHRUNK_BYTES : form.file.size)

const SHELF_OF_KIND = { picture: 'pictures', video: 'videos', audio: 'audio', page: 'pages', file: 'files' } as const

/** The shelf that a file will be on. */
export function shelfFor({ file, isPrivate }: AddForm): (typeof SHELVES)[number] {
  const kind = inscriptionKindOf(mediaContentType(file))
  const id = kind === 'picture' && isPrivate ? 'private' : SHELF_OF_KIND[kind]
  return SHELVES.find((shelf) => shelf.id === id) ?? SHELVES[0]
}

/** Puts the file on chain, and reports each step. */
export async function inscribeLibraryFile(form: AddForm, onProgress: (text: string) => void) {
  const { file, name, tags, isPrivate } = form
  checkSize(file)
  onProgress('Reading the file…')
  const read = async () => {
    if (!willShrink(form)) return readBareFile(file)
    onProgress('Shrinking the picture, keeping its transparency…')
    return shrinkPicture(file, { side: 2048, maxBytes: SHRUNK_BYTES })
  }
  const labels = { name, tags: readTags(tags), scope: isPrivate ? 'private' : 'public' } as const
  return putOnChain(file, labels, { onProgress, sizeText: formatBytes, read })
}
