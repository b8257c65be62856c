// What each address holds: as it was just read or, if it was not read, as the wallet showed it before.
import type { AddressAssets } from '#chain/indexer/classify.ts'
import { ORDINAL_DUST_CEILING, outpointOf } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import type { Coin, Piece, SigilAsset, UnknownOutput } from '#common/types/wallet.ts'
import { PENDING_CHANGE_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

export interface Holdings {
  ordinals: readonly Piece[]
  /** Assets that the indexer has no name for, Sigils included. */
  unknown: readonly UnknownOutput[]
  tokenOutpoints: ReadonlySet<string>
}

interface Located {
  address: string
}

const groups = new WeakMap<readonly Located[], ReadonlyMap<string, Located[]>>()

/** The items of a list at one address. Groups each list only once: a list is replaced when it changes. */
export function itemsAt<Item extends Located>(list: readonly Item[], address: string): readonly Item[] {
  const known = groups.get(list)
  if (known) return (known.get(address) ?? []) as Item[]
  const grouped = new Map<string, Item[]>()
  for (const item of list) {
    const group = grouped.get(item.address)
    if (group) group.push(item)
    else grouped.set(item.address, [item])
  }
  groups.set(list, grouped)
  return grouped.get(address) ?? []
}

/** What the pass read at an address; null if it did not read the address, or if that failed. */
export function resultAt({ results }: ReadPass, address: string): AddressAssets | null {
  const result = results.get(address)
  return result && !result.failed ? result : null
}

/** Coins whose own transactions say that they are tokens, although the indexer does not know them. */
const tokenCoins = ({ utxos }: MasterWallet): Coin[] =>
  utxos.filter(({ holds, satoshis }) => holds === 'token' && satoshis > ORDINAL_DUST_CEILING)

const nameless = ({ txid, vout, satoshis, address, sourceId }: Coin | SigilAsset): UnknownOutput => ({
  outpoint: `${txid}_${vout}`,
  txid,
  vout,
  satoshis,
  address,
  sourceId,
  height: null,
  script: null,
  decoded: null,
  markers: [],
  guess: null,
})

/** Outpoints of coins that have left the wallet since the pass began. */
function coinsLeft({ utxos }: MasterWallet, { before }: ReadPass): Set<string> {
  const left = new Set(utxos === before ? [] : before.map(outpointOf))
  for (const coin of utxos) left.delete(outpointOf(coin))
  return left
}

/** Returns a function that tells what an address holds by now. */
export function holdingsAfter(wallet: MasterWallet, pass: ReadPass): (address: string) => Holdings {
  const tokens = tokenCoins(wallet).map(nameless)
  const isToken = new Set(tokens.map(({ outpoint }) => outpoint))
  const money = new Set([...wallet.utxos, ...pass.fresh].map(outpointOf).filter((outpoint) => !isToken.has(outpoint)))
  const left = coinsLeft(wallet, pass)
  const isFresh = ({ txid, outpoint }: Piece) =>
    !left.has(outpoint) && now() - (wallet.ourPays.get(txid)?.at ?? 0) <= PENDING_CHANGE_MS

  return (address) => {
    const pieces = itemsAt(wallet.ordinals, address)
    const result = resultAt(pass, address)
    const shownHere = () => [...itemsAt(wallet.unknown, address), ...itemsAt(wallet.sigils, address).map(nameless)]
    const unknown = (result?.unknown ?? shownHere()).filter(({ outpoint }) => !money.has(outpoint))
    const named = new Set(unknown.map(({ outpoint }) => outpoint))
    const listed = [...unknown, ...itemsAt(tokens, address).filter(({ outpoint }) => !named.has(outpoint))]
    if (!result) return { ordinals: pieces, unknown: listed, tokenOutpoints: new Set() }

    // An inscription never changes, so keep the record that the screens already show, except in a deep pass. Also keep
    // pieces that the indexer can no longer name, and those that it does not list yet after a payment by this wallet.
    const shown = new Map(pieces.map((piece) => [piece.outpoint, piece]))
    const read = new Set(result.ordinals.map(({ outpoint }) => outpoint))
    const unexplained = new Set(result.unknown.map(({ outpoint }) => outpoint))
    const kept = pieces.filter(
      (piece) => !read.has(piece.outpoint) && (unexplained.has(piece.outpoint) || isFresh(piece)),
    )
    const recordOf = (piece: Piece) => {
      const known = pass.deep ? undefined : shown.get(piece.outpoint)
      return known?.sourceId === piece.sourceId ? known : piece
    }
    return {
      ordinals: [...result.ordinals.map(recordOf), ...kept],
      unknown: listed.filter(({ outpoint }) => !shown.has(outpoint)),
      tokenOutpoints: result.tokenOutpoints,
    }
  }
}
