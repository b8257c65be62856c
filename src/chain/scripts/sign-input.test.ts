/*
 * Compares the preimage of an input with a published BIP-143 example, so that the field order and
 * the shared hashes are checked against known values.
 */
import { Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex, toHex } from '#common/bytes.ts'
import { hash160, hash256 } from '#common/hashes.ts'
import { p2pkhOfHash } from './p2pkh.ts'
import { inputPreimage, SCOPE } from './sign-input.ts'

test('an input is signed as published, with the fork id in its scope', () => {
  // The first example of BIP-143, whose scope is without the fork id.
  const payment = Transaction.fromHex(
    '0100000002fff7f7881a8099afa6940d42d1e7f6362bec38171ea3edf433541db4e4ad969f0000000000eeffffffef51e1b804cc89d182d279655c3aa89e815b1b309fe287d9b2b55d57b90ec68a0100000000ffffffff02202cb206000000001976a9148280b37df378db99f66f85c95a783a76ac7a6d5988ac9093510d000000001976a9143bde42dbee7e4dbe6a21b2d50ce2f0167faa815988ac11000000',
  )
  const owner = fromHex('025476c2e83188368da1ff3e292e7acafcdb3566bb0ad253f62fc70f07aeee6357')
  const spent = { satoshis: 600_000_000, subscript: p2pkhOfHash(hash160(owner)) }
  const preimage = inputPreimage(payment, 1, spent, SCOPE.ALL)
  expect(toHex(preimage.slice(-4))).toBe('41000000')
  // The scope is the last four bytes, lowest first: ALL (01) with the fork id (40) gives 41. The
  // example signs with 01 alone, so these bytes are swapped before hashing; all the others must
  // match as they are.
  const published = Uint8Array.from([...preimage.slice(0, -4), 1, 0, 0, 0])
  expect(toHex(hash256(published))).toBe('c37af31116d1b27caf68aae9e3ac82f1477929014d5b917657d0eb49478cb670')
})
