/*
 * Checks that a token using the name of a known asset loses its picture and is described by its
 * id, while an ordinary token keeps both picture and name.
 */
import { expect, test } from 'vitest'
import type { HeldToken } from '#common/types/coins.ts'
import type { Holdings } from '#ui/coins/coins-hub.ts'
import { assetHeading } from './asset-heading.ts'

test.each([
  ['LANT', 'Dollars on BSV', true],
  ['MNEE', "Somebody's token, abcdef…ab_0", false],
])('$%s says "%s", with its own picture: %s', (sym, sub, hasPicture) => {
  // Six digits and 29 pairs make the 64 of a transaction id; shortened, it reads "abcdef…ab_0".
  const id = `abcdef${'ab'.repeat(29)}_0`
  const token = { id, sym, name: 'Dollars on BSV', icon: `${'c'.repeat(64)}_0`, protocol: 'bsv-21', dec: 0 } as const
  const rows: HeldToken[] = [{ ...token, confirmed: '5', pending: '0' }]
  const heading = assetHeading({ rows, rate: 0 } as unknown as Holdings, { kind: 'token', id })
  expect([heading.sub, heading.picture !== null]).toEqual([sub, hasPicture])
})
