/*
 * Checks the party lock and the two signers with fixed keys, so that each run gives the same
 * signatures to compare. The signer tests derive the public keys a second time with the SDK's
 * KeyDeriver and verify the signatures against them. The lock test makes the holder's signature
 * first and then runs whole spends through the SDK's script interpreter.
 */
import { KeyDeriver, LockingScript, PrivateKey, Spend, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex, toHex } from '#common/bytes.ts'
import { publicKeyOf, verifyHash } from '../keys/curve.ts'
import { OP } from '../scripts/opcodes.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '../scripts/sign-input.ts'
import { partyLockHex, partyPresig } from './party-lock.ts'
import { escrowSignFor, identityPubFor, seatSignFor } from './signers.ts'

const key = (n: number) => new Uint8Array(32).fill(n)
const wallet = { identityRootKey: () => key(9) }
/**
 * The bytes run 0, 8, 16 up to 31 * 8 = 248, so all of them pass the signers' check for 0 to 255.
 */
const hash = Array.from({ length: 32 }, (_, i) => i * 8)

test('anyone can work out who signed for an escrow', () => {
  const { sig, pub, escrowPub } = escrowSignFor(wallet, { hash, keyID: 'order:Abc12345' })
  expect(pub).toBe(identityPubFor(wallet))
  // The 'anyone' deriver uses a publicly known private key, so this derivation needs nothing
  // secret, only the identity key and the key id.
  const anyone = new KeyDeriver('anyone')
  expect(escrowPub).toBe(anyone.derivePublicKey([2, 'morvik escrow'], 'order:Abc12345', pub).toString())
  expect(verifyHash(fromHex(escrowPub), Uint8Array.from(hash), fromHex(sig))).toBe(true)
})

test('a seat signs with a key of its own', () => {
  const { sig, seatPub } = seatSignFor(wallet, { hash, seat: '1' })
  const own = new KeyDeriver(new PrivateKey([...key(9)]))
  // The last argument asks for the deriver's own child key, which belongs to the private key that
  // the seat signs with.
  expect(seatPub).toBe(own.derivePublicKey([2, 'morvik arbiter'], '1', 'self', true).toString())
  expect(verifyHash(fromHex(seatPub), Uint8Array.from(hash), fromHex(sig))).toBe(true)
  expect(seatSignFor(wallet, { hash, seat: 2 }).seatPub).not.toBe(seatPub)
})

// Each row breaks one rule only. 'order:12' has exactly the 8 characters a key id needs, so just
// the hash is at fault there, while 'order:1' is one short.
test.each([
  ['a short hash', () => escrowSignFor(wallet, { hash: [1], keyID: 'order:12' }), 'over one 32-byte hash'],
  ['a short key id', () => escrowSignFor(wallet, { hash, keyID: 'order:1' }), 'not an escrow key id'],
  ['a hyphen in a key id', () => escrowSignFor(wallet, { hash, keyID: 'order-12345' }), 'not an escrow key id'],
  ['a byte of 256', () => seatSignFor(wallet, { hash: [256, ...hash.slice(1)], seat: 0 }), 'one 32-byte hash'],
  ['a fourth seat', () => seatSignFor(wallet, { hash, seat: 3 }), 'The seats are'],
])('a signature is refused because of %s', (_, sign, reason) => expect(sign).toThrow(reason))

const parties = [key(1), key(2), key(3)] as const
const [holder, house, referee] = [1, 2, 3].map((n) => toHex(publicKeyOf(key(n)))) as [string, string, string]

test('a party lock takes three different keys', () => {
  // 210 hex digits are 105 bytes: three opcodes and three keys of 33 bytes, each behind a length
  // byte.
  expect(partyLockHex(holder.toUpperCase(), house, referee)).toHaveLength(210)
  expect(partyLockHex(holder, house, referee)).not.toBe(partyLockHex(house, holder, referee))
  // Keys are compared in lower case, so the same key in capitals counts as a duplicate.
  expect(() => partyLockHex(holder, house, holder.toUpperCase())).toThrow('three different keys')
  expect(() => partyLockHex(holder, house, referee.slice(1))).toThrow('three compressed public keys')
})

test('a party lock opens with the holder’s signature and one more, to any outputs, but not with the holder’s alone', () => {
  const lock = partyLockHex(holder, house, referee)
  const source = new Transaction(1, [], [{ satoshis: 1, lockingScript: LockingScript.fromHex(lock) }])
  const txid = source.id('hex')
  const presig = fromHex(partyPresig(txid, 0, lock, parties[0]))
  // Tries the holder's early signature together with one from `second`. OP.FALSE comes first
  // because CHECKMULTISIG takes one item too many off the stack, and the signatures must stand in
  // the order of the keys in the lock.
  const opens = (second: Uint8Array, satoshis: number, version = 1): boolean => {
    const tx = new Transaction(version)
    tx.addInput({ sourceTXID: txid, sourceOutputIndex: 0, sequence: 0xffffffff })
    tx.addOutput({ satoshis, lockingScript: LockingScript.fromHex('51') })
    const preimage = inputPreimage(tx, 0, { satoshis: 1, subscript: fromHex(lock) }, SCOPE.ALL)
    const spend = new Spend({
      sourceTXID: txid,
      sourceOutputIndex: 0,
      sourceSatoshis: 1,
      lockingScript: LockingScript.fromHex(lock),
      transactionVersion: tx.version,
      otherInputs: [],
      outputs: tx.outputs,
      inputIndex: 0,
      unlockingScript: unlockingScript(OP.FALSE, presig, signPreimage(second, preimage, SCOPE.ALL)),
      inputSequence: 0xffffffff,
      lockTime: 0,
    })
    // The interpreter throws when a script fails; here that simply means the lock stays shut.
    try {
      return spend.validate()
    } catch {
      return false
    }
  }
  // The outputs differ, 1 satoshi and then 0, yet the same early signature serves both, as it
  // covers no output.
  expect([opens(parties[1], 1), opens(parties[2], 0)]).toEqual([true, true])
  // A stranger's key fails, and so does the holder signing twice, because one key can't count for
  // two signatures. Version 2 fails because the early signature covers version 1.
  expect([opens(key(4), 1), opens(parties[0], 1), opens(parties[1], 1, 2)]).toEqual([false, false, false])
})
