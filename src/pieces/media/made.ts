// Remembers pieces that were put on chain from this device, until the wallet finds them on the chain.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { InscriptionMap } from '#common/types/wallet.ts'
import type { ShelfId } from '../facts/shelves.ts'

export interface MadePiece {
  /** The piece's outpoint, which is its origin, too. */
  key: string
  origin: string
  /** The shelf of the library on which the piece is shown. */
  folder: ShelfId
  name: string
  contentType: string
  /** Bytes. */
  size: number
  tags: string[]
  /** The labels that the piece was inscribed with. */
  fields: InscriptionMap
  /** Milliseconds. */
  ts: number
}

/** After two days, a piece that the wallet has still not found is no longer shown. */
const KEPT_MS = 172_800_000

const TEXTS = ['key', 'origin', 'folder', 'name', 'contentType'] as const

const isMade = (value: unknown): value is MadePiece =>
  TEXTS.every((name) => typeof pick(value, name) === 'string') &&
  Array.isArray(pick(value, 'tags')) &&
  typeof pick(value, 'fields') === 'object' &&
  typeof pick(value, 'ts') === 'number'

/** The pieces, newest first. */
export const madePieces = storedList('quenrix.library.made.v1', isMade)

export const isRecent = ({ ts }: Pick<MadePiece, 'ts'>): boolean => now() - ts <= KEPT_MS

/**
 * The addresses of the files that pieces were made from, by key. With these, a piece shows and plays before the network
 * serves it.
 */
export const madeObjectUrls = new Map<string, string>()
