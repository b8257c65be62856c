/*
 * Compares the scripts that the inscription writer makes with hex put together by other means: by
 * the BSV library from opcodes, or by hand. One script with labels is also read back, so writer
 * and reader have to agree. The lock is always that of one owner, whose address and hash must
 * belong together.
 */
import { LockingScript } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { readOutputScript } from '../records/read.ts'
import { inscriptionScriptHex } from './write.ts'

const OWNER = '1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH'
const OWNER_HASH = '751e76e8199196d454941c45d1b3a323f1433bd6'
const hexOf = (text: string) => toHex(utf8(text))

// The form that the 1Sat ordinals and MAP protocols publish, in opcodes.
test('an inscription with labels has the published form', () => {
  const published = LockingScript.fromASM(
    [
      `0 OP_IF ${hexOf('ord')} OP_1 ${hexOf('text/plain')} 0 ${hexOf('Hello, ordinals!')} OP_ENDIF`,
      `OP_DUP OP_HASH160 ${OWNER_HASH} OP_EQUALVERIFY OP_CHECKSIG`,
    ].join(' '),
  ).toHex()
  const labels = ['1PuQa7K62MiKCtssSLKy1kh56WWU7MtUR5', 'SET', 'app', 'quenrix', 'number', '3']
  // Adding 0x100 and dropping the first digit pads the length to two hex digits: "SET" gives
  // 0x103, then "03". A length below 76 is its own push opcode.
  const pushes = labels.map((text) => (text.length + 0x100).toString(16).slice(1) + hexOf(text)).join('')
  const body = utf8('Hello, ordinals!')
  expect(inscriptionScriptHex(OWNER, 'text/plain', body)).toBe(published)
  expect(inscriptionScriptHex(OWNER, 'text/plain', body, {})).toBe(published)
  expect(inscriptionScriptHex(OWNER, 'text/plain', body, { app: 'quenrix', none: null, number: 3 })).toBe(
    `${published}6a${pushes}`,
  )
  expect(readOutputScript(`${published}6a${pushes}`)).toEqual({
    inscription: { contentType: 'text/plain', map: { app: 'quenrix', number: '3' }, token: null, owner: OWNER },
  })
})

// The leading 00 is the tag of the body. An empty body is a second 00, the byte 01 stays a push of
// one byte instead of OP_1, and 76 bytes need OP_PUSHDATA1 (4c) before their length, which is also
// 4c.
test.each([
  ['nothing', '', '000068'],
  ['the byte 01', '01', '00010168'],
  ['76 bytes', 'ab'.repeat(76), `004c4c${'ab'.repeat(76)}68`],
])('an inscription with a body of %s has the published form', (_, body, end) => {
  expect(inscriptionScriptHex(OWNER, '', fromHex(body))).toBe(`0063036f72645100${end}76a914${OWNER_HASH}88ac`)
})

test('labels without values still begin an empty list, and a wrong address is refused', () => {
  // The object has a key, so the label part is written, but its undefined value is dropped. What
  // remains is OP_RETURN, the prefix of 34 bytes (22) and "SET".
  expect(inscriptionScriptHex(OWNER, 'a', utf8('b'), { name: undefined })).toMatch(/6a22[0-9a-f]{68}03534554$/)
  expect(() => inscriptionScriptHex('1Nobody', 'a', utf8('b'))).toThrow('That is not a valid Bitcoin SV address.')
})
