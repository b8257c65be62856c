// Remembers which payment brought which minted piece: the chain shows two transactions, but the user bought one thing.
import { listOf, type Read, readAs, record, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const KEY = 'quenrix.minted.v1'
const KEPT = 200

/** Both are txids. */
const Minted = record({ pay: words, piece: words })
type Minted = Read<typeof Minted>

export const mintedPieces = (): Minted[] => readAs(listOf(Minted), readStoredJson(KEY)) ?? []

export const noteMinted = (minted: Minted): void => {
  writeStoredJson(KEY, [...mintedPieces().filter(({ pay }) => pay !== minted.pay), minted].slice(-KEPT))
}
