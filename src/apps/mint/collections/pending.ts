// Paid mints that the network has not answered yet. The oldest first, as every version of the app has kept them.
import { listOf, maybe, number, or, type Read, readAs, record, text, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const KEY = 'quenrix.mint.pending'
const KEPT = 50

/** What the reader is asked for, before it is signed. `a`: who paid; `pay`: the payment's txid. */
const MintRequest = record({
  p: or(text, 'morvik-collection-mint'),
  id: words,
  a: words,
  pay: words,
  seed: or(text, ''),
})
export type MintRequest = Read<typeof MintRequest>

const Pending = record({
  id: or(text, ''),
  req: maybe(MintRequest),
  pay: or(text, ''),
  /** Milliseconds since 1970. */
  ts: or(number, 0),
})
type PendingMint = Read<typeof Pending>

export const pendingMints = (): PendingMint[] => readAs(listOf(Pending), readStoredJson(KEY)) ?? []

const others = (pay: string) => pendingMints().filter((mint) => mint.pay !== pay)

export const dropPending = (pay: string): void => {
  writeStoredJson(KEY, others(pay))
}

export const keepPending = (mint: PendingMint): void => {
  writeStoredJson(KEY, [...others(mint.pay), mint].slice(-KEPT))
}
