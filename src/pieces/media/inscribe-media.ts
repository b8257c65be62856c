import { Failure } from '#common/errors.ts'
import { inscriptionKindOf, mediaContentType } from './kinds.ts'
import { comingItem, type MediaItem } from './media-items.ts'
import { checkSize, type FileLabels, putOnChain } from './put-on-chain.ts'

const TAGS_MAX = 12
const MEGABYTE = 1_048_576

/** Returns a size in megabytes: 9,961,472 → "9.5 MB", 12,582,912 → "12 MB". */
const inMegabytes = (bytes: number): string => `${(bytes / MEGABYTE).toFixed(bytes < 10 * MEGABYTE ? 1 : 0)} MB`

const cleanTags = (tags: readonly string[] = []): string[] =>
  tags.flatMap((tag) => tag.trim().toLowerCase().replace(/^#/, '') || []).slice(0, TAGS_MAX)

type MediaLabels = Pick<FileLabels, 'scope' | 'artist' | 'album'> & { name?: string; tags?: readonly string[] }

/** Puts a song or a video on chain, and returns it as an item for the player. */
export async function inscribeMedia(
  file: File,
  { name = '', tags, ...labels }: MediaLabels,
  onProgress: (text: string) => void = () => {},
): Promise<MediaItem> {
  checkSize(file)
  const contentType = mediaContentType(file)
  const refusal = 'The Player keeps songs and videos; anything else goes in through the Library.'
  if (!/^(audio|video)$/.test(inscriptionKindOf(contentType))) throw new Failure('invalid', refusal)
  onProgress('Reading the file…')
  const made = await putOnChain(file, { ...labels, name, tags: cleanTags(tags) }, { onProgress, sizeText: inMegabytes })
  const [item] = comingItem(made)
  if (!item) throw new Failure('invalid', refusal)
  return item
}
