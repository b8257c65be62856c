import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { activityWhen, agoText, formatAge } from './ages.ts'
import {
  bsvDecimalText,
  formatBsv,
  formatBsvOrUsd,
  formatLeastUsd,
  formatMoneyCompact,
  formatPriceSats,
  formatUsd,
  SATS_PER_BSV,
  shortBsv,
} from './money.ts'
import { changeClass, formatChangePct, formatCompact, formatSmallNumber, groupDigits } from './numbers.ts'
import { abbreviateId, shortId, shortMiddle } from './short-text.ts'

describe('amounts as text', () => {
  const cases: [text: string, expected: string][] = [
    [formatBsv(0), '0'],
    [formatBsv(1), '0.00000001'],
    [formatBsv(1000), '0.00001'],
    [formatBsv(150_000_000), '1.5'],
    [formatBsv(10_000_000_000), '100'],
    [formatBsv(123_456_789_012), '1,234.56789012'],
    [formatBsv(2_100_000_000_000_000), '21,000,000'],
    [formatBsv(-250_000), '-0.0025'],
    [shortBsv(473_599_320), '4.7359'],
    [bsvDecimalText(0), '0'],
    [bsvDecimalText(2_099_999_999_999_999), '20999999.99999999'],
    [formatUsd(0), '$0.00'],
    [formatUsd(0.0099), 'under $0.01'],
    [formatUsd(1234.5), '$1,234.50'],
    [formatUsd(-3.2), '-$3.20'],
    [formatUsd(Number.NaN), '—'],
    // An amount that ends in half a cent, worked out in two ways.
    [formatUsd((180_000 / SATS_PER_BSV) * 25), '$0.05'],
    [formatUsd(180_000 / (SATS_PER_BSV / 25)), '$0.05'],
    [formatLeastUsd(12.349), '$12.34'],
    [formatLeastUsd(1.15), '$1.15'],
    [formatPriceSats(0), '—'],
    [formatPriceSats(50, 2_000_000), '$0.0₄25'],
    [formatPriceSats(0.5), '0.5 sats'],
    [formatBsvOrUsd(null), '0 BSV'],
    [formatBsvOrUsd(2_000_000_000, 1_000_000), '$2,000'],
    [formatBsvOrUsd(50_000, 1_000_000), '$0.050'],
    [formatBsvOrUsd(0, 1_000_000), '$0'],
    [formatMoneyCompact(5), '5.0e-8 BSV'],
    [formatMoneyCompact(12_345_000_000), '120 BSV'],
    [formatMoneyCompact(1_250_000e6, 1e6), '$1.25M'],
    [formatMoneyCompact(3400e6, 1e6), '$3.4K'],
    [formatMoneyCompact(250.4e6, 1e6), '$250'],
    [formatCompact(2000), '2K'],
    [formatCompact(1_234_567), '1.2M'],
    [formatCompact(12.345), '12.35'],
    [formatChangePct(0.0123), '+1.23%'],
    [formatChangePct(-0.25), '-25.0%'],
    [formatChangePct(0), '0.00%'],
    [changeClass(-0.1), 'mf-dn'],
    [formatSmallNumber(1234.4), '1,234'],
    [formatSmallNumber(12.345), '12.35'],
    [formatSmallNumber(0.00123), '0.00123'],
    [formatSmallNumber(0.0000123), '0.0₄123'],
    [formatSmallNumber(0.00099999), '0.0₂1'],
    [formatSmallNumber(0.00009999), '0.0₃1'],
    [groupDigits(1.23456), '1.235'],
    [shortMiddle('0123456789abcde'), '0123456789abcde'],
    [shortMiddle('0123456789abcdef'), '01234567…abcdef'],
    [shortId('0123456789abcdefg'), '012345…bcdefg'],
    [abbreviateId(''), '—'],
  ]
  test.each(cases)('%s is %s', (text, expected) => expect(text).toBe(expected))
})

describe('ages', () => {
  const noon = new Date(2026, 2, 5, 12, 0, 0).getTime()
  beforeEach(() => void vi.useFakeTimers({ now: noon }))
  afterEach(() => void vi.useRealTimers())
  const secondsAgo = (seconds: number) => noon / 1000 - seconds

  test.each([
    [0, 'Pending'],
    [secondsAgo(59), 'Just now'],
    [secondsAgo(90 * 60), '1 h ago'],
    [secondsAgo(7 * 3600), new Date(2026, 2, 5, 5).toLocaleTimeString([], { hour: 'numeric', minute: '2-digit' })],
    [secondsAgo(13 * 3600), 'Yesterday'],
    [secondsAgo(37 * 3600), new Date(2026, 2, 3).toLocaleDateString([], { month: 'short', day: 'numeric' })],
  ])('a payment at %d was %s', (time, text) => expect(activityWhen({ time })).toBe(text))

  test('ages are short in tables, and longer in sentences', () => {
    expect([10, 300, 7200, 200_000].map((age) => formatAge(secondsAgo(age)))).toEqual(['10s', '5m', '2h', '2d'])
    expect([29, 30, 5400, 129_600, -3600].map((age) => agoText(noon - age * 1000))).toEqual([
      'just now',
      '1 min ago',
      '2 h ago',
      '2 d ago',
      'just now',
    ])
  })
})
