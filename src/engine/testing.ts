// Small holdings for the engine's tests.
import type { Coin, Piece } from '#common/types/wallet.ts'
import { MasterWallet } from './master-wallet.ts'

/** The phrase of the published test vectors. */
export const PHRASE = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'

/** A wallet with one phrase, and the id of that. */
export async function phraseWallet(phrase = PHRASE): Promise<{ wallet: MasterWallet; id: string }> {
  const wallet = new MasterWallet(null)
  // A given phrase, unlike a newly made one, yields the same keys on every run.
  const { source } = await wallet.createNativeWallet('Quenrix', phrase)
  return { wallet, id: source.id }
}

/**
 * Hexadecimal, padded to the 64 digits of a transaction id: 10 gives 63 zeros and an "a".
 * Different numbers give different ids.
 */
export const txid = (n: number): string => n.toString(16).padStart(64, '0')

/**
 * `part` is spread last, so its fields win over the defaults.
 */
export const coin = (n: number, part: Partial<Coin> = {}): Coin => ({
  txid: txid(n),
  vout: 0,
  satoshis: 1_000,
  address: `address ${n}`,
  path: 'm/0/0',
  sourceId: 'a',
  standard: true,
  ...part,
})

/**
 * Outpoint, id and origin are all built from `n`. Overriding `txid` alone leaves the other two on
 * the old id, so change them together.
 */
export const piece = (n: number, part: Partial<Piece> = {}): Piece => ({
  outpoint: `${txid(n)}_0`,
  txid: txid(n),
  vout: 0,
  satoshis: 1,
  address: 'address',
  sourceId: 'a',
  origin: `${txid(n)}_0`,
  contentType: 'image/png',
  size: 1,
  name: null,
  description: null,
  collectionId: null,
  collectionName: null,
  mintNumber: null,
  rank: null,
  attributes: [],
  map: null,
  contentUrl: '',
  contentUrls: [],
  ...part,
})
