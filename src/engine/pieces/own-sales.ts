import { classifyTxos } from '#chain/indexer/classify.ts'
import { tokenInfo } from '#chain/indexer/tokens.ts'
import { txosForAddress } from '#chain/indexer/unspent.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import type { OwnSales } from '#common/types/facade-assets.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** One key takes back all listings of an identity: the indexer lists them at its address, whichever device made them. */
export async function ownSales(wallet: MasterWallet): Promise<OwnSales> {
  const { cancel } = lockAddressFor(wallet)
  const { txos } = await txosForAddress(cancel)
  // The indexer may not have seen yet what was taken back a moment ago.
  const open = txos.filter(({ outpoint, spent, price }) => price !== null && !spent && !wallet.spentByUs.has(outpoint))
  const prices = new Map(open.map(({ outpoint, price }) => [outpoint, price ?? 0]))
  const { ordinals } = await classifyTxos(cancel, '', open)
  const tokens = open.flatMap(({ outpoint, data, price }) => {
    const { id, amt } = data?.bsv20 ?? {}
    return id && amt != null && price !== null ? [{ lock: outpoint, id, amt: String(amt), price }] : []
  })
  const ids = [...new Set(tokens.map(({ id }) => id))]
  const names = new Map(await Promise.all(ids.map(async (id) => [id, await tokenInfo(id)] as const)))
  return {
    pieces: ordinals.map((piece) => ({ piece, price: prices.get(piece.outpoint) ?? 0 })),
    // Without its decimals, an amount would be told wrongly.
    tokens: tokens.flatMap((token) => {
      const name = names.get(token.id)
      return name ? [{ ...token, ...name }] : []
    }),
  }
}
