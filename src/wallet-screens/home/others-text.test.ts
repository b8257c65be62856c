/*
 * Checks the one-line text about coins besides BSV, case by case. Each row of the table names only
 * what differs from an empty wallet whose reading succeeded; the test body fills in the rest and
 * compares the exact text. The cases cover exact sums, sums with an unknown part, and sums of
 * nothing.
 */
import { expect, test } from 'vitest'
import type { HeldToken } from '#common/types/coins.ts'
import type { ChainBalances } from '#common/types/facade-services.ts'
import { MAIN_ID } from '../../../test/samples.ts'
import { othersText } from './others-text.ts'

/**
 * A zero needs no price: eth has none below, yet "$20.00 in other coins" is expected without "at
 * least".
 */
const EMPTY = { sol: '0', hype: '0', bells: '0', eth: '0', saito: '0', usdcSol: '0', usdcEth: '0', usdcHl: '0' }
const token = (valueSats: number | null): HeldToken => ({
  id: 'a',
  protocol: 'bsv-21',
  sym: 'LEAF',
  dec: 0,
  confirmed: '5',
  pending: '0',
  valueSats,
})

interface Held {
  balances?: Partial<ChainBalances>
  prices?: Record<string, number>
  dollars?: number
  /**
   * Null means unread and is kept, while a missing value becomes an empty list that was read.
   */
  rows?: HeldToken[] | null
  rowsError?: string
  hasOtherChains?: boolean
}

// At 1,000 satoshis for a dollar, "all is priced" adds 2 × 150 for sol, 5 for usdcSol, 20 for MNEE
// and 1 for the token: 326.
test.each<[string, Held, string | null]>([
  ['there is nothing else', {}, null],
  [
    'all is priced',
    { balances: { sol: '2', usdcSol: '5' }, dollars: 20, rows: [token(1_000)] },
    '$326.00 in other coins',
  ],
  ['a token has no price', { dollars: 20, rows: [token(null)] }, '$20.00 in other coins'],
  ['a coin has no price', { balances: { eth: '1' }, dollars: 20.999 }, 'at least $20.99 in other coins'],
  ['a chain is silent', { balances: { eth: null }, dollars: 20 }, 'at least $20.00 in other coins'],
  ['the tokens are unread', { dollars: 20, rows: null }, 'at least $20.00 in other coins'],
  [
    'only the wallet itself counted the tokens',
    { dollars: 20, rows: [{ ...token(null), from: 1 }], rowsError: 'No answer.' },
    'at least $20.00 in other coins',
  ],
  ['another wallet may hold some', { dollars: 20, hasOtherChains: true }, 'at least $20.00 in other coins'],
  ['all that was read is nothing', { balances: { sol: null } }, 'some coins not read yet'],
  ['nobody knows any price', { balances: { eth: '1' } }, 'more in other coins'],
])(
  'the home shows what other coins are worth when %s',
  (_, { balances, prices, dollars = 0, rows = [], rowsError = null, hasOtherChains }, text) => {
    const chains = {
      accounts: { sourceId: MAIN_ID, sol: 's', evm: '0x1', bells: 'b', saito: 's' },
      balances: { ...EMPTY, ...balances } as ChainBalances,
      prices: prices ?? { sol: 150, usdcSol: 1 },
      tokens: { sol: [], eth: [], hype: [] },
      tokensRead: true,
      reload: () => {},
    }
    expect(othersText({ mnee: { dollars, by: [] }, chains, rows, rowsError, rate: 1_000, hasOtherChains })).toBe(text)
  },
)
