// @vitest-environment happy-dom
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { getBsv } from './get-bsv.ts'
import type { CoverCoin } from './offer.ts'

const toAddress = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
const coin = { asset: 'SOL', chain: 'sol', address: 'mine' } as CoverCoin
const quote = { payWith: 'SOL' as const, toSat: 50_000, amount: '0.2', impactPct: null, needsAcceptance: false }

let putBack = () => {}
afterEach(() => putBack())

test('who asks again after the app was closed does not pay for the same BSV twice', async () => {
  let status = 'waiting'
  putBack = answerRequests(async (url) =>
    Response.json(url.endsWith('/pay/create') ? { payment_id: 'p1', pay_to: 'there', amount: 0.2 } : { status }),
  )
  const facade = fakeFacade({
    wallet: { receiveAddress: { address: toAddress, path: '', sourceId: '' } },
    chains: { send: { id: 'paid' } as never },
  })
  /** Closes the app as soon as the partner turns the coin into BSV. */
  const untilTurning = async (toSat = quote.toSat) => {
    const closing = new AbortController()
    const tell = (step: number) => step === 1 && closing.abort()
    await getBsv(
      { coin, quote: { ...quote, toSat }, sourceId: null, moveAccepted: false, inDollars: true },
      tell,
      closing.signal,
    ).catch(() => {})
  }
  await untilTurning()
  // The same dollars, at a price that has moved.
  await untilTurning(50_400)
  status = 'seen'
  await untilTurning()
  expect(facade.argsOf('chains.send')).toEqual([['sol', 'there', '0.2']])
  // That one is over: its coin was sent back.
  status = 'failed'
  await untilTurning()
  expect(facade.argsOf('chains.send')).toHaveLength(2)
})
