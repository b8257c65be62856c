// What the posting pocket holds.
import { bsv21BalancesOf } from '#chain/indexer/tokens.ts'
import type { PocketLook } from '#common/types/facade-assets.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { pocketSats, pocketSource } from './pocket.ts'

export type PocketCoin = PocketLook['coins'][number]

/** One row for each BSV-21 token. If an address was counted twice, the larger count is used. */
export function coinsOf(rows: readonly TokenHolding[]): PocketCoin[] {
  // Amounts are kept per address until the end, because the same coins can be in both the wallet's
  // list and the index.
  const coins = new Map<string, { symbol: string; decimals: number; byAddress: Map<string, bigint> }>()
  for (const { id, protocol, symbol, decimals, amount, address } of rows) {
    // `BigInt` throws on text that is not a number, so such amounts are skipped.
    if (protocol !== 'bsv-21' || !/^\d+$/.test(amount)) continue
    const coin = coins.get(id) ?? { symbol: symbol || id.slice(0, 8), decimals, byAddress: new Map() }
    const known = coin.byAddress.get(address) ?? 0n
    const units = BigInt(amount)
    // If one list says 70 and the other 100 for the same address, 100 counts, not 170. Another 5
    // at a second address make the sum 105.
    coin.byAddress.set(address, units > known ? units : known)
    coins.set(id, coin)
  }
  return [...coins].flatMap(([id, { symbol, decimals, byAddress }]) => {
    const sum = [...byAddress.values()].reduce((all, units) => all + units, 0n)
    return sum > 0n ? [{ id, symbol, decimals, amount: String(sum) }] : []
  })
}

/** Reads the pocket again; `notes` says what could not be read. Returns null if there is no pocket. */
export async function pocketLook(wallet: MasterWallet): Promise<PocketLook | null> {
  const pocket = pocketSource(wallet)
  if (!pocket) return null
  const sourceId = pocket.id
  const notes: string[] = []
  // Reads only the pocket's addresses. A refresh can finish and still leave a warning, and that
  // counts as not read too.
  const isRead = await wallet.refresh(undefined, [sourceId]).then(
    () => wallet.refreshWarning === null,
    () => false,
  )
  if (!isRead) notes.push('The chain could not be read just now, so this is what the wallet last saw there.')
  const home = wallet.identityAddressOf(sourceId)
  // A pocket without an identity address has nothing to ask the index about, so it gets an empty
  // list and no note.
  const indexed = await (home ? bsv21BalancesOf(home, sourceId) : Promise.resolve([])).catch((): TokenHolding[] => {
    notes.push('The token index did not answer, so coins in the pocket may be missing here. Look again in a minute.')
    return []
  })

  const isHere = (item: { sourceId: string }) => item.sourceId === sourceId
  // The wallet's own rows come first, and `coinsOf` takes symbol and decimals from the first row
  // of a token.
  const rows = [...wallet.tokens.filter(isHere), ...indexed]
  // Tokens of other kinds get no row in `coins`, so they are counted under `others`.
  const unnamed = rows.filter(({ protocol }) => protocol !== 'bsv-21').length
  const { address } = await wallet.receiveAddress(sourceId)
  return {
    sourceId,
    address,
    sats: pocketSats(wallet, sourceId),
    coins: coinsOf(rows),
    pieces: wallet.ordinals
      .filter(isHere)
      .map(({ outpoint, name, collectionName }) => ({ outpoint, name: name || collectionName || null })),
    others: unnamed + wallet.sigils.filter(isHere).length + wallet.unknown.filter(isHere).length,
    notes,
  }
}
