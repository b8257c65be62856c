// Keeps details of pieces, such as names, that the network's index knows but the wallet has not read. All screens share
// them.
import { pause } from '#common/clock.ts'
import { as, bookOf, flag, listOf, maybe, number, or, orNull, type Read, readAs, record, text } from '#common/shape.ts'
import { PIECE_META_KEY, readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import type { InscriptionMap, Piece } from '#common/types/wallet.ts'
import { askReader, jsonPost } from '#reader/answer.ts'
import { outpointKey, pieceOriginKey } from './keys.ts'

const PIECE_META_MAX = 4_000
const BATCH = 300
const PAUSE_MS = 3_000

const Labels = as(bookOf(text), (labels): InscriptionMap => Object.fromEntries(labels))

const PieceMeta = record({
  map: Labels,
  type: orNull(text),
  /** In bytes. */
  size: orNull(number),
  extra: maybe(
    record({
      /** A name to show when the labels have none. */
      title: maybe(text),
      edition: maybe(number),
      of: maybe(number),
      /** false if the piece claims something, such as a name or land, and the index has not registered the claim. */
      filed: maybe(flag),
      valid: maybe(flag),
    }),
  ),
})
export type PieceMeta = Read<typeof PieceMeta>

const Book = bookOf(PieceMeta)
const Answer = record({ meta: Book, pending: or(listOf(text), []) })

/** The details of each piece, in the order in which they were stored. If there are too many, the oldest are removed. */
let book: Map<string, PieceMeta> | null = null

const known = (): Map<string, PieceMeta> => {
  book ??= readAs(Book, readStoredJson(PIECE_META_KEY)) ?? new Map<string, PieceMeta>()
  return book
}

function save(): void {
  const entries = known()
  for (const key of [...entries.keys()].slice(0, Math.max(0, entries.size - PIECE_META_MAX))) entries.delete(key)
  writeStoredJson(PIECE_META_KEY, Object.fromEntries(entries))
}

export const cachedPieceMeta = (origin: string): PieceMeta | undefined => known().get(outpointKey(origin))

const hasLabels = ({ map }: Pick<Piece, 'map'>): boolean => map !== null && Object.keys(map).length > 0

/** A piece's labels: its own or, if it has none, those that the index knows. */
export const pieceMap = (piece: Piece): InscriptionMap | null =>
  hasLabels(piece) ? piece.map : (cachedPieceMeta(pieceOriginKey(piece))?.map ?? null)

/** Returns the origins of pieces without labels whose details are not known yet. Pass them to `fetchPieceMeta`. */
export const originsNeedingMeta = (pieces: readonly Piece[]): string[] => [
  ...new Set(
    pieces
      .filter((piece) => !hasLabels(piece))
      .map(pieceOriginKey)
      .filter((key) => !known().has(key)),
  ),
]

/**
 * Asks the index for the details of pieces that are not known yet, and calls `onUpdate` after each answer that
 * contains any. Never fails. What is still unknown is asked for again next time.
 */
export async function fetchPieceMeta(origins: readonly string[], onUpdate?: () => void, tries = 3): Promise<void> {
  const keys = new Set(origins.map(outpointKey))
  let asked = [...keys].filter((key) => /^[0-9a-f]{64}_\d+$/.test(key) && !known().has(key))
  for (let pass = 0; pass < tries && asked.length > 0; pass++) {
    if (pass > 0) await pause(PAUSE_MS)
    const later: string[] = []
    for (let at = 0; at < asked.length; at += BATCH)
      later.push(...(await askBatch(asked.slice(at, at + BATCH), onUpdate)))
    asked = later
  }
}

/** Returns the pieces to ask about again. */
async function askBatch(origins: string[], onUpdate?: () => void): Promise<string[]> {
  const answer = await askReader('/api/pieces/meta', Answer, jsonPost({ origins })).catch(() => null)
  if (!answer) return origins
  for (const [origin, meta] of answer.meta) known().set(outpointKey(origin), meta)
  if (answer.meta.size > 0) {
    save()
    onUpdate?.()
  }
  return answer.pending.map(outpointKey)
}

/**
 * Forgets pieces whose claims the index had not registered, so that the next `fetchPieceMeta` asks about them again.
 */
export function forgetUnfiledMeta(origins: readonly string[]): void {
  const unfiled = origins.map(outpointKey).filter((key) => known().get(key)?.extra?.filed === false)
  for (const key of unfiled) known().delete(key)
  if (unfiled.length > 0) save()
}
