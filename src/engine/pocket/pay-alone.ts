// Payments of the posting pocket: no other wallet's coin may be in the same transaction.
import type { OwnedInput, TokenWallet } from '#chain/wallet.ts'
import type { Bytes } from '#common/bytes.ts'
import { codeOf, Failure } from '#common/errors.ts'
import type { ScriptOutput, ScriptPayment } from '#common/types/payments.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Returns the error or, if coins fell short, one that says how the pocket gets money. */
export const shortOfPocketMoney = (error: unknown): unknown =>
  codeOf(error) === 'short-of-coins'
    ? new Failure(
        'refused',
        'The pocket has no BSV to pay the network fee of moving this. Send it a few hundred sats (its address is on its card), then move it again.',
        { cause: error },
      )
    : error

async function payAlone(
  wallet: MasterWallet,
  pocketId: string,
  outputs: readonly ScriptOutput[],
  inputs: readonly OwnedInput[],
): Promise<ScriptPayment> {
  const ids = [pocketId]
  const { reference, fee } = await wallet
    .prepareToScripts(outputs, { fromSourceIds: ids, inputSourceIds: ids, inputs, untilSent: true })
    .catch((error) => {
      throw shortOfPocketMoney(error)
    })
  const entry = wallet.prepared.get(reference)
  const isAlone =
    entry?.chosen.every(({ sourceId }) => sourceId === pocketId) &&
    wallet.lookupKey(entry.change.address)?.sourceId === pocketId
  try {
    if (!isAlone)
      throw new Failure('refused', "Refusing to send: this would have put another wallet's coins beside the pocket's.")
    return { ...(await wallet.commitPrepared(reference)), fee, broadcast: true, reference }
  } finally {
    wallet.discardPrepared(reference)
  }
}

/** Returns the pocket in the form of a separate wallet, which token payments expect. */
export const pocketAsWallet = (wallet: MasterWallet, pocketId: string, identity: Bytes): TokenWallet => ({
  identityRootKey: () => identity,
  identities: () => [],
  sendToScripts: (outputs, { inputs = [] } = {}) => payAlone(wallet, pocketId, outputs, inputs),
  sendOpen: (txid) => wallet.sendOpen(txid),
  tokenAddresses: (tokenId) => [
    ...new Set(
      wallet.tokens.filter(({ id, sourceId }) => id === tokenId && sourceId === pocketId).map(({ address }) => address),
    ),
  ],
  freshCoinOutputs: () => [],
  spentLatelyOutpoints: () => wallet.spentLatelyOutpoints(),
  woc: wallet.woc,
})
