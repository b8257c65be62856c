/*
 * Compares the whole text for a falling, outdated price, so a change to any part of the wording
 * shows up here.
 */
import { expect, test } from 'vitest'
import { tickerTitle } from './ticker-title.ts'

// The word "down" carries the sign, so -1.2 is written as 1.20%.
test('the title of the ticker explains the price, and says that it may be out of date', () =>
  expect(tickerTitle({ usd: 45.1, change24h: -1.2, line: null, at: 0, source: 'CoinGecko', stale: true })).toBe(
    '1 BSV = $45.10, from CoinGecko; down 1.20% over the last 24 hours (may be out of date: the price could not be read lately). Press to open the wallet.',
  ))
