// The faucet's key and its payments. The key is public: these coins are worth nothing.
import { LockingScript, Transaction } from '@bsv/sdk'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '#chain/scripts/sign-input.ts'
import { utf8 } from '#common/bytes.ts'
import { hash160, sha256 } from '#common/hashes.ts'
import type { Output, Payment } from './records.ts'

const KEY = sha256(utf8('the local network pays whoever asks'))
const PUBLIC_KEY = publicKeyOf(KEY)

export const FAUCET_LOCK = p2pkhOfHash(hash160(PUBLIC_KEY))

/** What an input of the faucet adds to a transaction, signature included. */
const INPUT_BYTES = 149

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
  transaction.addOutput({ satoshis: held - paid, lockingScript: LockingScript.fromBinary(FAUCET_LOCK) })
  coins.forEach(({ satoshis }, at) => {
    const preimage = inputPreimage(transaction, at, { satoshis, subscript: FAUCET_LOCK }, SCOPE.ALL)
    const input = transaction.inputs[at]
    if (input) input.unlockingScript = unlockingScript(signPreimage(KEY, preimage, SCOPE.ALL), PUBLIC_KEY)
  })
  return transaction
}
