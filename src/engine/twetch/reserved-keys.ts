// The addresses of a phrase at which Twetch keeps things.
import { addressOf } from '#chain/keys/address.ts'
import { TWETCH_TEMPLATE_ID, twetchNftKeys } from '#chain/keys/twetch-keys.ts'
import { twetchPathsToSearch } from '#chain/twetch/keys.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Adds the keys that Twetch reserves in a phrase, if the phrase is one of Twetch's. Returns whether any were added. */
export function watchTwetchKeys(wallet: MasterWallet, source: WalletSource): boolean {
  const root = wallet.material.get(source.id)?.root
  if (source.kind !== 'mnemonic' || !root) return false
  const { id: sourceId, origin, keys, twetch } = source
  const force = origin === 'twetch' || Boolean(twetch?.userId) || twetch?.nftSeen === true
  const added: KeyEntry[] = twetchNftKeys(root, sourceId, keys, { force })
  const { userId, nftAddress: address, nftPath: path } = twetch ?? {}
  if (userId && address && path && ![...keys, ...added].some((key) => key.path === path))
    added.push({ address, path, templateId: TWETCH_TEMPLATE_ID, sourceId })
  if (added.length === 0) return false
  source.keys = [...keys, ...added]
  wallet.invalidateKeys()
  return true
}

/**
 * Looks for the path of an address among the wallet's keys, then at the places in its phrase that Twetch may have used.
 * Returns null if the address is at neither.
 */
export function pathInPhrase(wallet: MasterWallet, sourceId: string, address: string): string | null {
  const held = wallet.sources.find(({ id }) => id === sourceId)?.keys.find((key) => key.address === address)
  if (held) return held.path
  const root = wallet.material.get(sourceId)?.root
  return (root && twetchPathsToSearch().find((path) => addressOf(root.at(path).publicKey) === address)) ?? null
}
