/*
 * Feeds the scrubber a report with places, ids and amounts in nested lists, and compares the whole
 * result, so that a field which leaks or vanishes fails the test. The second test calls the two
 * wording helpers directly, with edge values such as 999 and 1,000 satoshis or a share of exactly
 * one tenth.
 */
import { expect, test } from 'vitest'
import { reportForLog, satsRange, shareWord } from './read-report.ts'

const ADDRESS = '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa'
const TXID = 'ab'.repeat(32)

test('a report leaves the phone without addresses, ids and exact amounts', () => {
  // The address among the scripts is 34 characters long, so it is dropped, not masked. The share
  // comes from the exact numbers: 480,000 / 500,000 = 0.96, which counts as "all".
  const report = reportForLog({
    addresses: 12,
    reportedSats: 500_000,
    missingSats: 480_000,
    lastChainError: `no ${ADDRESS} in ${TXID}_1 by 02${TXID} or ${'cd'.repeat(25)}`,
    receiveKnown: true,
    gaps: [
      { at: ADDRESS, missing: 999, confirmed: -5_000, pages: 2, scripts: ['p2pkh', `${ADDRESS}`, '1-of-2'] },
      { at: ADDRESS, byScript: [{ type: 'p2pk', coins: 3, sats: 70_000 }] },
    ],
  })
  expect(report).toEqual({
    addresses: 12,
    reportedSats: '100k-1M sats',
    missingSats: '100k-1M sats',
    missingShare: 'all',
    lastChainError: 'no <address> in <txid> by <pubkey> or <hex>',
    receiveKnown: true,
    gaps: [
      { gap: 1, missing: 999, confirmed: '-1k-10k sats', pages: 2, scripts: ['p2pkh', '1-of-2'] },
      { gap: 2, byScript: [{ type: 'p2pk', coins: 3, sats: '10k-100k sats' }] },
    ],
  })
  // toEqual ignores the order of keys, so the place of the share needs a check of its own.
  expect(Object.keys(report).indexOf('missingShare')).toBe(Object.keys(report).indexOf('missingSats') + 1)
  expect(reportForLog(['not a record'])).toEqual({})
})

test('amounts and shares are reported as rough words', () => {
  expect([999, 1_000, 10_000_000, 250_000_000_000].map(satsRange)).toEqual([
    '999',
    '1k-10k sats',
    '0.1-1 BSV',
    '1,000+ BSV',
  ])
  const shares = [
    [0, 5],
    [5, 0],
    [1, 20],
    [1, 10],
    [1, 2],
    [19, 20],
  ] as const
  expect(shares.map(([part, whole]) => shareWord(part, whole))).toEqual([
    'none',
    'all',
    'little',
    'some',
    'most',
    'all',
  ])
})
