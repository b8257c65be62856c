// Lists payments that are handed to the wallet, before the chain lists them.
import { addressOf, addressOfHash } from '#chain/keys/address.ts'
import { isPublicKey, publicKeyOf } from '#chain/keys/curve.ts'
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import { encodeBrc29Path } from '#chain/keys/key-paths.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { plainKeyOwnerOf } from '#chain/tx/locks.ts'
import { outputAt, type TxOutput, txidOf } from '#chain/tx/read.ts'
import { fromHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import { protect } from '../../holdings/protect.ts'
import { newCoin, takeIn } from '../../holdings/take-in.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { markHolds } from '../../reading/coin-holds.ts'

/** A payment to a key that the sender derived from the user's identity (BRC-29). */
interface DerivedPayment {
  /** Hex. */
  rawTx: string
  outputIndex: number
  /** Compressed public key, hex. */
  senderIdentityKey: string
  derivationPrefix: string
  derivationSuffix: string
}

/** Lists an output if it pays one of the wallet's keys; null if it does not. */
export async function registerOutputIfOurs(
  wallet: MasterWallet,
  rawTx: string,
  outputIndex: number,
): Promise<{ address: string; satoshis: number } | null> {
  const output = outputAt(rawTx, outputIndex)
  const owner = output && output.sats > 0 ? plainKeyOwnerOf(output.script) : null
  const key = owner === null ? undefined : wallet.lookupKey(addressOfHash(fromHex(owner)))
  if (!output || !key) return null
  listOutput(wallet, rawTx, outputIndex, output, key)
  return { address: key.address, satoshis: output.sats }
}

/** Lists a payment to a derived key, and remembers the key: nothing else leads to its money. */
export async function internalizePayment(
  wallet: MasterWallet,
  { rawTx, outputIndex, senderIdentityKey, derivationPrefix, derivationSuffix }: DerivedPayment,
): Promise<{ txid: string; satoshis: number; address: string }> {
  // A locked wallet is not saved any more, and the caller forgets a payment that was taken.
  ensureOpen(wallet)
  const source = wallet.identitySource()
  if (!source) throw new Failure('not-found', 'This wallet has no Quenrix identity to receive into.')
  const material = wallet.material.get(source.id)
  if (!material) throw new Failure('not-found', 'No key material loaded for the identity wallet.')
  if (!/^0[23][0-9a-f]{64}$/i.test(senderIdentityKey) || !isPublicKey(fromHex(senderIdentityKey)))
    throw new Failure('invalid', 'The sender identity key is not a compressed public key.')
  const output = outputAt(rawTx, outputIndex)
  if (!output) throw new Failure('invalid', `Output ${outputIndex} does not exist in that transaction.`)

  const path = encodeBrc29Path(senderIdentityKey.toLowerCase(), derivationPrefix, derivationSuffix)
  const address = addressOf(publicKeyOf(privateKeyForPath(material, path)))
  if (addressOfP2pkh(fromHex(output.script)) !== address)
    throw new Failure('refused', 'That output is not locked to the key those derivation values produce.')
  if (output.sats <= 0) throw new Failure('refused', 'That output carries no satoshis.')

  const known = source.keys.find((key) => key.address === address)
  const key: KeyEntry = known ?? { address, path, templateId: 'brc29', sourceId: source.id, compressed: true }
  if (!known) {
    source.keys = [...source.keys, key]
    // Update the address book soon, as the user's other devices can't find this money in any other way.
    wallet.bookSoon(1_000)
    wallet.invalidateKeys()
  }
  return { txid: listOutput(wallet, rawTx, outputIndex, output, key), satoshis: output.sats, address }
}

/** Adds the output to the coins, unless it is listed or was already spent; returns its txid. */
function listOutput(wallet: MasterWallet, rawTx: string, vout: number, output: TxOutput, key: KeyEntry): string {
  const txid = txidOf(rawTx)
  wallet.woc.keepTx(txid, rawTx, true)
  const outpoint = outpointOf({ txid, vout })
  const isListed = wallet.utxos.some((coin) => coin.txid === txid && coin.vout === vout)
  if (!isListed && !wallet.spentLatelyOutpoints().has(outpoint)) {
    const coin = { ...newCoin(key, { txid, vout, satoshis: output.sats }), compressed: key.compressed !== false }
    // A script that holds more than its lock carries an inscription or the like: never spend it as money.
    const isPlain = addressOfP2pkh(fromHex(output.script)) !== null
    if (!isPlain) protect(wallet, [outpoint])
    takeIn(wallet, [isPlain ? { ...coin, standard: true } : markHolds(coin, 'ordinal')])
  }
  wallet.snapshot()
  wallet.changed()
  return txid
}
