/*
 * Describes a ledger's tip and its blocks, looked up by height. The ledger is read at each
 * request, so a new block shows at once. The header routes read the main ledger, but a hash in
 * headerHashes takes the place of the block's own.
 */
import type { Ledger } from '../../ledger/ledger.ts'
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'

/** The chain's tip, and its blocks by height. */
export const chainRoutes = (ledger: Ledger): Routes => ({
  'GET /chain/info': () => ({
    chain: ledger.chain,
    blocks: ledger.tip.height,
    headers: ledger.tip.height,
    bestblockhash: ledger.tip.hash,
  }),
  'GET /block/height/:height': ({ part }) => {
    const block = ledger.block(Number(part('height')))
    if (!block) return undefined
    const { hash, height, version, previous, merkleRoot, time, bits, nonce, txs } = block
    // The tip itself has one confirmation, hence the added 1: with the tip at 100, block 90 has
    // 11. The field previousblockhash is left out when the block has no previous one.
    return {
      hash,
      height,
      version,
      merkleroot: merkleRoot,
      time,
      bits,
      nonce,
      txcount: txs.length,
      confirmations: ledger.tip.height - height + 1,
      ...(previous && { previousblockhash: previous }),
    }
  },
})

const RECENT = 10

/** Block headers, as the casino reads them. */
export function headerRoutes({ main, headerHashes }: Pick<World, 'main' | 'headerHashes'>): Routes {
  // Only the hash can be replaced. A height without a block has no header, even if headerHashes
  // has an entry for it.
  const header = (at: number) => {
    const block = main.block(at)
    return block ? { height: at, hash: headerHashes.get(at) ?? block.hash, time: block.time } : undefined
  }
  // Newest first. On a chain shorter than ten blocks the count runs below height 0, and the
  // heights without a block are dropped.
  return {
    'GET /block/headers': () =>
      Array.from({ length: RECENT }, (_, i) => header(main.tip.height - i)).filter((one) => one !== undefined),
    'GET /block/:height/header': ({ part }) => header(Number(part('height'))),
  }
}
