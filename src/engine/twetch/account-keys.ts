// Wallets of Twetch accounts. Twetch keeps its own count of an account's money. So an account's coins never pay
// together with those of other wallets. The addresses that Twetch reserves are never offered for receiving.
import type { HdKey } from '#chain/keys/bip32.ts'
import { TWETCH_NFT_KEYS, twetchLike } from '#chain/keys/twetch-keys.ts'
import { TWETCH_ACCOUNT_PATH } from '#chain/twetch/keys.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Whether a wallet looks like one of Twetch's. */
export const twetchish = (_wallet: MasterWallet, { origin, keys, twetch }: WalletSource): boolean =>
  origin === 'twetch' || twetchLike(keys) || Boolean(twetch?.userId) || twetch?.nftSeen === true

/**
 * The key of the Twetch account in a wallet. Returns null until Twetch has named the account, and always for Yours
 * wallets and those that Twetch must not learn of.
 */
export function twetchAccountKey(wallet: MasterWallet, sourceId: string): KeyEntry | null {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source?.twetch?.userId || source.role === 'native' || source.origin === 'yours') return null
  if (wallet.apartSourceIds().has(sourceId)) return null
  return source.keys.find(({ path, compressed }) => path === TWETCH_ACCOUNT_PATH && compressed !== false) ?? null
}

/**
 * The phrase and the user number of an account that Twetch has named. Returns null for other wallets, for Yours
 * wallets, and for those that Twetch must not learn of.
 */
export function namedAccount(
  wallet: MasterWallet,
  sourceId: string,
): { source: WalletSource; userId: number; root: HdKey } | null {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  const userId = source?.twetch?.userId
  const root = wallet.material.get(sourceId)?.root
  if (!source || !userId || !root || source.kind !== 'mnemonic') return null
  if (source.role === 'native' || source.origin === 'yours' || wallet.apartSourceIds().has(sourceId)) return null
  return { source, userId, root }
}

/** Address → wallet of every Twetch account. */
export function twetchAccountAddresses(wallet: MasterWallet): Map<string, string> {
  const accounts = new Map<string, string>()
  for (const { id } of wallet.sources) {
    const key = wallet.twetchAccountKey(id)
    if (key) accounts.set(key.address, id)
  }
  return accounts
}

/** The paths of a phrase that are reserved for Twetch. */
export function twetchReservedPaths(_wallet: MasterWallet, { kind, twetch }: WalletSource): Set<string> {
  if (kind !== 'mnemonic') return new Set()
  const paths = Array.from({ length: TWETCH_NFT_KEYS + 1 }, (_, index) => `m/0/${index}`)
  return new Set(twetch?.nftPath ? [...paths, twetch.nftPath] : paths)
}

/** Throws for wallets that Twetch and the test network must not learn of. */
export function notTheQuenrixWallet(wallet: MasterWallet, { id, role }: WalletSource): void {
  if (role === 'native' || wallet.apartSourceIds().has(id))
    throw new Failure(
      'refused',
      'Quenrix never asks Twetch or the test network about the Quenrix wallet or a wallet kept apart.',
    )
}
