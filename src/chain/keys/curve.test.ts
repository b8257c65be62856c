import { BigNumber, ECDSA, KeyDeriver, PrivateKey, PublicKey, Signature } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'
import { ANYONE, childOfKey, childOfPublicKey, signAs, verifyAs } from './brc42.ts'
import { compress, publicKeyOf, recoverPublicKey, signHash, signRecoverable, uncompress, verifyHash } from './curve.ts'

/** The same keys in every run, none of them special. */
const keys = Array.from({ length: 100 }, (_, n) => sha256(utf8(`key ${n}`)))

test('keys and signatures equal those of the BSV library', () => {
  for (const key of keys) {
    const theirs = new PrivateKey([...key])
    const hash = sha256(key)
    const signature = signHash(key, hash)
    expect(toHex(publicKeyOf(key))).toBe(theirs.toPublicKey().toString())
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
      expect(toHex(childOfKey(key, [2, 'Peer Chat'], `${n}`, party))).toBe(
        theirs.derivePrivateKey([2, 'Peer Chat'], `${n}`, party).toHex(),
      )
      expect(toHex(childOfPublicKey(key, [1, 'peer chat'], `${n}`, party))).toBe(
        theirs.derivePublicKey([1, 'peer chat'], `${n}`, party).toString(),
      )
    }
  }
})

test('what is signed for anyone is checked by anyone, and by nobody else’s key', () => {
  const [mine = ANYONE, stranger = ANYONE] = keys
  const signature = signAs(mine, [0, 'morvik identity'], '1', 'anyone', utf8('hello'))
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

test('a signature with a high S is still somebody’s signature', () => {
  const key = keys[0] ?? ANYONE
  const hash = sha256(key)
  const low = Signature.fromDER([...signHash(key, hash)])
  const order = new BigNumber('fffffffffffffffffffffffffffffffebaaedce6af48a03bbfd25e8cd0364141', 16)
  const high = new Signature(low.r, order.sub(low.s)).toDER() as number[]
  expect(
    ECDSA.verify(new BigNumber([...hash]), Signature.fromDER(high), PublicKey.fromString(toHex(publicKeyOf(key)))),
  ).toBe(true)
  expect(verifyHash(publicKeyOf(key), hash, Uint8Array.from(high))).toBe(true)
  expect(verifyHash(publicKeyOf(key), hash, fromHex('3006020101020101'))).toBe(false)
  expect(verifyHash(publicKeyOf(key), hash, new Uint8Array())).toBe(false)
})
