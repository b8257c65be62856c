/*
 * Binds the functions of accounts.ts to a class, so that code can call `wallet.chainSend(...)`
 * while each function takes the wallet as its first argument.
 */
import { method } from '../methods.ts'
import {
  chainAccounts,
  chainAddressProof,
  chainBalances,
  chainKeysOfActive,
  chainPreview,
  chainSend,
  prepareChains,
} from './accounts.ts'

/** Accounts on other chains. */
export class ChainMethods {
  chainAccounts = method(chainAccounts)
  chainAddressProof = method(chainAddressProof)
  chainBalances = method(chainBalances)
  chainKeysOfActive = method(chainKeysOfActive)
  prepareChains = method(prepareChains)
  chainPreview = method(chainPreview)
  chainSend = method(chainSend)
}
