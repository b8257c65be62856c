// Finds out what kind of file the user chose: browsers know only some types.

const MEDIA_TYPE_BY_EXTENSION: ReadonlyMap<string, string> = new Map([
  ['mp3', 'audio/mpeg'],
  ['m4a', 'audio/mp4'],
  ['aac', 'audio/aac'],
  ['wav', 'audio/wav'],
  ['ogg', 'audio/ogg'],
  ['oga', 'audio/ogg'],
  ['opus', 'audio/ogg'],
  ['flac', 'audio/flac'],
  ['weba', 'audio/webm'],
  ['mp4', 'video/mp4'],
  ['m4v', 'video/mp4'],
  ['webm', 'video/webm'],
  ['mov', 'video/quicktime'],
  ['mkv', 'video/x-matroska'],
  ['ogv', 'video/ogg'],
])

type Typed = Pick<File, 'name' | 'type'>

export const UNKNOWN_TYPE = 'application/octet-stream'

const typeByName = ({ name }: Typed) =>
  MEDIA_TYPE_BY_EXTENSION.get(/\.([a-z0-9]+)$/i.exec(name)?.[1]?.toLowerCase() ?? '')

export const mediaContentType = (file: Typed): string =>
  (file.type !== UNKNOWN_TYPE && file.type) || typeByName(file) || UNKNOWN_TYPE

/** Whether a file is a song or a video, going by its type or the ending of its name. */
export const isMediaFile = (file: Typed): boolean =>
  /^(audio|video)\//.test(mediaContentType(file)) || typeByName(file) !== undefined

/** "song.mp3" → "song"; ".mp3" → "". */
export const bareNameOf = ({ name }: Pick<File, 'name'>): string => name.replace(/\.[a-z0-9]+$/i, '')

/** The name without its ending; the whole name if nothing else would be left. */
export const nameOfFile = (file: Typed): string => bareNameOf(file) || file.name

export type InscriptionKind = 'picture' | 'video' | 'audio' | 'page' | 'file'

const KINDS: readonly (readonly [start: string, kind: InscriptionKind])[] = [
  ['image/', 'picture'],
  ['video/', 'video'],
  ['audio/', 'audio'],
  ['text/html', 'page'],
]

export const inscriptionKindOf = (contentType: string): InscriptionKind =>
  KINDS.find(([start]) => contentType.startsWith(start))?.[1] ?? 'file'
