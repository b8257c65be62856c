// A wallet as the app gives it to its mail and payment clients: real keys, and payments from the faucet.
import { CompletedProtoWallet, PrivateKey, Transaction, type WalletInterface } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import type { World } from '../world.ts'

export interface TestWallet {
  wallet: WalletInterface
  identityKey: string
  address: string
  /** Satoshis of the payments it took in. */
  taken: number[]
  /** Satoshis of the payments it made. */
  paid: number[]
}

export function testWallet({ main }: Pick<World, 'main'>, key: Uint8Array): TestWallet {
  const publicKey = publicKeyOf(key)
  const taken: number[] = []
  const paid: number[] = []
  const wallet = Object.assign(new CompletedProtoWallet(new PrivateKey([...key])), {
    createAction: async ({ outputs = [] }: Parameters<WalletInterface['createAction']>[0]) => {
      const payments = outputs.map(({ lockingScript, satoshis }) => ({ script: fromHex(lockingScript), satoshis }))
      const { txid, raw } = main.pay(payments)
      paid.push(payments.reduce((sum, { satoshis }) => sum + satoshis, 0))
      return { txid, tx: Transaction.fromHex(toHex(raw)).toAtomicBEEF(true) }
    },
    internalizeAction: async ({ tx, outputs }: Parameters<WalletInterface['internalizeAction']>[0]) => {
      const transaction = Transaction.fromAtomicBEEF([...tx])
      for (const { outputIndex } of outputs) taken.push(transaction.outputs[outputIndex]?.satoshis ?? 0)
      return { accepted: true as const }
    },
  })
  return { wallet, identityKey: toHex(publicKey), address: addressOf(publicKey), taken, paid }
}
