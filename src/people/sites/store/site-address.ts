// Addresses of sites on chain. "chain:<outpoint>" is a public site. The address of an encrypted site also contains its
// key: "void:<68 characters>.void" or "void:<txid>i<n>.void#<key>".
import { base58 } from '@scure/base'
import { fromBase64, fromHex, joinBytes, toBase64Url, toHex } from '#common/bytes.ts'

export interface SiteAddress {
  readonly outpoint: string
  /** The key of an encrypted site, in Base64 for URLs; null for a public site. */
  readonly key: string | null
  /** The page to open inside the site: the part of the address after the "#", unless that is the key. */
  readonly path: string
}

const CHAIN = /^chain:([0-9a-f]{64})[_.i](\d{1,6})(?:#(.*))?$/is
const NAMED = /^void:([1-9A-HJ-NP-Za-km-z]{68})\.void(?:#(.*))?$/is
const PLAIN = /^void:([0-9a-f]{64})i(\d{1,6})\.void#([\w-]{20,50})$/i

/** With this first byte, the name in a ".void" address always has 68 characters. */
const FIRST_BYTE = 16
export const VOID_KEY_BYTES = 16

export function parseSiteAddress(address: string): SiteAddress | null {
  const text = address.trim()
  const [, txid, vout, path = ''] = CHAIN.exec(text) ?? []
  if (txid) return { outpoint: `${txid.toLowerCase()}_${Number(vout)}`, key: null, path }
  const [, plainTxid, plainVout, key = ''] = PLAIN.exec(text) ?? []
  if (plainTxid) return { outpoint: `${plainTxid.toLowerCase()}_${Number(plainVout)}`, key, path: '' }
  const [, name = '', within = ''] = NAMED.exec(text) ?? []
  if (!name) return null
  const bytes = base58.decode(name)
  if (bytes.length !== 34 + VOID_KEY_BYTES || bytes[0] !== FIRST_BYTE) return null
  return {
    outpoint: `${toHex(bytes.subarray(1, 33))}_${bytes[33]}`,
    key: toBase64Url(bytes.subarray(34)),
    path: within,
  }
}

/** Returns the address that the user can share. */
export function siteAddressOf(outpoint: string, key: string | null): string {
  if (key === null) return `chain:${outpoint}`
  const [txid = '', vout] = outpoint.split('_')
  const keyBytes = fromBase64(key)
  const bytes = joinBytes(Uint8Array.of(FIRST_BYTE), fromHex(txid), Uint8Array.of(Number(vout)), keyBytes)
  return `void:${base58.encode(bytes)}.void`
}
