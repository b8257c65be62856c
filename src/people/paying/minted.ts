// Remembers which payment belongs to which minted piece. The two are separate transactions, but the history shows them
// as one.
import { listOf, type Read, readAs, record, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const KEY = 'quenrix.minted.v1'
const KEPT = 200

/** The txids of the payment and of the piece. */
const Minted = record({ pay: words, piece: words })
type Minted = Read<typeof Minted>

export const mintedPieces = (): Minted[] => readAs(listOf(Minted), readStoredJson(KEY)) ?? []

export const noteMinted = (minted: Minted): void => {
  writeStoredJson(KEY, [...mintedPieces().filter(({ pay }) => pay !== minted.pay), minted].slice(-KEPT))
}
