import { classifyTxos } from '#chain/indexer/classify.ts'
import type { TxoData, TxoRow } from '#chain/indexer/rows.ts'
import { tokenInfo } from '#chain/indexer/tokens.ts'
import { txosForAddress } from '#chain/indexer/unspent.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { keyHashOf } from '#chain/scripts/p2pkh.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import { toHex } from '#common/bytes.ts'
import type { OwnSales } from '#common/types/facade-assets.ts'
import type { FoundSale } from '#common/types/wallet-file.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { lookForSales } from './sales-in-history.ts'

/**
 * Returns what the user has put up for sale, on any of their devices. With `thorough`, also searches the wallet's own
 * history for listings that the indexer leaves out, which takes a while the first time.
 */
export async function ownSales(wallet: MasterWallet, { thorough = false } = {}): Promise<OwnSales> {
  const { cancel } = lockAddressFor(wallet)
  const { txos } = await txosForAddress(cancel)
  if (thorough) await lookForSales(wallet)
  const listed = new Set(txos.map(({ outpoint }) => outpoint))
  const hash = toHex(keyHashOf(cancel))
  const unlisted = [...wallet.foundSales.values()].filter((sale) => sale.cancel === hash && !listed.has(sale.lock))
  const rows = [...txos, ...(await rowsOf(wallet, unlisted))]
  // The indexer may still list what the user took back a moment ago.
  const open = rows.filter(({ outpoint, spent, price }) => price !== null && !spent && !wallet.spentByUs.has(outpoint))
  const prices = new Map(open.map(({ outpoint, price }) => [outpoint, price ?? 0]))
  const { ordinals, unknown } = await classifyTxos(cancel, '', open)
  // Show pieces that nobody can name, too: they are for sale all the same.
  const unnamed = new Set(unknown.map(({ outpoint }) => outpoint))
  const nameless = await classifyTxos(
    cancel,
    '',
    open.filter(({ outpoint }) => unnamed.has(outpoint)).map((row) => ({ ...row, origin: null, data: NAMELESS })),
  )
  const tokens = open.flatMap(({ outpoint, data, price }) => {
    const { id, amt } = data?.bsv20 ?? {}
    return id && amt != null && price !== null ? [{ lock: outpoint, id, amt: String(amt), price }] : []
  })
  const ids = [...new Set(tokens.map(({ id }) => id))]
  const names = new Map(await Promise.all(ids.map(async (id) => [id, await tokenInfo(id)] as const)))
  return {
    pieces: [...ordinals, ...nameless.ordinals].map((piece) => ({ piece, price: prices.get(piece.outpoint) ?? 0 })),
    // Leave out tokens without a name: their decimals are unknown, so the amount would be wrong.
    tokens: tokens.flatMap((token) => {
      const name = names.get(token.id)
      return name ? [{ ...token, ...name }] : []
    }),
  }
}

const NAMELESS: TxoData = { insc: { type: null, size: null, json: null }, map: null, bsv20: null }

/**
 * Makes rows for listings that the indexer leaves out. Skips listings that have ended, and forgets them once the
 * transaction that ended them is in a block.
 */
async function rowsOf(wallet: MasterWallet, sales: readonly FoundSale[]): Promise<TxoRow[]> {
  if (sales.length === 0) return []
  const said = await wallet.indexSaid(sales.map(({ lock }) => lock)).catch(() => new Map<string, TxoRow>())
  const rows = await Promise.all(
    sales.map(async ({ lock, price, token, amt }): Promise<TxoRow | null> => {
      const { txid, vout } = splitOutpoint(lock)
      const spend = await wallet.woc.spentBy(txid, vout, 'later').catch(() => undefined)
      if (spend?.status === 'confirmed') wallet.foundSales.delete(lock)
      if (spend) return null
      const known = said.get(lock)
      const held = token && amt ? { id: token, tick: null, sym: null, amt: BigInt(amt), dec: 0 } : null
      return {
        outpoint: lock,
        txid,
        vout,
        satoshis: 1,
        height: null,
        owner: null,
        spent: false,
        price,
        data: held ? { insc: null, map: null, bsv20: held } : (known?.data ?? null),
        origin: held ? null : (known?.origin ?? null),
      }
    }),
  )
  return rows.filter((row) => row !== null)
}
