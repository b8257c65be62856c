// Seals texts for two people, or for the wallet alone (BRC-2). Makes tags that nobody else can work out.
import type { WalletInterface } from '@bsv/sdk'
import { type Bytes, fromBase64, fromUtf8, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'

/** The wallet that apps see, or the library's `ProtoWallet` with a key at hand. */
export type SealingWallet = Pick<WalletInterface, 'encrypt' | 'decrypt' | 'createHmac'>

/** Which key seals: `counterparty` is a public key in hex, or "self". */
export interface SealKey {
  protocolID: [2, string]
  keyID: string
  counterparty: string
}

const TAG_LENGTH = 40

/** Throws `tooLong` if there are more than `most` bytes. */
export function mustFit(bytes: Bytes, most = Number.POSITIVE_INFINITY, tooLong = ''): Bytes {
  if (bytes.length > most) throw new Failure('invalid', tooLong)
  return bytes
}

/** Returns Base64. Throws `tooLong` if the text has more than `most` bytes. */
export async function sealText(
  wallet: SealingWallet,
  key: SealKey,
  text: string,
  most?: number,
  tooLong?: string,
): Promise<string> {
  const plaintext = mustFit(utf8(text), most, tooLong)
  const { ciphertext } = await wallet.encrypt({ ...key, plaintext: [...plaintext] })
  return toBase64(Uint8Array.from(ciphertext))
}

export async function openText(wallet: SealingWallet, key: SealKey, box: string): Promise<string> {
  const { plaintext } = await wallet.decrypt({ ...key, ciphertext: [...fromBase64(box)] })
  return fromUtf8(Uint8Array.from(plaintext))
}

export async function hmacOf(wallet: SealingWallet, key: SealKey, word: string): Promise<Uint8Array> {
  const { hmac } = await wallet.createHmac({ ...key, data: [...utf8(word)] })
  return Uint8Array.from(hmac)
}

/** A tag of 40 hex digits that only those who can open the seal can work out. */
export const tagOf = async (wallet: SealingWallet, key: SealKey, word: string): Promise<string> =>
  toHex(await hmacOf(wallet, key, word)).slice(0, TAG_LENGTH)

export const isCompressedKey = (pub: unknown): pub is string =>
  typeof pub === 'string' && /^0[23][0-9a-f]{64}$/i.test(pub)
