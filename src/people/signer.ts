// The active identity, which signs for the user.

import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { Failure } from '#common/errors.ts'
import { announce, listen } from '#common/events.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import type { WalletState } from '#common/types/wallet.ts'

export interface Signer {
  pub: string
  address: string
  via: string
}

/** Returns the active identity; null while the wallet is locked. In a component, call `useSigner()` instead. */
export async function currentSigner(): Promise<Signer | null> {
  const wallet: Partial<WalletGroup> = window.quenrix.wallet
  const signer = await wallet.signer?.().catch(() => null)
  if (signer?.address) return signer
  const identity = await wallet.identityAddress?.().catch(() => null)
  return identity?.address ? { ...identity, via: 'quenrix' } : null
}

/**
 * Throws if the wallet was locked, or if another identity has become active. Call this before a payment if the user
 * agreed to it some time ago. `so` ends the error text: pass your own if something may already have been paid.
 */
export async function checkStillInFront(address: string | undefined, so = 'nothing was paid'): Promise<void> {
  const signer = await currentSigner()
  if (signer?.address === address) return
  if (!signer) throw new Failure('locked', `Your wallet was locked, so ${so}.`)
  throw new Failure('refused', `You switched to another wallet, so ${so}.`)
}

/**
 * Calls the listener whenever another identity becomes active, or the wallet is locked. Returns a function that removes
 * the listener.
 */
export const onSignerChange = (listener: () => void): (() => void) => listen('quenrix:signer', listener)

/** Makes another wallet's identity the active one, and tells the rest of the app. */
export async function setSignerIdentity(sourceId: string): Promise<WalletState> {
  try {
    return await window.quenrix.wallet.setIdentity(sourceId)
  } finally {
    // The new identity is active even if the device could not store the choice.
    announce('quenrix:signer')
  }
}

/** Returns the addresses by which others may know the user. Leaves out wallets that the user keeps apart. */
export function identityAddressesOf(
  { sources }: Pick<WalletState, 'sources'>,
  identities: readonly { sourceId: string; identityAddress: string }[],
  extra: readonly string[] = [],
): string[] {
  const apart = sources.filter(({ keepApart }) => keepApart)
  const hidden = new Set(apart.flatMap(({ keys }) => keys.map(({ address }) => address)))
  const shown = identities.filter(({ sourceId }) => !apart.some(({ id }) => id === sourceId))
  const addresses = [...shown.map(({ identityAddress }) => identityAddress), ...extra]
  return [...new Set(addresses)].filter((address) => looksLikeAddress(address) && !hidden.has(address))
}
