import { BigNumber, ECDSA, KeyDeriver, PrivateKey, PublicKey, Signature } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import {
  ANYONE,
  childOfKey,
  childOfPublicKey,
  invoicedKey,
  invoicedPublicKey,
  type ProtocolID,
  signAs,
  verifyAs,
} from './brc42.ts'
import { compress, publicKeyOf, recoverPublicKey, signHash, signRecoverable, uncompress, verifyHash } from './curve.ts'

/** Any 100 keys, but the same in every run. */
const keys = Array.from({ length: 100 }, (_, n) => sha256(utf8(`key ${n}`)))

test('keys and signatures equal those of the BSV library', () => {
  for (const key of keys) {
    const theirs = new PrivateKey([...key])
    const hash = sha256(key)
    const signature = signHash(key, hash)
    expect(toHex(publicKeyOf(key))).toBe(theirs.toPublicKey().toString())
    // The bytes can only be equal because both sides choose the nonce deterministically. `true`
    // asks the library for a low S.
    expect(toHex(signature)).toBe(ECDSA.sign(new BigNumber([...hash]), theirs, true).toDER('hex'))
    expect(verifyHash(publicKeyOf(key), hash, signature)).toBe(true)
    expect(verifyHash(publicKeyOf(key), sha256(hash), signature)).toBe(false)
  }
})

test('derived keys equal those of the BSV library, from both sides', () => {
  const other = new PrivateKey([...sha256(utf8('the other'))])
  const counterparty = other.toPublicKey().toString()
  for (const [n, key] of keys.entries()) {
    const theirs = new KeyDeriver(new PrivateKey([...key]))
    for (const party of ['self', 'anyone', counterparty]) {
      // Capitals in the protocol name make no difference, as `invoiceNumber` puts it in lower
      // case: for n = 7 the key's name is "2-peer chat-7".
      expect(toHex(childOfKey(key, [2, 'Peer Chat'], `${n}`, party))).toBe(
        theirs.derivePrivateKey([2, 'Peer Chat'], `${n}`, party).toHex(),
      )
      expect(toHex(childOfPublicKey(key, [1, 'peer chat'], `${n}`, party))).toBe(
        theirs.derivePublicKey([1, 'peer chat'], `${n}`, party).toString(),
      )
    }
  }
})

test('derived keys equal those of the published examples', () => {
  const [payee, payer] = [
    '6a1751169c111b4667a6539ee1be6b7cd9f6e9c8fe011a5f2fe31e03a15e0ede',
    '583755110a8c059de5cd81b8a04e1be884c46083ade3f779c1e022f6f89da94c',
  ].map(fromHex) as [Uint8Array, Uint8Array]
  const toPayee = '033f9160df035156f1c48e75eae99914fa1a1546bec19781e8eddb900200bff9d1'
  // The example's invoice is a bare text, which `childOfKey` could not produce, as it joins level,
  // protocol and key id with hyphens. Hence the direct call.
  expect(toHex(invoicedKey(payee, 'f3WCaUmnN9U=', toPayee))).toBe(
    '761656715bbfa172f8f9f58f5af95d9d0dfd69014cfdcacc9a245a10ff8893ef',
  )
  const fromPayer = '02c0c1e1a1f7d247827d1bcf399f0ef2deef7695c322fd91a01a91378f101b6ffc'
  expect(toHex(invoicedPublicKey(payer, 'IBioA4D/OaE=', fromPayer))).toBe(
    '03c1bf5baadee39721ae8c9882b3cf324f0bf3b9eb3fc1b8af8089ca7a7c2e669f',
  )
})

// The first three rows are accepted: the space at the end is trimmed, the key id has exactly 800
// characters, and the long name has 28 + 402 = 430, the limit for its prefix. The others each
// break one rule of `invoiceNumber`.
test.each<[ProtocolID, string]>([
  [[2, 'Peer Chat '], '1'],
  [[0, 'abcde'], 'ü'.repeat(800)],
  [[2, `specific linkage revelation ${'a'.repeat(402)}`], '1'],
  [[3, 'peer chat'], '1'],
  [[2, 'chat'], '1'],
  [[2, 'a'.repeat(401)], '1'],
  [[2, 'peer  chat'], '1'],
  [[2, 'peer-chat'], '1'],
  [[2, 'chat protocol'], '1'],
  [[2, 'peer chat'], ''],
  [[2, 'peer chat'], 'a'.repeat(801)],
])('the name %j for a derived key is accepted or refused as in the BSV library: %#', (protocolID, keyID) => {
  const key = sha256(utf8('key'))
  // Turns any exception into the same text, so that only the refusal has to match, not its
  // wording.
  const outcome = (derive: () => string) => {
    try {
      return derive()
    } catch {
      return 'refused'
    }
  }
  const theirs = new KeyDeriver(new PrivateKey([...key]))
  expect(outcome(() => toHex(childOfKey(key, protocolID, keyID, 'self')))).toBe(
    outcome(() => theirs.derivePrivateKey(protocolID as [2, string], keyID, 'self').toHex()),
  )
})

test('anyone can check a message that was signed for anyone, and it only fits its signer’s key', () => {
  const [mine = ANYONE, stranger = ANYONE] = keys
  const signature = signAs(mine, [0, 'morvik identity'], '1', 'anyone', utf8('hello'))
  // Mirrors `signAs`: the root key is now `ANYONE` and the counterparty is the signer's public
  // key, so the check needs no secret.
  const check = (signer: Uint8Array, text: string) =>
    verifyAs(ANYONE, [0, 'morvik identity'], '1', toHex(publicKeyOf(signer)), utf8(text), signature)
  expect(check(mine, 'hello')).toBe(true)
  expect(check(mine, 'hallo')).toBe(false)
  expect(check(stranger, 'hello')).toBe(false)
})

test('a public key is recovered from its signature, in either form', () => {
  for (const key of keys) {
    const hash = sha256(key)
    const { signature, recovery } = signRecoverable(key, hash)
    const publicKey = publicKeyOf(key)
    expect(recoverPublicKey(signature, recovery, hash)).toEqual(publicKey)
    expect(compress(uncompress(publicKey))).toEqual(publicKey)
  }
})

test('a signature with a high S is valid, too', () => {
  const key = keys[0] ?? ANYONE
  const hash = sha256(key)
  const low = Signature.fromDER([...signHash(key, hash)])
  const order = new BigNumber('fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141', 16)
  // If (r, s) is valid, so is (r, order - s). The library's own check comes first, to show that
  // the altered signature is sound before `verifyHash` gets it.
  const high = new Signature(low.r, order.sub(low.s)).toDER() as number[]
  expect(
    ECDSA.verify(new BigNumber([...hash]), Signature.fromDER(high), PublicKey.fromString(toHex(publicKeyOf(key)))),
  ).toBe(true)
  expect(verifyHash(publicKeyOf(key), hash, Uint8Array.from(high))).toBe(true)
  // This is well-formed DER with r = 1 and s = 1: a correct encoding alone must not be enough.
  expect(verifyHash(publicKeyOf(key), hash, fromHex('3006020101020101'))).toBe(false)
  // An empty signature has to give false, not an exception.
  expect(verifyHash(publicKeyOf(key), hash, new Uint8Array())).toBe(false)
})
