/*
 * These tests cover the whole life of an address book: sealing and opening, naming, fitting to the
 * size limit, merging, and turning rows back into keys. They share one phrase's key material and
 * one list of made-up addresses. Two of them repeat the sealing and naming with the SDK's
 * `ProtoWallet`, so a change that only this code could read back would still fail.
 */
import { PrivateKey, ProtoWallet } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromBase64, fromUtf8, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { addressOfHash } from '../keys/address.ts'
import { keyMaterial } from '../keys/key-material.ts'
import { deriveAt, templateById } from '../keys/templates.ts'
import {
  type AddressBook,
  bookAdds,
  bookFrom,
  bookName,
  keysFromBook,
  mergeBooks,
  openBook,
  sealBook,
} from './address-book.ts'

const PHRASE = 'abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon abandon about'
const material = keyMaterial(PHRASE, 'mnemonic')
const { root, identity = new Uint8Array(32) } = material

/**
 * Two bytes keep each n distinct: 300 becomes 1 and 44. The addresses need a valid form, because
 * `openBook` drops rows whose address does not look like one.
 */
const addresses = Array.from({ length: 12_020 }, (_, n) =>
  addressOfHash(sha256(Uint8Array.of(n >> 8, n & 255)).subarray(0, 20)),
)
const entry = (n: number, templateId: string, path = 'm'): KeyEntry => ({
  address: addresses[n] ?? '',
  path,
  templateId,
  sourceId: 'a',
})
const bookOf = (...keys: AddressBook['keys']): AddressBook => ({ v: 1, at: 1, templates: ['root'], keys })

test('an address book opens only for its own phrase, and without its broken rows', async () => {
  const [address = ''] = addresses
  // A flag may only be 0 or 1. `sealBook` does not check rows, so this one gets into the sealed
  // text and `openBook` has to drop it.
  const odd = [address, 'm', 'root', 2] as unknown as AddressBook['keys'][number]
  const sealed = await sealBook(identity, bookOf([address, 'm', 'root', 0], odd))
  expect(await openBook(identity, sealed)).toEqual(bookOf([address, 'm', 'root', 0]))
  expect(await openBook(new Uint8Array(32).fill(7), sealed)).toBeNull()
  // This book decrypts properly; its version alone makes `openBook` return null.
  const later = { ...bookOf(), v: 2 } as unknown as AddressBook
  expect(await openBook(identity, await sealBook(identity, later))).toBeNull()
})

test('any BRC-100 wallet of the phrase can open its address book', async () => {
  const sealed = await sealBook(identity, bookOf())
  const { plaintext } = await new ProtoWallet(new PrivateKey([...identity])).decrypt({
    protocolID: [2, 'quenrix address book'],
    keyID: 'seal',
    counterparty: 'self',
    ciphertext: [...fromBase64(sealed)],
  })
  expect(JSON.parse(fromUtf8(Uint8Array.from(plaintext)))).toEqual(bookOf())
})

// For identity key 142, the key that the name is made with begins with a zero byte.
test.each([1, 142])('any BRC-100 wallet of the phrase finds the name of its address book: key %i', async (number) => {
  const key = Uint8Array.from({ length: 32 }, (_, at) => (at === 31 ? number : 0))
  const { hmac } = await new ProtoWallet(new PrivateKey([...key])).createHmac({
    protocolID: [2, 'quenrix address book'],
    keyID: 'name',
    counterparty: 'self',
    data: [...utf8('quenrix address book')],
  })
  // HMAC fills a short key with zeros at its end, so a zero kept at the front would give another
  // name.
  expect(bookName(key)).toBe(toHex(Uint8Array.from(hmac)))
})

test('if there are too many keys for an address book, the oldest derived ones are left out', () => {
  const keys = [
    ...Array.from({ length: 30 }, (_, n) => entry(n, 'brc42')),
    ...Array.from({ length: 11_990 }, (_, n) => entry(30 + n, 'bip44-bsv')),
  ]
  // All 11,990 rows that are not derived stay and come first. That leaves room for 10 of the 30
  // derived ones, the last in order: 20 to 29.
  const book = bookFrom(keys, ['bip44-bsv'])
  expect(book.keys).toHaveLength(12_000)
  expect(book.keys.slice(-10).map(([address]) => address)).toEqual(addresses.slice(20, 30))
})

test('if an address book has two keys for one address, the first one counts', () => {
  const [address = '', other = ''] = addresses
  expect(bookFrom([entry(0, 'root', 'm/1'), entry(0, 'root', 'm/2')], []).keys).toEqual([[address, 'm/1', 'root']])
  const first = bookOf([address, 'm/1', 'root'])
  const second = bookOf([address, 'm/2', 'root'], [other, 'm/3', 'root'])
  expect(mergeBooks(first, second).keys).toEqual([
    [address, 'm/1', 'root'],
    [other, 'm/3', 'root'],
  ])
  // Only a new address or template counts as an addition, so the differing path m/1 adds nothing
  // to the second book.
  expect([bookAdds(first, second), bookAdds(second, first)]).toEqual([true, false])
})

test('keys in an address book that its phrase does not make are left out', async () => {
  const template = templateById('bip44-bsv')
  if (!root || !template) throw new Error('no phrase')
  const { address, path } = deriveAt(root, template, 0, 3)
  // The second row's path makes another address, so it is dropped. The third repeats an address
  // already held and is skipped before that check, so it is not counted.
  const book = bookOf([address, path, template.id], [addresses[0] ?? '', path, template.id], [address, path, 'root'])
  expect(await keysFromBook(material, 'a', book)).toEqual({
    keys: [{ address, path, templateId: template.id, sourceId: 'a' }],
    dropped: 1,
  })
})
