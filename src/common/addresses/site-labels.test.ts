import { expect, test } from 'vitest'
import { siteLabel, siteShortLabel, urlHost } from './site-labels.ts'

const TXID = '0123456789abcdef'.repeat(4)
const NAMED = `${'A'.repeat(62)}xyz789`

test.each([
  ['https://www.tea.example:81/a?b', 'tea.example:81', 'tea.example:81'],
  ['tea.example/menu', 'tea.example/menu', 'tea.example'],
  [`chain:${TXID}_3`, '⛓ on chain …abcdef', '⛓ a site on chain'],
  [`chain:${TXID}_3#/join/TEA`, '⛓ on chain …abcdef', '⛓ a site on chain'],
])('%s is called %s or %s', (address, short, long) => {
  expect([siteShortLabel(address), siteLabel(address)]).toEqual([short, long])
})

test.each([
  [`VOID:${NAMED}.void`, '.void …xyz789'],
  [`void:${TXID.toUpperCase()}i0.void#key`, '.void 01234567…'],
  [`void:${NAMED}.void/more`, '.void'],
])('%s is called %s', (address, label) => expect(siteShortLabel(address)).toBe(label))

test('text that is not an address is shown as it is', () => expect(urlHost('nowhere at all')).toBe('nowhere at all'))
