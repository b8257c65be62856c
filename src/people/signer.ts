// The identity that speaks for the user.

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

/** Who signs now; null while the wallet is locked. Screens take `useSigner()`. */
export async function currentSigner(): Promise<Signer | null> {
  const wallet: Partial<WalletGroup> = window.quenrix.wallet
  const signer = await wallet.signer?.().catch(() => null)
  if (signer?.address) return signer
  const identity = await wallet.identityAddress?.().catch(() => null)
  return identity?.address ? { ...identity, via: 'quenrix' } : null
}

/**
 * Throws if the wallet was locked or another one has come to the front since the user agreed. Call this before paying if the code had to
 * wait in between: nobody agreed to pay from another wallet. `so` ends the message; pass your own if something may have been paid before.
 */
export async function checkStillInFront(address: string | undefined, so = 'nothing was paid'): Promise<void> {
  const signer = await currentSigner()
  if (signer?.address === address) return
  if (!signer) throw new Failure('locked', `Your wallet was locked, so ${so}.`)
  throw new Failure('refused', `You switched to another wallet, so ${so}.`)
}

/** Calls the listener whenever another identity comes to the front, until the returned function is called. */
export const onSignerChange = (listener: () => void): (() => void) => listen('quenrix:signer', listener)

/** Puts another wallet's identity in front, and tells everything that still uses the old one. */
export async function setSignerIdentity(sourceId: string): Promise<WalletState> {
  try {
    return await window.quenrix.wallet.setIdentity(sourceId)
  } finally {
    // Even if the device could not store the choice, the new identity speaks for the user until the wallet is opened again.
    announce('quenrix:signer')
  }
}

/** The addresses by which others may know the user, without the addresses of any wallet that is kept apart. */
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
