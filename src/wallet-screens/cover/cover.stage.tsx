// The dialog "Pay with another coin". With ?need=0, nobody knows how much the payment lacks.
import { useState } from 'react'
import { useRequest as answerRequests } from '#common/request.ts'
import { Button } from '#ui/controls/button.tsx'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { PayWithAnotherCoin } from './pay-with-another-coin.tsx'

/**
 * Coin amounts for the quotes. They stay the same whatever sum the dialog asks for.
 */
const PRICES: Readonly<Record<string, number>> = { SOL: 0.00067, HYPE: 0.0029, BELLS: 0.84 }

/**
 * Answers by URL path. HYPE is listed as available but its quote holds only a `detail` and no
 * amount, which shows how the dialog treats a coin that is refused late.
 */
const ANSWERS: Readonly<Record<string, (query: URLSearchParams) => object>> = {
  '/pay/assets': () => ({
    pay_in: Object.keys(PRICES).map((asset) => ({ asset, available: true })),
    limits: { min_sat: 10_000 },
  }),
  '/pay/quote': (query) =>
    query.get('pay_with') === 'HYPE'
      ? { detail: 'HYPE is resting.' }
      : { amount: PRICES[query.get('pay_with') ?? ''], price_impact_pct: 1.5, needs_acceptance: true },
  '/api/rate': () => ({ satsPerUsd: 4_000_000 }),
  '/api/v3/simple/price': () => ({ solana: { usd: 150 }, bellscoin: { usd: 0.12 } }),
}

function setStage() {
  answerRequests(async (url) => {
    const { pathname, searchParams } = new URL(url)
    const answer = ANSWERS[pathname]?.(searchParams)
    // A path without an entry gets a promise that never settles, so that request looks slow, not
    // failed.
    return answer ? Response.json(answer) : new Promise(() => {})
  })
  const sourceId = 'main'
  const holdings = { sol: '1.25', hype: '3.5', bells: '0.5', eth: null, usdcEth: null, usdcSol: null, saito: null }
  fakeFacade({
    chains: {
      accounts: { sourceId, sol: '7xKX…', evm: '0xAb…', bells: 'bel1q…', saito: 'r9…' },
      balances: { ...holdings, usdcHl: null, at: 0 },
    },
    wallet: { receiveAddress: { address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT', path: 'm', sourceId } },
  })
}

export function Cover() {
  // The initializer runs during the first render, before the dialog below is rendered. An effect
  // would be too late, since a child's effects run before its parent's.
  const [open, setOpen] = useState(() => {
    setStage()
    return true
  })
  // Without the parameter the need is 4800. Both `?need=0` and text that is no number end as null,
  // because 0 and NaN are falsy.
  const need = Number(new URLSearchParams(location.search).get('need') ?? 4800) || null
  return open ? (
    <PayWithAnotherCoin need={need} what="this payment" onDone={() => setOpen(false)} />
  ) : (
    <Button onClick={() => setOpen(true)}>Open</Button>
  )
}
