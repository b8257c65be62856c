// The faucet's key and its payments. The key is public: these coins are worth nothing.
import { LockingScript, P2PKH, PrivateKey, Transaction, TransactionSignature, UnlockingScript } from '@bsv/sdk'
import { utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import type { Output, Payment } from './records.ts'

const key = new PrivateKey([...sha256(utf8('the local network pays whoever asks'))])
const publicKey = key.toPublicKey()
const lock = new P2PKH().lock(publicKey.toHash() as number[])

export const FAUCET_LOCK = lock.toUint8Array()

/** What an input of the faucet adds to a transaction, signature included. */
const INPUT_BYTES = 149
const ALL = TransactionSignature.SIGHASH_ALL | TransactionSignature.SIGHASH_FORKID

/** A signed transaction that makes these payments from the faucet's coins; the change is its last output. */
export function payFrom(coins: readonly Output[], payments: readonly Payment[], feePerKb: number): Transaction {
  const transaction = new Transaction(
    1,
    coins.map((coin) => ({ sourceTXID: coin.tx.txid, sourceOutputIndex: coin.vout, sequence: 0xffffffff })),
    payments.map(({ script, satoshis }) => ({ satoshis, lockingScript: LockingScript.fromBinary(script) })),
  )
  const bytes = payments.reduce((sum, { script }) => sum + script.length + 13, 60) + coins.length * INPUT_BYTES
  const paid = payments.reduce((sum, { satoshis }) => sum + satoshis, Math.ceil((bytes * feePerKb) / 1000))
  const held = coins.reduce((sum, { satoshis }) => sum + satoshis, 0)
  transaction.addOutput({ satoshis: held - paid, lockingScript: lock })
  const signed = coins.map((coin, inputIndex) => {
    const preimage = TransactionSignature.formatBytes({
      sourceTXID: coin.tx.txid,
      sourceOutputIndex: coin.vout,
      sourceSatoshis: coin.satoshis,
      transactionVersion: 1,
      allInputs: transaction.inputs,
      otherInputs: [],
      outputs: transaction.outputs,
      inputIndex,
      subscript: lock,
      inputSequence: 0xffffffff,
      lockTime: 0,
      scope: ALL,
    })
    const { r, s } = key.sign([...sha256(preimage)])
    return new TransactionSignature(r, s, ALL).toChecksigFormat()
  })
  const ownKey = publicKey.encode(true) as number[]
  transaction.inputs.forEach((input, i) => {
    const signature = signed[i] ?? []
    input.unlockingScript = UnlockingScript.fromBinary([signature.length, ...signature, ownKey.length, ...ownKey])
  })
  return transaction
}
