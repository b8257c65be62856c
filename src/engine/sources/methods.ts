/*
 * Gathers the wallet functions into one class, so that other code calls them on the wallet itself.
 * The functions take a `MasterWallet` first and callers leave it out: `rememberDerivedKey(wallet,
 * protocolID, …)` is called as `wallet.rememberDerivedKey(protocolID, …)`. The class adds no logic
 * or state of its own; what the functions share lies in the wallet. They also reach each other
 * this way, as when `markAsQuenrix` calls `wallet.invalidateKeys()` and then
 * `wallet.ensureIdentityKeys()`, so a renamed field breaks callers inside these modules too.
 */
import { method } from '../methods.ts'
import { firstWalk } from './adding/first-walk.ts'
import { addSourcesFrom } from './adding/from-file.ts'
import { addMnemonic } from './adding/phrase.ts'
import { addTripcode, addWif, appendWif } from './adding/private-keys.ts'
import { addWatch } from './adding/watch.ts'
import { addYours } from './adding/yours.ts'
import { apartAddresses, apartKeys, apartSourceIds, keptOffThePocket } from './apart.ts'
import { backupFile, restoreBackup } from './backups/files.ts'
import { backupKeys, backupWords } from './backups/texts.ts'
import { deepScan } from './finding/deep-scan.ts'
import { adoptPath, locateAddress } from './finding/locate.ts'
import { rescan } from './finding/rescan.ts'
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
import { advertiseMailboxDaily, chainForProof } from './mailbox.ts'
import { createNativeWallet, createPocket, markAsQuenrix } from './native.ts'
import { rememberDerivedKey } from './received/derived-keys.ts'
import { internalizePayment, registerOutputIfOurs } from './received/payments.ts'
import { removeSource, takeOut } from './remove.ts'
import { probeQuenrixPhrase, probeYoursIn, probeYoursPhrase } from './restoring/probes.ts'
import { restoreFirst, restoreFirstFromTwetch, restoreFirstFromYours } from './restoring/restore-first.ts'
import { addYoursFrom, yoursHidden } from './restoring/yours-inside.ts'

/** The wallets inside the app, their keys, and who the user is. */
export class SourceMethods {
  addMnemonic = method(addMnemonic)
  addSourcesFrom = method(addSourcesFrom)
  addTripcode = method(addTripcode)
  addWatch = method(addWatch)
  addWif = method(addWif)
  addYours = method(addYours)
  addYoursFrom = method(addYoursFrom)
  adoptPath = method(adoptPath)
  advertiseMailboxDaily = method(advertiseMailboxDaily)
  allAddresses = method(allAddresses)
  apartAddresses = method(apartAddresses)
  apartKeys = method(apartKeys)
  apartSourceIds = method(apartSourceIds)
  appendWif = method(appendWif)
  appSpendingSourceIds = method(appSpendingSourceIds)
  backupFile = method(backupFile)
  backupKeys = method(backupKeys)
  backupSources = method(backupSources)
  backupWords = method(backupWords)
  chainForProof = method(chainForProof)
  createNativeWallet = method(createNativeWallet)
  /**
   * Sets `keepApart` on the new wallet and, unlike `createNativeWallet`, does not write the
   * identity into the settings itself.
   */
  createPocket = method(createPocket)
  deepScan = method(deepScan)
  deliveredTo = method(deliveredTo)
  ensureIdentityKeys = method(ensureIdentityKeys)
  firstWalk = method(firstWalk)
  identities = method(identities)
  identityAddressOf = method(identityAddressOf)
  identityRootKey = method(identityRootKey)
  identitySource = method(identitySource)
  importedSources = method(importedSources)
  /**
   * Throws where `registerOutputIfOurs` returns null, because the caller forgets a payment once it
   * was taken.
   */
  internalizePayment = method(internalizePayment)
  invalidateKeys = method(invalidateKeys)
  keptOffThePocket = method(keptOffThePocket)
  locateAddress = method(locateAddress)
  lookupKey = method(lookupKey)
  /**
   * Checks everything before it changes the source, so a refused wallet keeps its role and path.
   */
  markAsQuenrix = method(markAsQuenrix)
  nativeSources = method(nativeSources)
  payingSourceIds = method(payingSourceIds)
  probeQuenrixPhrase = method(probeQuenrixPhrase)
  /**
   * When `already` is true, `used` is false only because the chain was not asked, so look at
   * `already` first.
   */
  probeYoursIn = method(probeYoursIn)
  probeYoursPhrase = method(probeYoursPhrase)
  /**
   * A result other than null means that the output pays a key of the wallet, not that a coin was
   * added: a listed or spent one gives the same answer.
   */
  registerOutputIfOurs = method(registerOutputIfOurs)
  rememberDerivedKey = method(rememberDerivedKey)
  /**
   * Checks that another native wallet remains outside those kept apart, then leaves the work to
   * `takeOut`. Keep the returned function until the change is saved, as it holds what is needed to
   * undo it.
   */
  removeSource = method(removeSource)
  renameSource = method(renameSource)
  rescan = method(rescan)
  restoreBackup = method(restoreBackup)
  restoreFirst = method(restoreFirst)
  restoreFirstFromTwetch = method(restoreFirstFromTwetch)
  restoreFirstFromYours = method(restoreFirstFromYours)
  setAppSpendingSources = method(setAppSpendingSources)
  setIdentitySource = method(setIdentitySource)
  /**
   * Skips the check for the only wallet, so the settings can end up without an `identitySourceId`.
   */
  takeOut = method(takeOut)
  watchedSourceIds = method(watchedSourceIds)
  yoursHidden = method(yoursHidden)
}
