import type { TokenWallet } from '#chain/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { askedNow } from '#engine/payments/with-coins.ts'
import { runAndSave } from '../with-state.ts'

/**
 * Makes `sendToken(request)` out of a function that takes the wallet first. If the user switches to another wallet
 * during the payment, the wallet that was in front at the call still signs, pays and gets back what is left. The wallet
 * file is saved in the background.
 */
export const payingWith =
  <Args extends unknown[], Answer>(reason: string, pay: (wallet: TokenWallet, ...args: Args) => Promise<Answer>) =>
  (...args: Args): Promise<Answer> =>
    runAndSave(reason, (engine) => pay(asAsked(engine), ...args))

function asAsked(engine: MasterWallet): TokenWallet {
  const asked = askedNow(engine)
  const identity = engine.identityRootKey()
  return {
    identityRootKey: () => identity,
    identities: () => engine.identities(),
    sendToScripts: (outputs, options) => engine.sendToScripts(outputs, { ...options, asked }),
    sendOpen: (txid) => engine.sendOpen(txid),
    tokenAddresses: (tokenId) => engine.tokenAddresses(tokenId),
    freshCoinOutputs: (tokenId) => engine.freshCoinOutputs(tokenId),
    spentLatelyOutpoints: () => engine.spentLatelyOutpoints(),
    woc: engine.woc,
  }
}
