// Which wallet the user is on: it signs records, owns the identity address and pays.
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { findSource } from './list.ts'

/**
 * The wallet the user is on: the one they chose, else the first of the app's own, else the first with an identity key.
 */
export function identitySource(wallet: MasterWallet): WalletSource | null {
  const able = ableToBe(wallet)
  const chosen = wallet.settings.identitySourceId
  return able.find(({ id }) => id === chosen) ?? able.find(({ role }) => role === 'native') ?? able[0] ?? null
}

/** Every wallet the user could be on. */
export function identities(wallet: MasterWallet): Identity[] {
  const active = wallet.identitySource()
  return ableToBe(wallet).flatMap(({ id, label }) => {
    const identityAddress = wallet.identityAddressOf(id)
    return identityAddress ? [{ sourceId: id, label, identityAddress, active: id === active?.id }] : []
  })
}

function ableToBe(wallet: MasterWallet): WalletSource[] {
  const apart = wallet.apartSourceIds()
  return wallet.sources.filter(({ id }) => wallet.material.get(id)?.identity && !apart.has(id))
}

/** The private key at the root of every app key and signature. */
export function identityRootKey(wallet: MasterWallet): Bytes {
  const source = wallet.identitySource()
  if (!source)
    throw new Failure('not-found', 'This wallet has no Quenrix identity yet. Create one to connect applications.')
  const identity = wallet.material.get(source.id)?.identity
  if (!identity) throw new Failure('not-found', 'No key material loaded for the identity wallet.')
  return identity
}

/** Changes the wallet the user is on; apps then spend from it alone. */
export function setIdentitySource(wallet: MasterWallet, sourceId: string): void {
  const source = findSource(wallet, sourceId)
  if (!wallet.material.get(sourceId)?.identity) throw new Failure('invalid', `"${source.label}" has no identity key.`)
  if (wallet.apartSourceIds().has(sourceId))
    throw new Failure(
      'invalid',
      'The posting pocket pays for posts and nothing else, so it cannot be the wallet you are on.',
    )
  changeSettings(wallet, { identitySourceId: sourceId, appSpendingSourceIds: [sourceId] })
}

/** Chooses the wallets that apps may spend from; unknown ids are left out. */
export function setAppSpendingSources(wallet: MasterWallet, sourceIds: readonly string[]): void {
  const known = new Set(wallet.sources.map(({ id }) => id))
  changeSettings(wallet, { appSpendingSourceIds: sourceIds.filter((id) => known.has(id)) })
}

/** The wallets that apps may spend from: those chosen, else the one the user is on. */
export function appSpendingSourceIds(wallet: MasterWallet): string[] {
  const chosen = wallet.settings.appSpendingSourceIds
  if (chosen.length > 0) return chosen
  const identity = wallet.identitySource()
  return identity ? [identity.id] : []
}

/** The wallets that pay when a payment names none; null lets every wallet pay. */
export function payingSourceIds(wallet: MasterWallet): string[] | null {
  if (wallet.settings.spendFromAllWallets === true) return null
  const identity = wallet.identitySource()
  return identity ? [identity.id] : null
}

/** Whether payments are expected at a wallet, so that its addresses are looked at often. */
export const deliveredTo = (
  wallet: MasterWallet,
  source: WalletSource,
  identitySourceId = wallet.identitySource()?.id,
): boolean =>
  source.role === 'native' ||
  ['quenrix', 'yours', 'tripcode'].includes(source.origin ?? '') ||
  source.id === identitySourceId

function changeSettings(wallet: MasterWallet, changes: Partial<MasterWallet['settings']>): void {
  wallet.contents.settings = { ...wallet.settings, ...changes }
}
