/*
 * Checks that public and encrypted addresses are split into outpoint, key and path, that malformed
 * ones give null, and that a built address can be read back.
 */
import { expect, test } from 'vitest'
import { toBase64Url } from '#common/bytes.ts'
import { parseSiteAddress, siteAddressOf } from './site-address.ts'

const TXID = '0123456789abcdef'.repeat(4)

// The name of 68 ones fits the pattern, but decodes to 68 zero bytes instead of the required 50,
// so it gives null.
test.each([
  [`chain:${TXID}_3`, { outpoint: `${TXID}_3`, key: null, path: '' }],
  [` CHAIN:${TXID.toUpperCase()}i0#/page/tea`, { outpoint: `${TXID}_0`, key: null, path: '/page/tea' }],
  [`void:${TXID}i12.void#${'k'.repeat(22)}`, { outpoint: `${TXID}_12`, key: 'k'.repeat(22), path: '' }],
  [`void:${'1'.repeat(68)}.void`, null],
  [`chain:${TXID}`, null],
  ['https://tea.example', null],
])('the address %s is read as %j', (address, expected) => expect(parseSiteAddress(address)).toEqual(expected))

// Txid and key are filled with the lowest or the highest byte, the two ends where the length of a
// Base58 name could differ.
test.each([['00'], ['ff']])('the name of a .void site is 68 letters long, and gives place and key back', (byte) => {
  const key = toBase64Url(new Uint8Array(16).fill(Number.parseInt(byte, 16)))
  const outpoint = `${byte.repeat(32)}_0`
  const address = siteAddressOf(outpoint, key)
  expect(address).toMatch(/^void:\w{68}\.void$/)
  expect(parseSiteAddress(`${address}#/later`)).toEqual({ outpoint, key, path: '/later' })
})
