// What the clients for mail and payments need from the app's own wallet, which keeps the keys.
import type { CreateActionArgs, CreateActionResult, WalletInterface } from '@bsv/sdk'
import { IDENTITY_KEY_ID, IDENTITY_PROTOCOL, type RecordSigner } from '#chain/scripts/signed-record.ts'

/** The part of the wallet that only uses keys, and moves no money. */
export type KeyWallet = Pick<
  WalletInterface,
  'getPublicKey' | 'createSignature' | 'verifySignature' | 'encrypt' | 'decrypt' | 'createHmac' | 'verifyHmac'
>

/** The wallet, for the clients that pay people. */
export interface ClientWallet extends WalletInterface {
  /**
   * `onSigned` gets the txid before the miners hear of the payment, or later if an earlier try had already reached
   * them. Use it to note what must not be lost if the app is closed halfway. Set `mustBeNew` if two payments may have
   * the same outputs: one that the user has already made with another phone is then refused.
   */
  createAction(
    args: CreateActionArgs & { onSigned?: (txid: string) => void; mustBeNew?: boolean },
  ): Promise<CreateActionResult>
}

export const identityKeyOf = async (wallet: Pick<KeyWallet, 'getPublicKey'>): Promise<string> =>
  (await wallet.getPublicKey({ identityKey: true })).publicKey

/** Signs records as the wallet's identity. */
export const signerOfWallet = (wallet: Pick<KeyWallet, 'getPublicKey' | 'createSignature'>): RecordSigner => ({
  identityPublicKey: () => identityKeyOf(wallet),
  sign: async (data) => {
    const { signature } = await wallet.createSignature({
      data: [...data],
      protocolID: [IDENTITY_PROTOCOL[0] as 0, IDENTITY_PROTOCOL[1]],
      keyID: IDENTITY_KEY_ID,
      counterparty: 'anyone',
    })
    return Uint8Array.from(signature)
  },
})
