// Adds what came to an address and removes what left, without reading its whole list again.
import type { AddressAssets } from '#chain/indexer/classify.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ListedSize } from '../../records.ts'
import type { ReadPass } from '../pass.ts'
import { itemsAt, resultAt } from './holdings.ts'

type Known = Pick<AddressAssets, 'ordinals' | 'tokens' | 'unknown' | 'tokenOutpoints'>

/** What is known of an address: as it was just read, or else as the wallet shows it. */
export const knownAt = (wallet: MasterWallet, pass: ReadPass, address: string): Known =>
  resultAt(pass, address) ?? {
    ordinals: [...itemsAt(wallet.ordinals, address)],
    tokens: [...itemsAt(wallet.tokens, address)],
    unknown: [...itemsAt(wallet.unknown, address)],
    tokenOutpoints: new Set(),
  }

interface Change {
  went?: ReadonlySet<string>
  tokenOutpoints: Set<string>
  listed: ListedSize | undefined
  /** How many more rows the list has than before; below 0 if it has fewer. */
  more: number
}

export function withNews(
  known: Known,
  news: AddressAssets,
  { went, tokenOutpoints, listed, more }: Change,
): AddressAssets {
  const joined = <Item extends { outpoint: string }>(before: readonly Item[], found: readonly Item[]): Item[] => {
    const left = went ? before.filter(({ outpoint }) => !went.has(outpoint)) : before
    const has = new Set(left.map(({ outpoint }) => outpoint))
    return [...left, ...found.filter(({ outpoint }) => !has.has(outpoint))]
  }
  const ordinals = joined(known.ordinals, news.ordinals)
  return {
    address: news.address,
    ordinals,
    tokens: known.tokens,
    unknown: joined(known.unknown, news.unknown),
    tokenOutpoints,
    protectedOutpoints: new Set([
      ...ordinals.map(({ outpoint }) => outpoint),
      ...tokenOutpoints,
      ...news.protectedOutpoints,
    ]),
    hasMore: listed?.more === true,
    total: Math.max(0, (listed?.total ?? 0) + more),
  }
}
