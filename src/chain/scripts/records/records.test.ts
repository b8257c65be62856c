/*
 * Checks that outputs can be read back for what they hold. Most tests build a script with
 * writeScript or recordScript, pass its hex to readOutputScript and compare the result; the last
 * one does the same for whole transactions, from scripts and from index rows. They share one fixed
 * key, so the expected author is addressOf(key). Many inputs are malformed on purpose, because
 * strangers write these outputs and reading them must give null or nothing instead of throwing.
 */
import { LockingScript } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { addressOf } from '../../keys/address.ts'
import { publicKeyOf } from '../../keys/curve.ts'
import { OP } from '../opcodes.ts'
import { type ScriptPart, writeScript } from '../write.ts'
import { insideOfRecords, insideOfScripts, ownerOfScript, readOutputScript } from './read.ts'
import { recordScript } from './write.ts'

const key = publicKeyOf(new Uint8Array(32).fill(5))
const pub = toHex(key)
const data = (...parts: ScriptPart[]) => toHex(writeScript(OP.FALSE, OP.RETURN, ...parts))
const post = { p: 'morvik-post', b: 'hi', pub }
const json = JSON.stringify(post)

test('a record is written behind the app’s tag, and read back with its author', () => {
  expect(recordScript('morvik-like', { p: 'morvik-like' })).toBe(
    '006a075175656e7269780b6d6f7276696b2d6c696b65137b2270223a226d6f7276696b2d6c696b65227d',
  )
  const record = { tag: 'morvik-post', record: post, author: addressOf(key) }
  // The tag is optional, and so is the OP_FALSE: slice(2) cuts off its two hex digits, so the last
  // script starts with OP_RETURN.
  for (const script of [
    recordScript('morvik-post', post),
    data('morvik-post', json),
    data('morvik-post', json).slice(2),
  ])
    expect(readOutputScript(script)).toEqual({ record })
})

// Undefined means that no record was found; null means that a record was found but its fields were
// not read. With only two pushes the tag is not skipped, so "Quenrix" itself is taken as the kind
// and refused.
test.each<[string, ScriptPart[], unknown]>([
  ['a kind and nothing behind it', ['Quenrix', 'morvik-post'], undefined],
  ['no kind after the hyphen', ['Quenrix', 'maze-', '{}'], undefined],
  ['a capital letter', ['Quenrix', 'maze-Run', '{}'], undefined],
  ['41 characters after the hyphen', ['Quenrix', `maze-${'a'.repeat(41)}`, '{}'], undefined],
  ['40 characters after the hyphen', ['Quenrix', `maze-${'a'.repeat(40)}`, '{}'], {}],
  ['a list', ['Quenrix', 'morvik-post', '[]'], null],
  ['text that is not JSON', ['Quenrix', 'morvik-post', '{'], null],
  ['too much JSON', ['Quenrix', 'morvik-post', JSON.stringify({ b: 'a'.repeat(200_000) })], null],
  ['a sealed kind', ['Quenrix', 'void-whisper', '{"a":1}'], null],
  ['a sealed kind alone', ['void-whisper'], undefined],
  ['a note for a city', ['vivevizu-funds 7.3'], { parcel: '7.3' }],
  ['a note for no plot', ['vivevizu-funds x'], undefined],
])('a record is read, if there is one, from a data output with %s', (_, parts, record) => {
  expect(readOutputScript(data(...parts)).record?.record).toEqual(record)
})

// The record is still found in each case; only its author becomes null. The uncompressed key fails
// on its length, 130 digits instead of 66, while the key off the curve has the right form and
// fails in isPublicKey.
test.each([
  ['in capital letters', pub.slice(0, 2) + pub.slice(2).toUpperCase(), addressOf(key)],
  ['uncompressed', toHex(publicKeyOf(new Uint8Array(32).fill(5), false)), null],
  ['off the curve', `02${'ff'.repeat(32)}`, null],
  ['not text', 7, null],
])('the author is read, if possible, from a record whose key is %s', (_, named, author) => {
  expect(readOutputScript(recordScript('morvik-post', { pub: named })).record?.author).toBe(author)
})

test('a token is read from its inscription, even if a stranger wrote odd values into it', () => {
  const token = (fields: object) =>
    toHex(writeScript(0, OP.IF, 'ord', OP.ONE, 'application/BSV-20', 0, JSON.stringify(fields), OP.ENDIF))
  const read = (fields: object) => readOutputScript(token(fields)).inscription?.token
  expect(read({ p: 'bsv-21', op: 'transfer', id: 'ab_0', amt: 5 })).toEqual({
    op: 'transfer',
    id: 'ab_0',
    amt: '5',
    tick: '',
  })
  // String() would throw on this `op`, since its toString is not a function; textOf returns an
  // empty text for objects before it gets there.
  expect(read({ p: 'bsv-20', op: { toString: 1 }, sym: 'GOLD' })).toEqual({ op: '', id: '', amt: '', tick: 'GOLD' })
  expect(read({ p: 'brc-20' })).toBeNull()
})

test('labels end at the separator of chained protocols', () => {
  const script = toHex(
    writeScript(
      0,
      OP.IF,
      'ord',
      OP.ENDIF,
      OP.RETURN,
      '1PuQa7K62MiKCtssSLKy1kh56WWU7MtUR5',
      'SET',
      'a',
      '1',
      '|',
      'b',
      'c',
      'd',
    ),
  )
  // Without the stop at "|", the pairs would go on as "|" = "b" and "c" = "d".
  expect(readOutputScript(script).inscription?.map).toEqual({ a: '1' })
})

test('what a transaction holds is read from its scripts, or from the rows of the reader', () => {
  const plain = LockingScript.fromASM(`OP_DUP OP_HASH160 ${'ab'.repeat(20)} OP_EQUALVERIFY OP_CHECKSIG`).toHex()
  expect(ownerOfScript(plain.toUpperCase())).toMatch(/^1/)
  // One extra byte makes 26 instead of 25, so this is no longer a plain lock and nothing else.
  expect(ownerOfScript(`${plain}51`)).toBeNull()
  const inside = insideOfScripts([plain, recordScript('morvik-post', post), 'no hex', '', '6a'])
  expect(inside).toEqual({
    records: [{ tag: 'morvik-post', record: post, author: addressOf(key) }],
    inscriptions: [],
    listing: false,
  })
  const rows = [...inside.records, { tag: 'map:ord', record: { name: 'A', n: 7, x: null, deep: {} }, author: 'me' }]
  expect(insideOfRecords(rows)).toEqual({
    records: inside.records,
    inscriptions: [{ contentType: '', map: { name: 'A', n: '7' }, token: null, owner: 'me' }],
    listing: false,
  })
})
