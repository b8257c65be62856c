// The addresses that a wallet has found, with the paths of their keys, stored on a server for the user's other devices.
// No private keys are in it. The server only sees an encrypted text, under a name that does not show whose it is.
import { hmac } from '@noble/hashes/hmac.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { fromBase64, fromUtf8, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { breather, now } from '#common/clock.ts'
import { parseJson, pick } from '#common/json.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { addressOf } from '../keys/address.ts'
import { type ProtocolID, sealingKeyOf } from '../keys/brc42.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { type KeyMaterial, privateKeyForPath } from '../keys/key-material.ts'
import { openBytes, sealBytes } from '../seals/aes.ts'

/** The flag is 0 for the address of an uncompressed key, 1 or absent for a compressed one. */
export type KeyRow = readonly [address: string, path: string, templateId: string, flag?: 0 | 1]

export interface AddressBook {
  v: 1
  at: number
  /** Ids of the templates (patterns of key paths) in use. */
  templates: string[]
  keys: KeyRow[]
}

export const BOOK_MAX_KEYS = 12_000

const BOOK = 'quenrix address book'

const PROTOCOL: ProtocolID = [2, BOOK]

/**
 * The name under which the server keeps the book. Any BRC-100 wallet with the same identity key makes the same name.
 */
export function bookName(identityKey: Uint8Array): string {
  const key = sealingKeyOf(identityKey, PROTOCOL, 'name', 'self')
  // BRC-100 wallets treat the key as a number, so its leading zeros are dropped.
  const first = key.findIndex((byte) => byte !== 0)
  return toHex(hmac(sha256, key.subarray(first), utf8(BOOK)))
}

const sealingKey = (identityKey: Uint8Array) => sealingKeyOf(identityKey, PROTOCOL, 'seal', 'self')

/** Encrypts the book so that any BRC-100 wallet with the same identity key can open it. */
export const sealBook = async (identityKey: Uint8Array, book: AddressBook): Promise<string> =>
  toBase64(await sealBytes(sealingKey(identityKey), utf8(JSON.stringify(book))))

/**
 * Opens a sealed book and leaves out malformed rows. Returns null if the identity key does not open it, or if something
 * else is inside.
 */
export async function openBook(identityKey: Uint8Array, sealed: string): Promise<AddressBook | null> {
  try {
    const json = parseJson(fromUtf8(await openBytes(sealingKey(identityKey), fromBase64(sealed))))
    const templates = pick(json, 'templates')
    const keys = pick(json, 'keys')
    const at = pick(json, 'at')
    if (pick(json, 'v') !== 1 || !Array.isArray(templates) || !Array.isArray(keys)) return null
    return {
      v: 1,
      at: typeof at === 'number' ? at : 0,
      templates: templates.filter(isTemplateId),
      keys: keys.filter(isKeyRow).slice(0, BOOK_MAX_KEYS),
    }
  } catch {
    return null
  }
}

const isText = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= longest

const isTemplateId = (value: unknown): value is string => isText(value, 64)

export const isKeyRow = (row: unknown): row is KeyRow =>
  Array.isArray(row) &&
  /^[1-9A-HJ-NP-Za-km-z]{25,35}$/.test(String(row[0])) &&
  // Allow the long paths of derived keys. Without their rows, another device can't find the money of these keys.
  isText(row[1], 5_000) &&
  isTemplateId(row[2]) &&
  (row.length === 3 || (row.length === 4 && (row[3] === 0 || row[3] === 1)))

/** One row for each address; if several keys have the same address, the first one counts. */
export function keyRows(keys: readonly KeyEntry[]): KeyRow[] {
  const rows = new Map<string, KeyRow>()
  for (const { address, path, templateId, compressed } of keys)
    if (!rows.has(address))
      rows.set(
        address,
        compressed === undefined ? [address, path, templateId] : [address, path, templateId, compressed ? 1 : 0],
      )
  return [...rows.values()]
}

/** Whether the key was derived by BRC-42 or BRC-29. A search through the phrase's paths never finds such a key. */
export const isDerived = ({ templateId }: Pick<KeyEntry, 'templateId'>): boolean =>
  templateId === 'brc42' || templateId === 'brc29'
export const isDerivedRow = ([, , templateId]: KeyRow): boolean => isDerived({ templateId })

/**
 * The book of the keys that a device holds. If there are too many, derived keys are left out first, beginning with the
 * earliest.
 */
export const bookFrom = (keys: readonly KeyEntry[], templates: readonly string[], at = now()): AddressBook => ({
  v: 1,
  at,
  templates: [...new Set(templates)],
  keys: fitting(keyRows(keys)),
})

function fitting(rows: KeyRow[]): KeyRow[] {
  if (rows.length <= BOOK_MAX_KEYS) return rows
  const walked = rows.filter((row) => !isDerivedRow(row)).slice(0, BOOK_MAX_KEYS)
  const room = BOOK_MAX_KEYS - walked.length
  return room > 0 ? [...walked, ...rows.filter(isDerivedRow).slice(-room)] : walked
}

/** Merges two books; where they differ about an address, the first one wins. */
export function mergeBooks(first: AddressBook, second: AddressBook): AddressBook {
  const held = new Set(first.keys.map(([address]) => address))
  return {
    v: 1,
    at: Math.max(first.at, second.at),
    templates: [...new Set([...first.templates, ...second.templates])],
    keys: [...first.keys, ...second.keys.filter(([address]) => !held.has(address))].slice(0, BOOK_MAX_KEYS),
  }
}

/** Whether the second book knows an address or a template that the first lacks. */
export function bookAdds(first: AddressBook, second: AddressBook): boolean {
  const held = new Set(first.keys.map(([address]) => address))
  return (
    second.keys.some(([address]) => !held.has(address)) ||
    second.templates.some((template) => !first.templates.includes(template))
  )
}

/**
 * Returns the keys of a book that this wallet's phrase or private keys really make; `dropped` counts the others. Skips
 * addresses in `held`, and adds to `held` the addresses of the keys that it returns.
 */
export async function keysFromBook(
  material: KeyMaterial,
  sourceId: string,
  book: Pick<AddressBook, 'keys'>,
  held = new Set<string>(),
): Promise<{ keys: KeyEntry[]; dropped: number }> {
  const keys: KeyEntry[] = []
  const breathe = breather()
  let dropped = 0
  for (const [address, path, templateId, flag] of book.keys) {
    if (held.has(address)) continue
    await breathe()
    if (!makes(material, path, flag !== 0, address)) {
      dropped++
      continue
    }
    held.add(address)
    keys.push({ address, path, templateId, sourceId, ...(flag !== undefined && { compressed: flag === 1 }) })
  }
  return { keys, dropped }
}

function makes(material: KeyMaterial, path: string, compressed: boolean, address: string): boolean {
  try {
    return addressOf(publicKeyOf(privateKeyForPath(material, path), compressed)) === address
  } catch {
    return false
  }
}
