// Puts a file of the user on chain, as a piece of one of the network's collections.

import { makeCollectionItemMeta, NETWORK_COLLECTIONS } from '#chain/content/collections.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { InscriptionMap } from '#common/types/wallet.ts'
import { readBareFile } from '#people/pictures/shrink.ts'
import { outpointKey } from '../facts/keys.ts'
import { shelfOfPiece } from '../facts/shelves.ts'
import { bareNameOf, type InscriptionKind, inscriptionKindOf, mediaContentType, UNKNOWN_TYPE } from './kinds.ts'
import { type MadePiece, madeObjectUrls, madePieces } from './made.ts'

/** The largest file that one inscription takes. */
export const MEDIA_MAX_BYTES = 99_000_000
const MEGABYTE = 1_000_000
const NAME_MAX = 120
const LEAST_FEE_PER_KB = 100
const BYTES_BESIDES_FILE = 450

/** The network fee for a file of this size, in satoshis. */
export const mediaInscriptionFee = (bytes: number, satsPerKb: number): number =>
  Math.ceil(((bytes + BYTES_BESIDES_FILE) * Math.max(LEAST_FEE_PER_KB, satsPerKb)) / 1000) + 1

const COLLECTION_OF: Readonly<Record<InscriptionKind, readonly [p: string, collection: { id: string; name: string }]>> =
  {
    picture: ['quenrix-image', NETWORK_COLLECTIONS.images],
    video: ['quenrix-video', NETWORK_COLLECTIONS.videos],
    audio: ['quenrix-audio', NETWORK_COLLECTIONS.music],
    page: ['morvik-file', NETWORK_COLLECTIONS.files],
    file: ['morvik-file', NETWORK_COLLECTIONS.files],
  }

interface Labels {
  name: string
  /** The tags, separated by commas. */
  tags: string
  scope: 'public' | 'private'
  /** Bytes. */
  size: number
  artist?: string
  album?: string
}

/** Returns the labels with which a new piece is inscribed. */
export function libraryInscriptionMap(kind: InscriptionKind, labels: Labels): InscriptionMap {
  const { name, tags, scope, size, artist, album } = labels
  const [p, { id, name: collection }] = COLLECTION_OF[kind]
  const said = Object.entries({ artist, album }).flatMap(([label, value]) => {
    const words = kind === 'audio' && value?.trim().slice(0, NAME_MAX)
    return words ? [[label, words]] : []
  })
  const own = { app: 'quenrix', type: 'ord', name, tags, scope, size: String(size) }
  return makeCollectionItemMeta({ ...own, ...Object.fromEntries(said), p, collectionId: id, collection })
}

export function checkSize({ size }: Pick<File, 'size'>): void {
  if (size <= MEDIA_MAX_BYTES) return
  const megabytes = (size / MEGABYTE).toFixed(1)
  throw new Failure('invalid', `That file is ${megabytes} MB; one inscription holds up to 99 MB.`)
}

export interface FileLabels extends Omit<Labels, 'size' | 'tags'> {
  tags: readonly string[]
}

interface Steps {
  onProgress: (text: string) => void
  /** Returns a number of bytes as a text, such as "9.5 MB". */
  sizeText: (bytes: number) => string
  /**
   * Reads the file. Pass another function to change the file before it is put on chain, for example to make a picture
   * smaller.
   */
  read?: () => Promise<{ base64: string; type: string }>
}

/**
 * Puts a file on chain and remembers the new piece. If the answer is lost, it is safe to put the same file with the
 * same labels on chain again within a day: the wallet finds the first payment and does not make a second one.
 */
export async function putOnChain(
  file: File,
  labels: FileLabels,
  { onProgress, sizeText, read = () => readBareFile(file) }: Steps,
): Promise<MadePiece & { txid: string }> {
  const { base64, type } = await read()
  const contentType = type && type !== UNKNOWN_TYPE ? type : mediaContentType(file)
  const size = bytesIn(base64)
  const name = (labels.name.trim() || bareNameOf(file) || 'untitled').slice(0, NAME_MAX)
  const tags = [...labels.tags]
  const map = libraryInscriptionMap(inscriptionKindOf(contentType), { ...labels, name, tags: tags.join(','), size })
  onProgress(`Signing and sending ${sizeText(size)} to the network…`)
  const { txid, outpoint } = await window.quenrix.wallet.inscribe({ bytesBase64: base64, contentType, map })
  const key = outpointKey(outpoint)
  try {
    madeObjectUrls.set(key, URL.createObjectURL(file))
  } catch {
    // Without this address, the piece can't be shown until the network has it.
  }
  const folder = shelfOfPiece({ name, contentType, collectionId: map.collectionId ?? null }, map)
  const made: MadePiece = { key, origin: key, folder, name, contentType, size, tags, fields: map, ts: now() }
  // If the user has pressed twice, this piece is on the list already.
  madePieces.drop((one) => one.key === key)
  madePieces.add(made)
  return { ...made, txid }
}

const bytesIn = (base64: string): number =>
  Math.floor((base64.length * 3) / 4) - (base64.endsWith('==') ? 2 : base64.endsWith('=') ? 1 : 0)
