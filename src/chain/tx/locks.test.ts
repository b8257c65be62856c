/*
 * Checks what can be read from scripts alone: who owns an output, the keys of a shared lock, the
 * lock behind prefixes, a script's outline and an input's signer. The scripts are put together
 * from the few hex pieces below.
 */
import { expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { multisigOf, plainKeyOwnerOf, scriptAfterPrefixes, scriptShape, signerAddressOf } from './locks.ts'

const HASH = 'ab'.repeat(20)
const lock = `76a914${HASH}88ac`
/**
 * The last `68` is OP_ENDIF. It is written apart because the `68` before it is data, the first
 * letter of "hi".
 */
const inscription = '0063036f7264510374787400026869' + '68'
const nested = '006363516851' + '68'
/**
 * Each is a push of 33 bytes. Only the length of a key is checked, so these need not be real keys.
 */
const [a, b, c] = ['02', '03', '02'].map((first, i) => `21${first}${String(i).repeat(64)}`)

test.each([
  ['a plain lock', lock, HASH],
  ['an inscription in front', inscription + lock, HASH],
  ['an inscription behind', lock + inscription, HASH],
  ['a branch inside the envelope', nested + lock, HASH],
  ['data behind', `${lock}6a04deadbeef`, HASH],
  ['data behind that is not a script', `${lock}6a4d`, HASH],
  ['two locks', lock + lock, null],
  ['an envelope that stays open', `${lock}0063036f7264`, null],
  ['another opcode', `${lock}51`, null],
  ['a push that is cut off', `${lock}05aa`, null],
  ['a second way in behind OP_ELSE', `006367516a68${lock}`, null],
  ['a branch that only newer nodes open', `0063656768${lock}6a68`, null],
  ['only data', '006a02aabb', null],
  ['nothing', '', null],
])('the owner is found, if there is one, of an output with %s', (_, script, owner) =>
  expect(plainKeyOwnerOf(script)).toBe(owner),
)

// The refused ones ask for 3 of 2 keys, state 1 key but hold 2, or hold a key of two bytes.
test.each([
  [`52${a}${b}${c}53ae`, 2, 3],
  [`51${a}51ae`, 1, 1],
  [`53${a}${b}52ae`, null, 0],
  [`51${a}${b}51ae`, null, 0],
  [`51${a}02aabb52ae`, null, 0],
  [lock, null, 0],
])('the keys of a shared lock are read, if it is one: %s', (script, m, keys) => {
  const found = multisigOf(script)
  expect([found?.m ?? null, found?.keys.length ?? 0]).toEqual([m, keys])
})

test.each([
  [`02aabb75${inscription}${lock}`, lock],
  [`02aabb75`, null],
  [lock, null],
  [`0063036f7264${lock}`, null],
])('the lock behind the prefixes is read, if there are any: %s', (script, rest) => {
  const found = scriptAfterPrefixes(script)
  expect(found && toHex(found)).toBe(rest)
})

// With at most 3 items, the other two of the lock become `+2`. Data is counted with its push byte,
// so five letters give `<6>`.
test.each([
  [lock, 14, '76 a9 <20> 88 ac'],
  [lock, 3, '76 a9 <20> +2'],
  ['006a0568656c6c6f', 14, '00 6a <6>'],
  ['6a', 14, '6a'],
])('the outline of %s in at most %i items is "%s"', (script, max, outline) =>
  expect(scriptShape(script, max)).toBe(outline),
)

test('the signer of an input is the address of the key pushed last', () => {
  const key = '0279be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798'
  // Two bytes stand for the signature, which is not checked. A key without an item before it gives
  // null.
  expect(signerAddressOf(`02300021${key}`)).toBe('1BgGZ9tcN4rm9KBzDn7KprQz87SZ26SAMH')
  expect(signerAddressOf(`21${key}`)).toBeNull()
})
