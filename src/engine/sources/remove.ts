import { Failure } from '#common/errors.ts'
import { takeOutHoldings } from '../holdings/wallets.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Removes a wallet from the app, with everything that was listed for it. Refuses if it is the only one of the app's own
 * kind. The returned function puts it back, in case the device could not save the change.
 */
export function removeSource(wallet: MasterWallet, sourceId: string): () => void {
  const apart = wallet.apartSourceIds()
  const ownNative = wallet.nativeSources().filter(({ id }) => !apart.has(id))
  if (ownNative.length === 1 && ownNative[0]?.id === sourceId)
    throw new Failure('refused', 'That is your only Quenrix identity. Create another before removing it.')
  return takeOut(wallet, sourceId)
}

/** Like `removeSource`, but also takes out the only wallet. Use it for a wallet that was never in the wallet file. */
export function takeOut(wallet: MasterWallet, sourceId: string): () => void {
  const apart = wallet.apartSourceIds()
  const before = { sources: wallet.sources, settings: wallet.settings, shortfall: wallet.shortfall }
  wallet.contents.sources = wallet.sources.filter(({ id }) => id !== sourceId)
  const ofIts = [wallet.material, wallet.chainKeysKept, wallet.testPaths, wallet.books].map((kept) =>
    takeFrom<unknown>(kept, sourceId),
  )
  wallet.invalidateKeys()

  ofIts.push(takeOutHoldings(wallet, sourceId))
  wallet.shortfall = wallet.shortfall.filter((entry) => entry.sourceId !== sourceId)

  const { identitySourceId, ...settings } = wallet.settings
  const others = wallet.sources.filter(({ id }) => !apart.has(id))
  const next = (others.find(({ role }) => role === 'native') ?? others[0])?.id
  const identity = identitySourceId === sourceId ? next : identitySourceId
  wallet.contents.settings = {
    ...settings,
    ...(identity !== undefined && { identitySourceId: identity }),
    appSpendingSourceIds: settings.appSpendingSourceIds.filter((id) => id !== sourceId),
  }
  const left = wallet.settings
  wallet.snapshot()
  wallet.changed()

  return () => {
    const place = before.sources.findIndex(({ id }) => id === sourceId)
    wallet.contents.sources = wallet.sources.toSpliced(place, 0, ...before.sources.slice(place, place + 1))
    // Settings that were changed in the meantime stay.
    if (wallet.settings === left) wallet.contents.settings = before.settings
    for (const putBack of ofIts) putBack()
    wallet.invalidateKeys()

    wallet.shortfall = before.shortfall
    wallet.snapshot()
    wallet.changed()
  }
}

/** Removes an entry; the returned function puts it back. */
function takeFrom<Value>(kept: Map<string, Value>, key: string): () => void {
  const value = kept.get(key)
  kept.delete(key)
  return () => {
    if (value !== undefined) kept.set(key, value)
  }
}
