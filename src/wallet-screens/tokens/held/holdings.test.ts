/*
 * Checks which token amounts usableHoldings offers for use, and how formatHoldingValue writes a
 * value in BSV or dollars.
 */
import { expect, test } from 'vitest'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { sampleTokens } from '../../../../test/samples.ts'
import { usableHoldings } from './holdings.ts'
import { formatHoldingValue } from './texts.ts'

const [leaf] = sampleTokens() as [TokenHolding]
const active = { sourceId: 'main', label: 'Main', identityAddress: '1me', active: true }
const row = (id: string, confirmed: string, addr = '1me') => ({
  id,
  protocol: 'bsv-21' as const,
  sym: 'LEAF',
  dec: 2,
  confirmed,
  pending: '0',
  by: [{ addr, confirmed }],
})

test('tokens of the active identity that only the index knows can be used, but never MNEE', () => {
  const tokens = [
    { ...leaf, amount: '400' },
    { ...leaf, id: MNEE_TOKEN_ID },
  ]
  // The index counts 1000 units of the leaf and the wallet 400, so the missing 600 become a second
  // holding. The last row is skipped because its address is not the active one.
  const rows = [row(leaf.id, '1000'), row(MNEE_TOKEN_ID, '9'), row('other', '5', '1you')]
  const amounts = usableHoldings(tokens, active, rows).map(({ id, amount }) => [id, amount])
  expect(amounts).toEqual([
    [leaf.id, '400'],
    [leaf.id, '600'],
  ])
  // Without an active identity the rows are ignored, which leaves just the wallet's own 400.
  expect(usableHoldings(tokens, undefined, rows)).toHaveLength(1)
})

// At 1,000,000 sats the text goes from eight decimals to four. A rate above 0 switches it to
// dollars.
test.each([
  [999_999, 0, '0.00999999 BSV'],
  [1_000_000, 0, '0.0100 BSV'],
  [1_234_400, 1_000, '$1,234.40'],
])('%i sats at a rate of %i are worth %s', (sats, rate, text) => expect(formatHoldingValue(sats, rate)).toBe(text))
