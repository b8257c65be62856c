import { MerklePath } from '@bsv/sdk'
import { type Bytes, fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'

/** Hashes are shown with their bytes reversed. */
const shown = (hash: Uint8Array) => toHex(Uint8Array.from(hash).reverse())

/** The levels of the merkle tree over these transaction ids, the ids first, the root last. */
function merkleLevels(txids: readonly string[]): string[][] {
  let hashes: Bytes[] = txids.map((txid) => fromHex(txid).reverse())
  const levels = [hashes]
  while (hashes.length > 1) {
    const below = hashes
    hashes = below.flatMap((left, i) => (i % 2 ? [] : [hash256(joinBytes(left, below[i + 1] ?? left))]))
    levels.push(hashes)
  }
  return levels.map((level) => level.map(shown))
}

export const merkleRoot = (txids: readonly string[]): string => merkleLevels(txids).at(-1)?.[0] ?? ''

/** The proof that the transaction at this place belongs to the block, as BUMP hex. */
export function bumpOf(height: number, txids: readonly string[], place: number): string {
  const levels = merkleLevels(txids)
  const beside = levels.slice(0, -1).map((level, up) => {
    const offset = (place >> up) ^ 1
    const hash = level[offset]
    return hash === undefined ? { offset, duplicate: true } : { offset, hash }
  })
  const own = { offset: place, hash: txids[place] ?? '', txid: true }
  const [first, ...above] = beside
  const lowest = first ? [own, first].sort((a, b) => a.offset - b.offset) : [own]
  return new MerklePath(height, [lowest, ...above.map((leaf) => [leaf])]).toHex()
}
