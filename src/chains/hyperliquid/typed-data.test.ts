/*
 * Pins hashing and signing to known results, so that a change in the encoding shows up at once.
 * The first two tests check the record hash and the signature separately, and the third runs both
 * through `actionDigest`. The last covers values that must not be encoded at all.
 */
import { keccak_256 } from '@noble/hashes/sha3.js'
import { expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { actionDigest } from './actions.ts'
import { DOMAIN, encodeTypedValue, hashStruct, signTyped } from './typed-data.ts'

test('records hash as in the example of EIP-712', () => {
  const person = {
    name: 'Person',
    fields: [
      { name: 'name', type: 'string' },
      { name: 'wallet', type: 'address' },
    ],
  }
  // Covers both kinds of field: the name enters as its hash, the wallet as a padded number.
  expect(toHex(hashStruct(person, { name: 'Cow', wallet: '0xCD2a3d9F938E13CD947Ec05AbC7FE734Df8DD826' }))).toBe(
    'fc71e5fa27ff56c350aa531bc129ebdf613b772b6604664f5d8dbe21b85eb0c8',
  )
  expect(
    toHex(
      hashStruct(DOMAIN, {
        name: 'Ether Mail',
        version: '1',
        chainId: 1,
        verifyingContract: '0xCcCCccccCCCCcCCCCCCcCcCccCcCCCcCcccccccC',
      }),
    ),
  ).toBe('f2cee375fa42b42143804025fc449deafd50cc031ca257e0b194a650a912090f')
})

test('a digest is signed as in the example of EIP-712', () => {
  // The digest is given ready-made, so a failure here points to the signing and not to the
  // hashing.
  const digest = fromHex('be609aee343fb3c4b28e1df9e632fca64fcfaede20f02e86244efddf30957bd2')
  expect(signTyped(keccak_256(utf8('cow')), digest)).toEqual({
    r: '0x4355c47d63924e8a72e509b65029052eb6c299d53a04e167c5775fd466751c9d',
    s: '0x7299936d304c153f6443dfa05f40ff007d72911b6f72307f996231605b91562',
    v: 28,
  })
})

test("an action is signed as in the exchange's own example", () => {
  const text = (name: string) => ({ name, type: 'string' })
  const record = {
    name: 'HyperliquidTransaction:UsdSend',
    fields: [text('hyperliquidChain'), text('destination'), text('amount'), { name: 'time', type: 'uint64' }],
  }
  // `signatureChainId` is not among the record's fields. It reaches the digest through the domain.
  const action = {
    signatureChainId: '0x66eee',
    hyperliquidChain: 'Testnet',
    destination: '0x5e9ee1089755c3435139848e47e6635505d5a13a',
    amount: '1',
    time: 1687816341423,
  }
  const key = fromHex('0123456789012345678901234567890123456789012345678901234567890123')
  expect(signTyped(key, actionDigest(record, action))).toEqual({
    r: '0x637b37dd731507cdd24f46532ca8ba6eec616952c56218baeff04144e4a77073',
    s: '0x11a6a24900e6e314136d2592e2f8d502cd89b7c15b198e1bee043c9589f9fad7',
    v: 27,
  })
})

// Each row stops at a different check: the text `1.5` fails the pattern, while -1 is a safe
// integer and fails only at the lower bound. 2^256 is the first number too large for 32 bytes.
test.each([
  ['uint64', '1.5', 'That is not a whole number.'],
  ['uint64', -1, 'That number does not fit in a word.'],
  ['uint256', 2n ** 256n, 'That number does not fit in a word.'],
  ['address', '0x12', 'That is not a 0x address.'],
])('%s: %s is refused', (type, value, message) => expect(() => encodeTypedValue(type, value)).toThrow(message))
