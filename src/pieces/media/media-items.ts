// Turns songs and videos into items for the player: those that the wallets hold, and files of this device.
import { hosts } from '#common/hosts.ts'
import type { Piece, WalletState } from '#common/types/wallet.ts'
import type { PlayerItem } from '#ui/player/player-item.ts'
import { contentUrlsOf, mediaKindOf } from '../facts/content.ts'
import { outpointKey, pieceOriginKey } from '../facts/keys.ts'
import { cachedPieceMeta, fetchPieceMeta, originsNeedingMeta, pieceMap } from '../facts/meta.ts'
import { isHandlePiece, pieceDisplayName } from '../facts/names.ts'
import { mediaContentType, nameOfFile } from './kinds.ts'
import { isRecent, type MadePiece, madeObjectUrls, madePieces } from './made.ts'

export interface MediaItem extends PlayerItem {
  /** The label of the wallet that holds the song or video. */
  wallet?: string | null
  size?: number | null
  tags?: readonly string[]
  private?: boolean
  /** Put on chain from this device, and not yet listed by the wallet. */
  coming?: true
  ts?: number
}

const OUTPOINT = /^[0-9a-f]{64}[._]\d+$/i

/** Where the file of an inscription can be read: at the reader, then at the ordinals indexer. */
export function mediaContentUrls(outpoint: string): string[] {
  const key = outpointKey(outpoint)
  return [`${hosts.reader}/api/content/${key}`, `${hosts.ordinals.replace(/\/api$/, '')}/content/${key}`]
}

/**
 * Returns the addresses of a piece's cover picture, given its label `image`. Returns null if that label names no
 * outpoint.
 */
export const coverOf = (image: string | undefined): string[] | null =>
  image && OUTPOINT.test(image) ? mediaContentUrls(image) : null

export const tagsOf = (text: string | undefined): string[] =>
  (text ?? '').split(',').flatMap((tag) => tag.trim().toLowerCase() || [])

const ownUrl = (key: string): string[] => {
  const url = madeObjectUrls.get(key)
  return url ? [url] : []
}

/** The songs and videos that the wallets hold. Those that were just put on chain come first. */
export function mediaHeld(state: WalletState | null | undefined): MediaItem[] {
  if (!state) return []
  const labels = new Map(state.sources.map(({ id, label }) => [id, label]))
  const seen = new Set<string>()
  const held = state.ordinals.flatMap((piece): MediaItem[] => {
    const map = pieceMap(piece)
    const key = outpointKey(piece.outpoint)
    if (seen.has(key) || isHandlePiece(piece, map)) return []
    seen.add(key)
    return heldItem(piece, key, labels.get(piece.sourceId) ?? null)
  })
  const coming = madePieces.all().filter((made) => isRecent(made) && !seen.has(made.key))
  return [...coming.flatMap(comingItem).reverse(), ...held]
}

function heldItem(piece: Piece, key: string, wallet: string | null): MediaItem[] {
  const origin = pieceOriginKey(piece)
  const meta = cachedPieceMeta(origin)
  const contentType = piece.contentType ?? meta?.type ?? null
  const kind = mediaKindOf(contentType)
  if (kind !== 'audio' && kind !== 'video') return []
  const map = pieceMap(piece)
  return [
    {
      key,
      origin,
      kind,
      contentType,
      wallet,
      name: pieceDisplayName({ ...piece, contentType }, map, meta?.extra),
      urls: [...ownUrl(key), ...contentUrlsOf(piece)],
      by: map?.artist ?? null,
      size: piece.size ?? meta?.size ?? null,
      cover: coverOf(map?.image),
      tags: tagsOf(map?.tags),
      private: map?.scope === 'private',
    },
  ]
}

/**
 * Turns a piece that was just put on chain into an item for the player. Returns an empty list if the piece is neither a
 * song nor a video.
 */
export function comingItem({ key, origin, contentType, name, size, tags, fields, ts }: MadePiece): MediaItem[] {
  const kind = mediaKindOf(contentType)
  if (kind !== 'audio' && kind !== 'video') return []
  return [
    {
      key,
      origin,
      kind,
      contentType,
      name,
      size,
      tags,
      ts,
      coming: true,
      urls: [...ownUrl(key), ...mediaContentUrls(origin)],
      by: fields.artist ?? null,
      private: fields.scope === 'private',
    },
  ]
}

/** Asks for the labels that the wallet's pieces lack, and calls `onUpdate` each time that more are known. */
export async function fetchMissingMediaMeta(
  state: WalletState | null | undefined,
  onUpdate: () => void,
): Promise<void> {
  const pieces = (state?.ordinals ?? []).filter((piece) => !isHandlePiece(piece, pieceMap(piece)))
  const origins = originsNeedingMeta(pieces)
  if (origins.length > 0) await fetchPieceMeta(origins, onUpdate)
}

/** Files of this device, kept until the page is closed. */
const files = new Map<string, File>()

/** Makes an item for the player out of a file of this device. The file is not stored or sent anywhere. */
export function localMediaItem(file: File): MediaItem {
  const key = `file:${files.size + 1}:${file.name}`
  files.set(key, file)
  const contentType = mediaContentType(file)
  return {
    key,
    contentType,
    tags: [],
    size: file.size,
    local: true,
    by: 'on this device',
    kind: contentType.startsWith('video/') ? 'video' : 'audio',
    name: nameOfFile(file),
    urls: [URL.createObjectURL(file)],
  }
}

export const localMediaFile = (key: string): File | null => files.get(key) ?? null
