// Signing for Twetch with the keys of its accounts.
import { publicKeyOf } from '#chain/keys/curve.ts'
import { signMessage } from '#chain/keys/signed-message.ts'
import { TWETCH_ACCOUNT_PATH } from '#chain/twetch/keys.ts'
import { type Bytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * The private key of the Twetch account in a phrase; null if there is none, or if Twetch must not know of the wallet.
 */
function accountKeyOf(wallet: MasterWallet, source: WalletSource): Bytes | null {
  const root = wallet.material.get(source.id)?.root
  const mayBe = source.kind === 'mnemonic' && source.role !== 'native' && !wallet.apartSourceIds().has(source.id)
  return root && mayBe && wallet.twetchish(source) ? root.at(TWETCH_ACCOUNT_PATH).key : null
}

/**
 * The keys that may sign for the owner of a piece: the key of the Twetch account in the owner's phrase, and the key
 * that holds the piece.
 */
export function twetchKeysFor(wallet: MasterWallet, ownerHash: string, sourceIds?: readonly string[]): Bytes[] {
  const holder = wallet.holderOf(ownerHash, sourceIds)
  const source = wallet.sources.find(({ id }) => id === holder?.sourceId)
  if (!holder || !source) return []
  const account = accountKeyOf(wallet, source)
  const own = holder.compressed && (!account || toHex(account) !== toHex(holder.key)) ? [holder.key] : []
  return account ? [account, ...own] : own
}

const hexOf = (key: Bytes): string => toHex(publicKeyOf(key))

export const twetchAccountKeysFor = (
  wallet: MasterWallet,
  ownerHash: string,
  sourceIds?: readonly string[],
): string[] => wallet.twetchKeysFor(ownerHash, sourceIds).map(hexOf)

/** Signs with the key that has the given public key. Throws if `twetchKeysFor` does not return that key. */
export function signMessageAsTwetchAccount(
  wallet: MasterWallet,
  ownerHash: string,
  publicKeyHex: string,
  message: string,
  sourceIds?: readonly string[],
): string {
  const wanted = publicKeyHex.toLowerCase()
  const key = wallet.twetchKeysFor(ownerHash, sourceIds).find((one) => hexOf(one) === wanted)
  if (!key) throw new Failure('not-found', 'That key is not one of the keys for that Derev.')
  return signMessage(key, message)
}

const accountKeysOf = (wallet: MasterWallet, sourceIds: readonly string[]): Bytes[] =>
  wallet.sources
    .filter(({ id }) => sourceIds.includes(id))
    .map((source) => accountKeyOf(wallet, source))
    .filter((key) => key !== null)

export const twetchAccountPublicKeys = (wallet: MasterWallet, sourceIds: readonly string[]): string[] =>
  accountKeysOf(wallet, sourceIds).map(hexOf)

/** Signs with the account key that has the given public key. Throws if none of these wallets has that key. */
export function signMessageAsTwetchAccountKey(
  wallet: MasterWallet,
  publicKeyHex: string,
  message: string,
  sourceIds: readonly string[],
): string {
  const wanted = publicKeyHex.toLowerCase()
  const key = accountKeysOf(wallet, sourceIds).find((one) => hexOf(one) === wanted)
  if (!key) throw new Failure('not-found', 'That key is not the Twetch account key of a wallet an app may use.')
  return signMessage(key, message)
}

/** Which of these wallets belongs to a Twetch user; null if none does. Yours wallets are left out. */
export function twetchSourceOf(wallet: MasterWallet, userId: number, sourceIds: readonly string[]): string | null {
  const source = wallet.sources.find(
    ({ id, kind, role, origin, twetch }) =>
      sourceIds.includes(id) &&
      twetch?.userId === userId &&
      kind === 'mnemonic' &&
      role !== 'native' &&
      origin !== 'yours',
  )
  return source?.id ?? null
}

/** How many satoshis an account holds, and how many lie at the address of its collectibles. */
export async function twetchChainSats(
  { woc }: MasterWallet,
  { address, nftAddress }: { address: string; nftAddress?: string | null },
): Promise<{ account: number; zevizo: number }> {
  const rows = await woc.balances(nftAddress ? [address, nftAddress] : [address], 'now')
  const held = new Map(
    rows.map((row) => [row.address, (row.balance?.confirmed ?? 0) + (row.balance?.unconfirmed ?? 0)]),
  )
  return { account: held.get(address) ?? 0, zevizo: (nftAddress && held.get(nftAddress)) || 0 }
}
