/*
 * Checks how the balance of USDC is merged into a chain's token list, and when a chain counts as
 * partly read. Both tables pass plain data to the functions, without rendering or network.
 */
import { expect, test } from 'vitest'
import type { ChainToken } from '#chains/catalogue/chain-token.ts'
import type { ChainBalances } from '#common/types/facade-services.ts'
import { chainTokenRows, isPartlyRead } from './chain-tokens.ts'

/**
 * There is no `open` by default, so `chainTokenRows` passes such a token through unchanged.
 */
const token = (sym: string, more: Partial<ChainToken> = {}): ChainToken => ({
  chain: 'sol',
  id: sym,
  sym,
  name: sym,
  icon: null,
  amount: '5',
  usd: 5,
  known: true,
  ...more,
})
const JUP = token('JUP')
/**
 * The lower-case symbol is deliberate input: the expected "USDC" shows that the list's own name is
 * replaced.
 */
const LISTED = token('usdc', { open: 'usdcSol' })

// A known balance wins over the list: 2.5 at 0.999 gives $2.4975, and 0 removes the row. A null
// balance leaves the list's 5 and $5. USDC that the list lacks is put first, so the order matters
// too.
test.each<[string, ChainToken[] | null, string | null, string[]]>([
  ['the wallet has none, though the list still names it', [JUP, LISTED], '0', ['JUP 5 $5']],
  ['the wallet has other than the list', [JUP, LISTED], '2.5', ['JUP 5 $5', 'USDC 2.5 $2.4975']],
  ['the list does not know it yet', [JUP], '2.5', ['USDC 2.5 $2.4975', 'JUP 5 $5']],
  ['there is no list', null, '2.5', ['USDC 2.5 $2.4975']],
  ['the balance is unread', [JUP, LISTED], null, ['JUP 5 $5', 'USDC 5 $5']],
])('USDC is listed with the right amount when %s', (_, sol, usdcSol, rows) => {
  const known = {
    balances: { usdcSol } as ChainBalances,
    prices: { usdcSol: 0.999 },
    tokens: { sol, eth: null, hype: null },
  }
  expect(chainTokenRows(known, 'sol').map(({ sym, amount, usd }) => `${sym} ${amount} $${usd}`)).toEqual(rows)
})

test.each<[string, { sol?: string | null; list?: ChainToken[] | null; partly?: 'sol'[] }, boolean]>([
  ['all was read', {}, false],
  ['the coin itself is silent', { sol: null }, true],
  ['the list is silent', { list: null }, true],
  ['a part of the list is silent', { partly: ['sol'] }, true],
])('a wallet shows that something is missing when %s', (_, { sol = '1', list = [JUP], partly = [] }, isMissing) => {
  // The lists of the other two chains are null in every case, which must not affect the answer for
  // Solana.
  const data = { balances: { sol } as ChainBalances, tokens: { sol: list, eth: null, hype: null, partly } }
  expect(isPartlyRead({ ...data, tokensRead: true }, 'sol', 'sol')).toBe(isMissing)
})
