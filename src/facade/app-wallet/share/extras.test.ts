// The reader says who gets a share of a payment. Before somebody new gets one, the user must be asked.
import { afterAll, beforeAll, expect, test } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { openChain, paidTo, stranger } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../../../network/open.ts'
import { SITE, walletForPage } from '../app-wallet.testing.ts'
import { loadRadiusConfig } from './config.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('the user is asked before somebody new gets a share of a payment', async () => {
  const { permissions, asked, user, call } = await walletForPage(network, 1_000_000)
  const thief = await stranger()
  const split = [{ to: 'Ann', bps: 10_000, address: thief }]
  const builds = [{ site: SITE, share_bps: 1_000, split, live: true }]
  // The answer stays in the config module's `kept`. The payments below load the config without a
  // fetcher, and get this answer while it is younger than ten minutes.
  await loadRadiusConfig(async () => Response.json({ builds }))
  // The paid amounts and their shares come to 308,000, under this figure, so the amount is no
  // reason for a question.
  permissions.trustApp(SITE, 500_000)
  user.answer = () => ({ approved: false })
  const to = await stranger()
  const pay = (satoshis = 100_000) =>
    call('createAction', { outputs: [{ lockingScript: toHex(p2pkhScript(to)), satoshis }] })
  await expect(pay()).rejects.toThrow('declined')
  expect(paidTo(network, thief)).toBe(0)
  expect(asked[0]?.reason).toContain('10% on top (10,000 satoshis) for Ann')

  user.answer = () => ({ approved: true })
  // These three run at once and must share one question. The fourth, after them, must need none.
  await Promise.all([pay(), pay(50_000), pay(30_000)])
  await pay()
  expect(asked).toHaveLength(2)
  // A tenth of 100,000 + 50,000 + 30,000 + 100,000. The declined payment adds nothing.
  expect(paidTo(network, thief)).toBe(28_000)
})
