import { method } from '../methods.ts'
import { apartAddresses, apartKeys, apartSourceIds, keptOffThePocket } from './apart.ts'
import {
  appSpendingSourceIds,
  deliveredTo,
  identities,
  identityRootKey,
  identitySource,
  payingSourceIds,
  setAppSpendingSources,
  setIdentitySource,
} from './identity.ts'
import { ensureIdentityKeys } from './identity-keys.ts'
import { allAddresses, invalidateKeys, lookupKey } from './key-index.ts'
import { identityAddressOf } from './keys.ts'
import { backupSources, importedSources, nativeSources, renameSource, watchedSourceIds } from './list.ts'
import { createNativeWallet } from './native.ts'
import { probeQuenrixPhrase, probeYoursPhrase } from './probes.ts'
import { restoreFirst } from './restore-first.ts'

/** The wallets inside the app, their keys, and who the user is. */
export class SourceMethods {
  allAddresses = method(allAddresses)
  apartAddresses = method(apartAddresses)
  apartKeys = method(apartKeys)
  apartSourceIds = method(apartSourceIds)
  appSpendingSourceIds = method(appSpendingSourceIds)
  backupSources = method(backupSources)
  createNativeWallet = method(createNativeWallet)
  deliveredTo = method(deliveredTo)
  ensureIdentityKeys = method(ensureIdentityKeys)
  identities = method(identities)
  identityAddressOf = method(identityAddressOf)
  identityRootKey = method(identityRootKey)
  identitySource = method(identitySource)
  importedSources = method(importedSources)
  invalidateKeys = method(invalidateKeys)
  keptOffThePocket = method(keptOffThePocket)
  lookupKey = method(lookupKey)
  nativeSources = method(nativeSources)
  payingSourceIds = method(payingSourceIds)
  probeQuenrixPhrase = method(probeQuenrixPhrase)
  probeYoursPhrase = method(probeYoursPhrase)
  renameSource = method(renameSource)
  restoreFirst = method(restoreFirst)
  setAppSpendingSources = method(setAppSpendingSources)
  setIdentitySource = method(setIdentitySource)
  watchedSourceIds = method(watchedSourceIds)
}
