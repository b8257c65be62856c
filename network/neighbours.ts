// What the network's own people do: they sign records and sell pieces.
import { setImmediate } from 'node:timers/promises'
import { P2PKH, PrivateKey, Script, Transaction } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { ordLockScript } from '#chain/scripts/listings/ordlock-v1.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import type { Payment } from './ledger/records.ts'
import type { World } from './world.ts'

/** The key of the person with this name, who is the same in every app. */
export const neighbourKey = (name: string): Uint8Array => sha256(utf8(`${name} next door`))

interface Said extends Readonly<Record<string, unknown>> {
  p: string
}

/** An output with a record that is signed with somebody's key. Its time is now, unless the record has a `t`. */
async function signedOutput(key: Uint8Array, record: Said): Promise<Payment> {
  // Lets the network answer its callers in between: many records may follow each other.
  await setImmediate()
  const signed = await signRecord(signerOf(key), { t: unixNow(), ...record })
  return { script: fromHex(recordScript(record.p, signed)), satoshis: 0 }
}

/** Signs a record with somebody's key and puts it on chain, together with payments for it; returns the txid. */
export const writeRecord = async (
  { main }: Pick<World, 'main'>,
  key: Uint8Array,
  record: Said,
  ...paid: readonly Payment[]
): Promise<string> => main.pay([await signedOutput(key, record), ...paid]).txid

/** Puts records of several people on chain in one transaction, which costs the network no more than one record. */
export async function writeTogether(
  { main }: Pick<World, 'main'>,
  records: readonly (readonly [key: Uint8Array, record: Said])[],
): Promise<void> {
  main.pay(await Promise.all(records.map(([key, record]) => signedOutput(key, record))))
}

/** Puts a piece up for sale. It has to be the first output of its transaction. */
export async function sellPiece({ main }: World, key: Uint8Array, outpoint: string, price: number): Promise<void> {
  const owner = addressOf(publicKeyOf(key))
  const [txid = ''] = outpoint.split('_')
  const sale = new Transaction()
  for (const { raw } of [main.tx(txid), main.pay(owner, 10_000)].flatMap((tx) => tx ?? []))
    sale.addInput({
      sourceTransaction: Transaction.fromBinary([...raw]),
      sourceOutputIndex: 0,
      unlockingScriptTemplate: new P2PKH().unlock(new PrivateKey([...key])),
    })
  sale.addOutput({ satoshis: 1, lockingScript: Script.fromHex(toHex(ordLockScript(owner, owner, price))) })
  await sale.sign()
  main.accept(sale.toUint8Array())
}
