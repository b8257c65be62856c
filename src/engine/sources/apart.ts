// Wallets kept apart: no payment and no request may join their coins or addresses with those of others.
import { Failure } from '#common/errors.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** The wallet that pays for posts on the void boards is known by this name. */
export const POCKET_LABEL = 'Posting pocket'

export const isApart = ({ keepApart, label, origin, role }: WalletSource): boolean =>
  keepApart === true || (label === POCKET_LABEL && origin === 'quenrix' && role === 'native')

/**
 * Refuses the posting pocket's name for any other wallet. The app recognises the pocket by its name, so it might hide
 * the other wallet as well, and its money.
 */
export function refusePocketName(label: string): void {
  if (label.trim() === POCKET_LABEL)
    throw new Failure('invalid', `"${POCKET_LABEL}" is the name of the wallet that pays for posts. Choose another one.`)
}

export const apartSourceIds = (wallet: MasterWallet): Set<string> =>
  new Set(wallet.sources.filter(isApart).map(({ id }) => id))

/** Every address of the wallets kept apart. */
export const apartAddresses = (wallet: MasterWallet): Set<string> =>
  new Set(wallet.sources.filter(isApart).flatMap(({ keys }) => keys.map(({ address }) => address)))

/**
 * Maps each address and transaction of the wallets kept apart to the id of its wallet. Returns null if there are no
 * such wallets. Requests to services are split by this map, so that no request names such a wallet together with
 * another one.
 */
export function apartKeys(wallet: MasterWallet): ReadonlyMap<string, string> | null {
  const apart = wallet.sources.filter(isApart)
  if (apart.length === 0) return null
  const holdings = [wallet.utxos, wallet.ordinals, wallet.sigils, wallet.unknown]
  const madeOf = [...apart.flatMap(({ id, keys }) => [id, keys, keys.length]), ...holdings]
  const last = wallet.apartKeyed
  if (last?.madeOf.length === madeOf.length && madeOf.every((part, i) => part === last.madeOf[i])) return last.map

  const ids = new Set(apart.map(({ id }) => id))
  const map = new Map(apart.flatMap(({ id, keys }) => keys.map(({ address }) => [address, id] as const)))
  for (const list of holdings) for (const { txid, sourceId } of list) if (ids.has(sourceId)) map.set(txid, sourceId)
  wallet.apartKeyed = { madeOf, map }
  return map
}

/**
 * Makes sure that the settings don't let a wallet that is kept apart pay or sign for the user. Returns whether anything
 * changed.
 */
export function keptOffThePocket(wallet: MasterWallet): boolean {
  const apart = wallet.apartSourceIds()
  const { identitySourceId, appSpendingSourceIds } = wallet.settings
  const identityIsApart = identitySourceId !== undefined && apart.has(identitySourceId)
  const appsSpendApart = appSpendingSourceIds.some((id) => apart.has(id))
  if (!identityIsApart && !appsSpendApart) return false

  const identity = wallet.identitySource()?.id
  const settings = { ...wallet.settings }
  if (identityIsApart) {
    if (identity) settings.identitySourceId = identity
    else delete settings.identitySourceId
  }
  if (appsSpendApart) {
    const others = appSpendingSourceIds.filter((id) => !apart.has(id))
    settings.appSpendingSourceIds = others.length > 0 || !identity ? others : [identity]
  }
  wallet.contents.settings = settings
  return true
}

/** Groups items so that each wallet kept apart has its own group; `keyOf` returns an item's address or transaction. */
export const asApart = <Item>(wallet: MasterWallet, items: readonly Item[], keyOf: (item: Item) => string): Item[][] =>
  wallet.woc.apartGroups(items, keyOf)
