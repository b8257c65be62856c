import { outpointOf } from '#chain/payments/spendable.ts'
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { letGo } from '../payments/spent.ts'

/** Takes a wallet out of the app, with all that was listed for it; never the user's only one. */
export function removeSource(wallet: MasterWallet, sourceId: string): void {
  const apart = wallet.apartSourceIds()
  const ownNative = wallet.nativeSources().filter(({ id }) => !apart.has(id))
  if (ownNative.length === 1 && ownNative[0]?.id === sourceId)
    throw new Failure('refused', 'That is your only Quenrix identity. Create another before removing it.')
  takeOut(wallet, sourceId)
}

/** The same for a wallet that never was in the wallet file, whatever else is there. */
export function takeOut(wallet: MasterWallet, sourceId: string): void {
  const apart = wallet.apartSourceIds()
  wallet.contents.sources = wallet.sources.filter(({ id }) => id !== sourceId)
  for (const kept of [wallet.material, wallet.chainKeysKept, wallet.testPaths, wallet.books]) kept.delete(sourceId)
  wallet.invalidateKeys()

  const stays = (item: { sourceId: string }) => item.sourceId !== sourceId
  // Another wallet may hold the same addresses: the next read lists their coins there.
  letGo(wallet, new Set(wallet.utxos.filter((coin) => !stays(coin)).map(outpointOf)))
  wallet.ordinals = wallet.ordinals.filter(stays)
  wallet.tokens = wallet.tokens.filter(stays)
  wallet.unknown = wallet.unknown.filter(stays)
  wallet.sigils = wallet.sigils.filter(stays)
  wallet.shortfall = wallet.shortfall.filter(stays)
  for (const [address, locks] of wallet.held) if (!locks.every(stays)) wallet.held.delete(address)

  const { identitySourceId, ...settings } = wallet.settings
  const others = wallet.sources.filter(({ id }) => !apart.has(id))
  const next = (others.find(({ role }) => role === 'native') ?? others[0])?.id
  const identity = identitySourceId === sourceId ? next : identitySourceId
  wallet.contents.settings = {
    ...settings,
    ...(identity !== undefined && { identitySourceId: identity }),
    appSpendingSourceIds: settings.appSpendingSourceIds.filter((id) => id !== sourceId),
  }
  wallet.snapshot()
  wallet.changed()
}
