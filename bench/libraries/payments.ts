// A payment of 250 coins, from their raw transactions to its signed hex, compared with the BSV library doing the same.
import { P2PKH, PrivateKey, SatoshisPerKilobyte, Transaction } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { buildTransaction } from '#chain/payments/build.ts'
import { txidOf } from '#chain/tx/read.ts'

/**
 * Makes 250 parent transactions once, when the module loads, and lets both sides spend their first
 * outputs in the same order. One key owns all coins and also gets the payment and the change.
 * Since the whole hex is compared, the fee, the order of the outputs and every signature must
 * agree.
 */
const COINS = 250
const PAID = 5_000

const key = new Uint8Array(32).fill(9)
const address = addressOf(publicKeyOf(key))
const lock = new P2PKH().lock(address)

/**
 * The amounts run from 1,000 to 1,249 satoshis, 281,125 in all. Each parent differs from the
 * others, so each has its own txid and its own entry in `raws`.
 */
const parents = Array.from({ length: COINS }, (_, i) => {
  const rawTx = new Transaction(1, [], [{ satoshis: 1_000 + i, lockingScript: lock }], i).toHex()
  return { txid: txidOf(rawTx), rawTx, satoshis: 1_000 + i }
})
const raws = new Map(parents.map(({ txid, rawTx }) => [txid, rawTx]))
const chosen = parents.map(({ txid, satoshis }) => ({ txid, vout: 0, satoshis, address, path: 'm', sourceId: 'a' }))

async function ours(): Promise<string> {
  const payment = await buildTransaction({
    selection: { chosen, total: 0, estimatedFee: 0 },
    woc: { rawTx: async (txid) => raws.get(txid) ?? '', rawTxsBulk: async () => {} },
    to: address,
    satoshis: PAID,
    changeAddress: address,
    keyFor: () => key,
  })
  return payment.toHex()
}

async function theirs(): Promise<string> {
  const payment = new Transaction()
  for (const { rawTx } of parents)
    payment.addInput({
      sourceTransaction: Transaction.fromHex(rawTx),
      sourceOutputIndex: 0,
      unlockingScriptTemplate: new P2PKH().unlock(new PrivateKey([...key])),
    })
  payment.addOutput({ satoshis: PAID, lockingScript: lock })
  payment.addOutput({ lockingScript: lock, change: true })
  // The fee settles the amount of the change output, and the signatures cover that amount, so
  // signing has to come last.
  await payment.fee(new SatoshisPerKilobyte(100))
  await payment.sign()
  return payment.toHex()
}

/** Both must give the same bytes; ours at least ten times as fast. */
export const signing250Coins = { name: 'building and signing a payment of 250 coins', atLeast: 10, ours, theirs }
