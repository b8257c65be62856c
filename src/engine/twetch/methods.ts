import { method } from '../methods.ts'
import {
  notTheQuenrixWallet,
  twetchAccountAddresses,
  twetchAccountKey,
  twetchish,
  twetchReservedPaths,
} from './account-keys.ts'
import { twetchMarketCollections } from './market-collections.ts'
import {
  signMessageAsTwetchAccount,
  twetchAccountKeysFor,
  twetchAccountPublicKeys,
  twetchChainSats,
  twetchKeysFor,
  twetchSourceOf,
} from './signing.ts'
import { tellTwetch } from './tell-twetch.ts'

/** Wallets of Twetch accounts. */
export class TwetchMethods {
  notTheQuenrixWallet = method(notTheQuenrixWallet)
  signMessageAsTwetchAccount = method(signMessageAsTwetchAccount)
  tellTwetch = method(tellTwetch)
  twetchAccountAddresses = method(twetchAccountAddresses)
  twetchAccountKey = method(twetchAccountKey)
  twetchAccountKeysFor = method(twetchAccountKeysFor)
  twetchAccountPublicKeys = method(twetchAccountPublicKeys)
  twetchChainSats = method(twetchChainSats)
  twetchish = method(twetchish)
  twetchKeysFor = method(twetchKeysFor)
  twetchMarketCollections = method(twetchMarketCollections)
  twetchReservedPaths = method(twetchReservedPaths)
  twetchSourceOf = method(twetchSourceOf)
}
