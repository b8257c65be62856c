import { method } from '../methods.ts'
import { findTestCoins, testChain, testCoins, testWalk, testWallets } from './coins.ts'
import { sendTestCoins } from './send.ts'

/** Test coins that lie at the keys of imported wallets. */
export class TestNetworkMethods {
  findTestCoins = method(findTestCoins)
  sendTestCoins = method(sendTestCoins)
  testChain = method(testChain)
  testCoins = method(testCoins)
  testWalk = method(testWalk)
  testWallets = method(testWallets)
}
