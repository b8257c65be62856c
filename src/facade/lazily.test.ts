import { expect, test } from 'vitest'
import { isUnpaid } from '#common/errors.ts'
import { lazily } from './lazily.ts'

const NO_LINE = new TypeError('Failed to fetch dynamically imported module: https://quenrix.example/assets/tea.js')

test('a payment whose code does not come is no payment in doubt', async () => {
  const group = lazily(['pay'], async (): Promise<{ pay: () => Promise<true> }> => {
    throw NO_LINE
  })
  const failure = await group.pay().catch((error: unknown) => error)
  expect(isUnpaid(failure)).toBe(true)
  expect(String(failure)).toMatch(/did not load\. Check the connection/)
})
