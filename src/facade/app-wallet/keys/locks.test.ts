/*
 * Builds scripts by hand and with the library, and checks that keysIn returns the same short mark
 * for a key whatever form the lock holds it in: 33 bytes, 65 bytes or its hash.
 */
import { PrivateKey, ProtoWallet, PushDrop, type WalletInterface } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { keysIn } from './locks.ts'

const key = PrivateKey.fromRandom().toPublicKey()
const hash = key.toHash('hex') as string
/**
 * Prefixes data with its length in bytes as two hex digits, which is a valid push only up to 75
 * bytes. A 33-byte key gets 21, a 20-byte hash 14.
 */
const push = (hex: string) => (hex.length / 2).toString(16).padStart(2, '0') + hex

test.each([
  ['a public key', `${push(key.toString())}ac`],
  ['a public key in its long form', `${push(key.encode(false, 'hex') as string)}ac`],
  ['the hash of a key, behind a condition', `04ffffffffb17576a9${push(hash)}88ac`],
  ['the state of a contract', `5179ac6a${push('01')}${push(key.toString())}`],
])('%s is found in a lock', (_, script) => expect(keysIn(script)).toEqual([hash.slice(0, 16)]))

test('the key of the library’s own tokens is found in a lock', async () => {
  const wallet = new ProtoWallet(PrivateKey.fromRandom())
  const own = { protocolID: [0, 'show tickets'] as [0, string], keyID: '1', counterparty: 'self' }
  const { publicKey } = await wallet.getPublicKey(own)
  // The library can put the key before or after the data fields, so both layouts are tried.
  for (const place of ['before', 'after'] as const) {
    const token = new PushDrop(wallet as unknown as WalletInterface)
    const lock = await token.lock([[1, 2, 3]], own.protocolID, own.keyID, own.counterparty, true, true, place)
    expect(keysIn(lock.toHex())).toEqual(keysIn(`${push(publicKey)}ac`))
  }
})
