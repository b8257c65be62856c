// Where a piece's file can be read, and what kind of file it is.
import { hosts } from '#common/hosts.ts'
import type { Piece } from '#common/types/wallet.ts'
import { contentUrl } from '#people/pictures/references.ts'
import { pieceOriginKey } from './keys.ts'

/** The addresses of a piece's file, in the order in which to try them. */
export function contentUrlsOf(piece: Pick<Piece, 'origin' | 'outpoint' | 'contentUrl' | 'contentUrls'>): string[] {
  const key = pieceOriginKey(piece)
  const ours = contentUrl(key)
  const indexers = ours && `${hosts.ordinals.replace(/\/api$/, '')}/content/${key}`
  return [...new Set([...piece.contentUrls, piece.contentUrl, ours, indexers])].flatMap((url) => url || [])
}

type MediaKind = 'image' | 'video' | 'audio' | 'html' | 'text' | 'pdf' | 'model' | 'none'

const KINDS: readonly (readonly [pattern: RegExp, kind: MediaKind])[] = [
  [/^image\//, 'image'],
  [/^video\//, 'video'],
  [/^audio\//, 'audio'],
  [/^text\/html/, 'html'],
  [/^(text\/|application\/(json|javascript|xml|x-yaml|yaml|toml))/, 'text'],
  [/^application\/pdf$/, 'pdf'],
  [/^model\/|gltf|glb/, 'model'],
]

export const mediaKindOf = (contentType: string | null | undefined): MediaKind => {
  const type = (contentType ?? '').toLowerCase()
  return KINDS.find(([pattern]) => pattern.test(type))?.[1] ?? 'none'
}
