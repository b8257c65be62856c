// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { HeldToken } from '#common/types/coins.ts'
import { HomeTokenList } from './home-token-list.tsx'

afterEach(cleanup)

// The limit of 100 leaves room for buttons that are not tokens, such as "Swap" and "Manage
// tokens".
test('the home only draws the first of the thousands of tokens that a stranger can send', () => {
  // A confirmed amount of 1 makes each token count as held, so its row shows without unfolding
  // anything.
  const rows: HeldToken[] = Array.from({ length: 3_000 }, (_, n) => ({
    id: `${n}`,
    protocol: 'bsv-21',
    sym: `SPAM${n}`,
    dec: 0,
    confirmed: '1',
    pending: '0',
  }))
  render(<HomeTokenList total={5_000} rate={0} mnee={null} rows={rows} onOpen={() => {}} onManage={() => {}} />)
  expect(screen.getByText('$SPAM0')).toBeTruthy()
  expect(screen.getAllByRole('button').length).toBeLessThan(100)
})
