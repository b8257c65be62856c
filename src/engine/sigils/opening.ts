// What it takes to open a version-1 Sigil, besides its owner's key: the name or id of its collection. The lock only has
// the hash of that.
import { nameByHash, preimageFor, pushByHash } from '#chain/sigils/preimages.ts'
import type { SigilMetadata } from '#chain/sigils/script.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { Failure } from '#common/errors.ts'
import type { MasterWallet } from '../master-wallet.ts'

const OTHERS_READ_MAX = 6

/**
 * Finds the bytes that open the Sigils of a collection; throws if nothing shows them. `rawTx` is the transaction that
 * holds the Sigil, and `hints` are hex texts that may be those bytes.
 */
export async function sigilOpening(
  wallet: MasterWallet,
  collectionHash: string,
  rawTx: string | null,
  metadata: SigilMetadata,
  hints: readonly string[] = [],
): Promise<Uint8Array> {
  const hash = collectionHash.toLowerCase()
  const amongTexts = (texts: readonly (string | undefined)[]): Uint8Array | null =>
    texts.map((text) => (text ? preimageFor(text, hash) : null)).find((bytes) => bytes !== null) ?? null
  const alike = wallet.sigils.filter(({ version, issuerPubKey }) => version === 1 && issuerPubKey === hash)

  const found =
    amongTexts(hints) ??
    nameByHash(metadata, hash) ??
    (rawTx ? pushByHash(readTxHex(rawTx), hash) : null) ??
    wallet.sigilKeys.get(hash) ??
    amongTexts(alike.map(({ collectionId }) => collectionId)) ??
    (await inTransactions(
      wallet,
      alike.map(({ txid }) => txid),
      rawTx,
      hash,
    )) ??
    (await atTheMarket(wallet, hash))
  if (!found)
    throw new Failure(
      'not-found',
      "That Sigil's collection id is nowhere this wallet can see: the transaction that brought it here does not show it " +
        '(it may never have moved since it was made), and no other of its collection here does. ' +
        'An app that knows it can give it with the input.',
    )
  wallet.sigilKeys.set(hash, found)
  return found
}

/**
 * Looks into the transactions that brought other Sigils of the collection here: their senders had to reveal its name or
 * id.
 */
async function inTransactions(
  { woc }: MasterWallet,
  txids: readonly string[],
  without: string | null,
  hash: string,
): Promise<Uint8Array | null> {
  for (const txid of [...new Set(txids)].slice(0, OTHERS_READ_MAX)) {
    const hex = await woc.rawTx(txid, 'now').catch(() => null)
    const found = hex && hex !== without ? pushByHash(readTxHex(hex), hash) : null
    if (found) return found
  }
  return null
}

async function atTheMarket(wallet: MasterWallet, hash: string): Promise<Uint8Array | null> {
  const collections = await wallet.twetchMarketCollections().catch(() => [])
  const collection = collections.find(({ lock }) => lock === hash)
  return collection ? preimageFor(collection.id, hash) : null
}
