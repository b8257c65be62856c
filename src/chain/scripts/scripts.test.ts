/*
 * Checks that scripts are written and split correctly, and that signed records can be verified.
 * Known bytes, the BSV library and its `ProtoWallet` serve as independent references, so that
 * writer and reader cannot merely agree with each other on a mistake.
 */
import { LockingScript, ProtoWallet } from '@bsv/sdk'
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { OP } from './opcodes.ts'
import { isSigned, signerOf, signRecord } from './signed-record.ts'
import { isPush, pushData, pushText, scriptPushes } from './walk.ts'
import { pushSize, writeScript } from './write.ts'

// The lengths lie on both sides of each change of prefix: up to 75 the length is the opcode
// itself, then 4c, 4d and 4e announce one, two and four length bytes, lowest byte first. So 256
// gives 4d 00 01.
test.each([
  [0, '00'],
  [1, '01'],
  [75, '4b'],
  [76, '4c4c'],
  [255, '4cff'],
  [256, '4d0001'],
  [65_535, '4dffff'],
  [65_536, '4e00000100'],
])('a push of %i bytes begins with %s', (length, prefix) => {
  const script = writeScript(new Uint8Array(length).fill(1))
  expect(toHex(script.subarray(0, prefix.length / 2))).toBe(prefix)
  expect(script.length).toBe(prefix.length / 2 + length)
  expect(pushSize(length)).toBe(script.length)
  expect(pushData(script, scriptPushes(script)[0])?.length).toBe(length === 0 ? undefined : length)
})

test('any bytes are split into the same script items as by the BSV library', () => {
  fc.assert(
    fc.property(fc.uint8Array({ maxLength: 400 }), (bytes) => {
      // The library takes everything after an OP_RETURN as one item; `scriptPushes` goes on.
      const script = bytes.map((byte) => (byte === OP.RETURN ? OP.DUP : byte))
      const items = scriptPushes(script)
      const chunks = LockingScript.fromBinary([...script]).chunks
      // A push that runs past the end is left out of the comparison. Only the last item can do so,
      // which is why the rest still match the library's chunks by index.
      const whole = items.filter((item) => item.at + item.len <= script.length)
      expect(whole.map(({ op }) => op)).toEqual(chunks.slice(0, whole.length).map(({ op }) => op))
      for (const [i, item] of whole.entries())
        if (isPush(item)) expect([...(pushData(script, item) ?? [])]).toEqual([...(chunks[i]?.data ?? [])])
    }),
  )
})

test('a push that is cut off holds no data, and nothing is read after a length that is cut off', () => {
  const cut = fromHex('0561626364')
  expect(scriptPushes(cut)).toHaveLength(1)
  expect(pushText(cut, scriptPushes(cut)[0])).toBeNull()
  // After 51, the opcode 4d needs two length bytes but has one, so only the first item is
  // returned.
  expect(scriptPushes(fromHex('514d01'))).toHaveLength(1)
  // Three bytes exceed the limit of 2, which gives null, not shortened text.
  expect(pushText(fromHex('03616263'), { op: 3, at: 1, len: 3 }, 2)).toBeNull()
})

const key = new Uint8Array(32).fill(7)

test('a record is signed over its sorted fields, and any change breaks the signature', async () => {
  const signed: string[] = []
  const signer = signerOf(key)
  const listening = {
    ...signer,
    sign: (data: Uint8Array) => {
      signed.push(new TextDecoder().decode(data))
      return signer.sign(data)
    },
  }
  // The fields are unsorted at both levels and an old signature is present: only the outer fields
  // get sorted, and `sig` must not be signed.
  const old = { p: 'morvik-post', b: 1, a: { z: 1, y: 2 }, sig: 'old' }
  const record = await signRecord(listening, old)
  expect(signed).toEqual(['{"a":{"z":1,"y":2},"b":1,"p":"morvik-post"}'])
  expect(Object.keys(record)).toEqual(['p', 'b', 'a', 'pub', 'sig'])
  expect(record.pub).toBe(toHex(publicKeyOf(key)))
  expect(old.sig).toBe('old')

  expect(isSigned(record)).toBe(true)
  // Other wallets check the record with the public BRC-100 calls.
  const checked = await new ProtoWallet('anyone').verifySignature({
    data: [...utf8(signed[0] ?? '')],
    signature: [...fromHex(record.sig)],
    protocolID: [0, 'morvik identity'],
    keyID: '1',
    counterparty: record.pub,
  })
  expect(checked.valid).toBe(true)
  expect(isSigned({ ...record, b: 2 } as typeof record)).toBe(false)
  // This is a valid key of another identity, so the check fails at the signature, not at the key's
  // format.
  expect(isSigned({ ...record, pub: toHex(publicKeyOf(new Uint8Array(32).fill(8))) })).toBe(false)
  expect(isSigned({ ...record, sig: 'zz' })).toBe(false)
  await expect(signRecord(signer, {} as { p: string })).rejects.toThrow('a record needs a p')
})

test('text and opcodes make a script', () => {
  expect(toHex(writeScript(OP.FALSE, OP.RETURN, 'é', utf8('a'), ''))).toBe('006a02c3a9016100')
})

test('a script of millions of opcodes, made to fill the memory, is read in part', () => {
  // The bound is far below the two million opcodes, so reading has to stop early.
  expect(scriptPushes(new Uint8Array(2_000_000).fill(OP.ONE)).length).toBeLessThan(200_000)
})
