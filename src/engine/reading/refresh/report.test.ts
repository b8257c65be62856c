/*
 * Runs `reportPass` on one funded address whose only loaded coin has 5,000 satoshis, and varies
 * the reported balance and what was paid lately.
 */
import { expect, test } from 'vitest'
import { now } from '#common/clock.ts'
import { coin, phraseWallet } from '../../holdings.testing.ts'
import { newPass } from '../pass.ts'
import { reportPass } from './report.ts'

/**
 * In the last case, 8,000 - 5,000 leaves a gap of 3,000. Own payments explain 1,000 of it, so
 * 2,000 are missing.
 */
const cases: [what: string, reported: number, paidLately: number, missing: number][] = [
  ['up to 1,000 are not reported', 6_000, 0, 0],
  ['more than 1,000 are reported', 6_001, 0, 1_001],
  ['what own payments explain are not reported', 8_000, 2_500, 0],
  ['more than own payments explain are reported', 8_000, 1_000, 2_000],
]

test.each(cases)('coins that fall short of the balance by %s', async (_what, reported, paidLately, missing) => {
  const { wallet, id } = await phraseWallet()
  const [address = ''] = wallet.allAddresses()
  const pass = newPass(wallet, undefined, undefined, {})
  pass.funded.add(address)
  pass.fresh = [coin(1, { address, satoshis: 5_000 })]
  wallet.reported.set(address, { confirmed: reported, unconfirmed: 0 })
  if (paidLately) wallet.spentLately.set(address, [{ sats: paidLately, at: now() }])
  reportPass(wallet, pass)
  expect(wallet.shortfall).toEqual(missing ? [{ address, sourceId: id, missing }] : [])
  expect(wallet.lastRefreshReport?.gaps.map((gap) => gap.at)).toEqual(missing ? [address] : [])
  // `shortAt` ignores own payments: at 8,000 the address is listed even where 2,500 paid lately
  // keep it out of `shortfall`.
  expect(wallet.shortAt).toEqual(reported > 6_000 ? [address] : [])
})
