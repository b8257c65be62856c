/*
 * Lets callers use functions that take the wallet as first argument without passing it, as in
 * `wallet.confirmTwetchAccount(id)`. The functions reach one another through the wallet too:
 * `twetchStanding` gets the account from `wallet.twetchSyncAccount` and hands it to
 * `wallet.twetchChainSats`. What they share, such as a source's `twetch` notes, lies on the
 * wallet.
 */
import { method } from '../methods.ts'
import {
  notTheQuenrixWallet,
  twetchAccountAddresses,
  twetchAccountKey,
  twetchish,
  twetchReservedPaths,
} from './account-keys.ts'
import { addTwetch, lookupTwetchAccount } from './add-account.ts'
import { confirmTwetchAccount } from './confirm.ts'
import { twetchLinkProof } from './link-proof.ts'
import { checkTwetchTokens } from './listed-pieces.ts'
import { twetchMarketCollections } from './market-collections.ts'
import { pathInPhrase, watchTwetchKeys } from './reserved-keys.ts'
import {
  signMessageAsTwetchAccount,
  signMessageAsTwetchAccountKey,
  twetchAccountKeysFor,
  twetchAccountPublicKeys,
  twetchChainSats,
  twetchKeysFor,
  twetchSourceOf,
} from './signing.ts'
import { twetchStanding, twetchSyncAccount } from './standing.ts'
import { syncTwetch } from './sync.ts'
import { tellTwetch } from './tell-twetch.ts'
import { twetchWallets } from './wallets.ts'
import { sigilsAtNftAddress, watchTwetch } from './watch.ts'

/** Wallets of Twetch accounts. */
export class TwetchMethods {
  addTwetch = method(addTwetch)
  checkTwetchTokens = method(checkTwetchTokens)
  confirmTwetchAccount = method(confirmTwetchAccount)
  lookupTwetchAccount = method(lookupTwetchAccount)
  notTheQuenrixWallet = method(notTheQuenrixWallet)
  pathInPhrase = method(pathInPhrase)
  sigilsAtNftAddress = method(sigilsAtNftAddress)
  signMessageAsTwetchAccount = method(signMessageAsTwetchAccount)
  signMessageAsTwetchAccountKey = method(signMessageAsTwetchAccountKey)
  syncTwetch = method(syncTwetch)
  tellTwetch = method(tellTwetch)
  twetchAccountAddresses = method(twetchAccountAddresses)
  twetchAccountKey = method(twetchAccountKey)
  twetchAccountKeysFor = method(twetchAccountKeysFor)
  twetchAccountPublicKeys = method(twetchAccountPublicKeys)
  twetchChainSats = method(twetchChainSats)
  twetchish = method(twetchish)
  /**
   * Puts the account key first, and lists it once if it also holds the piece.
   */
  twetchKeysFor = method(twetchKeysFor)
  /**
   * Signs the time rounded down, so 1700000000.7 becomes 1700000000; checking a signature needs
   * the returned `t`.
   */
  twetchLinkProof = method(twetchLinkProof)
  twetchMarketCollections = method(twetchMarketCollections)
  twetchReservedPaths = method(twetchReservedPaths)
  twetchSourceOf = method(twetchSourceOf)
  /**
   * Allows a difference of 1,000 satoshis: a count of 100,000 matches 99,000 held, but not 98,999.
   * `inStep` is null when Twetch's count can't be had.
   */
  twetchStanding = method(twetchStanding)
  twetchSyncAccount = method(twetchSyncAccount)
  twetchWallets = method(twetchWallets)
  watchTwetch = method(watchTwetch)
  /**
   * Must invalidate the wallet's keys after replacing `source.keys`.
   */
  watchTwetchKeys = method(watchTwetchKeys)
}
