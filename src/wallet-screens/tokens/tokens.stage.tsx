// The screens for tokens, with a small wallet and fixed answers from the services.
import { useRequest as answerRequests } from '#common/request.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { CoinTradePanel } from '#pieces/coins/trade/coin-trade-panel.tsx'
import type { CoinMarketPage } from '#pieces/coins/trade/market-page.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleState, sampleTokens, YOURS_ID } from '../../../test/samples.ts'
import { TokenSwapPanel } from './swap/token-swap-panel.tsx'
import TokensView from './tokens-view.tsx'

/**
 * Satoshis for a dollar, so 1 BSV is 100,000,000 / 2,217,294, or about $45.10.
 */
const RATE = 2_217_294
/**
 * Taken from the sample wallet, so that the row from the index and the token in the wallet's state
 * have the same id.
 */
const LEAF = sampleTokens()[0]?.id ?? ''
const FOX = `${'f0'.repeat(32)}_0`

/**
 * Three different kinds of rows. LEAF has two decimal places, so 1234500 units are 12,345 tokens,
 * and some are pending or listed. FOX lies in two wallets, whose 30,000,000 and 10,000,000 add up
 * to `confirmed`; it has a value and a market page. OAK has neither. Keep each `by` in step with
 * its total.
 */
const rows: HeldToken[] = [
  {
    id: LEAF,
    protocol: 'bsv-21',
    sym: 'LEAF',
    name: 'Leaves of the first tree',
    dec: 2,
    confirmed: '1234500',
    pending: '50000',
    by: [{ addr: IDENTITY.address, confirmed: '1234500', pending: '50000', listed: '20000' }],
  },
  {
    id: FOX,
    protocol: 'bsv-21',
    sym: 'FOX',
    dec: 0,
    confirmed: '40000000',
    pending: '0',
    by: [
      { addr: IDENTITY.address, confirmed: '30000000', pending: '0', listed: '0' },
      { addr: '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo', confirmed: '10000000', pending: '0', listed: '0' },
    ],
    valueSats: 31_000_000,
    change24h: -0.034,
    quenrix: true,
  },
  {
    id: `${'0a'.repeat(32)}_0`,
    protocol: 'bsv-21',
    sym: 'OAK',
    dec: 0,
    confirmed: '1200',
    pending: '0',
    by: [{ addr: IDENTITY.address, confirmed: '1200' }],
    from: 1_790_000_000_000,
  },
]

/**
 * Amounts have two decimal places: 10000 units are 100 tokens, so 230,000,000 satoshis make
 * 2,300,000 for each token.
 */
const listing = (letter: string, amt: string, price: number) => ({
  outpoint: `${letter.repeat(64)}_0`,
  amt,
  price,
  script: '',
  dec: 2,
  sym: 'LEAF',
  pricePer: price / (Number(amt) / 100),
  owner: IDENTITY.address,
})

/**
 * `v` is the output index and keeps the outpoints apart, as all steps share one transaction id.
 */
const step = (v: number, price: number, kind: string) => ({
  outpoint: `${'ab'.repeat(32)}_${v}`,
  amt: '10000000',
  price,
  kind,
  script: '00',
})

/**
 * A market on the ladder by default. `change` is spread last, so it replaces whole fields, such as
 * the route.
 */
const market = (change: Partial<CoinMarketPage> = {}): CoinMarketPage => ({
  coin: { token: FOX, symbol: 'FOX', decimals: 0, launchTxid: 'ab'.repeat(32) },
  route: 'ladder',
  ladder: { sold: 1 },
  book: { asks: [] },
  price: 0.9,
  ...change,
})

/**
 * Looks only at the path, so the addresses in a query don't change the answer. Null stands for an
 * unknown path.
 */
function answer(url: string): unknown {
  const { pathname } = new URL(url)
  // The failed address makes the screen show its warning next to the rows.
  if (pathname === '/api/tokens/held') return { tokens: rows, failed: ['1CW8LfhJtXtqc9vuend5p1PiAqxCYp4PdL'] }
  if (pathname === '/api/rate') return { satsPerUsd: RATE }
  if (pathname === '/api/mnee/config') return { fees: [{ min: 0, max: 1_000_000, fee: 500 }] }
  if (pathname === '/api/mnee/balance') return { balances: [{ address: IDENTITY.address, precised: 12.5 }] }
  if (pathname.startsWith('/api/market/')) return market()
  if (pathname.startsWith('/api/launch/'))
    return { steps: [step(0, 4_000_000, 'sold'), step(1, 9_000_000, 'open'), step(2, 14_000_000, 'open')] }
  return null
}

// Runs when the module is loaded, before any of the components below can ask for something.
answerRequests(async (url) => {
  const found = answer(url)
  return found === null ? new Response(null, { status: 404 }) : Response.json(found)
})
// Only the first wallet is active. The second holds the other part of FOX, so that row shows a
// wallet the user could switch to.
fakeFacade({
  wallet: {
    identities: [
      { sourceId: MAIN_ID, label: 'Quenrix', identityAddress: IDENTITY.address, active: true },
      {
        sourceId: YOURS_ID,
        label: 'Old Yours wallet',
        identityAddress: '1AziT9pd9i685oLj7Ppt38nCzchRjrvaNo',
        active: false,
      },
    ],
    tokenListings: [listing('a', '10000', 230_000_000), listing('b', '50000', 1_500_000_000)],
  },
})

const place = { maxWidth: 'var(--column)', margin: '0 auto', padding: 'var(--space-4)' }

export const Tokens = () => (
  <main style={place}>
    <TokensView state={sampleState()} />
  </main>
)

/**
 * With 3 BSV to spend, the listing for 2.3 BSV can be bought, but the one for 15 BSV can't.
 */
export const TokenSwap = () => (
  <main style={place}>
    <h1>Swap</h1>
    <TokenSwapPanel tokens={rows} startId={LEAF} bsvSats={300_000_000} rate={RATE} />
  </main>
)

const noop = () => {}

/**
 * Shows both routes: a ladder with a known rate and coins to sell, then a pool with an unknown
 * rate and nothing held.
 */
export const CoinTrade = () => (
  <main style={{ ...place, display: 'grid', gap: 'var(--space-6)' }}>
    <h1>Trade</h1>
    <CoinTradePanel m={market()} rate={RATE} held={30_000_000n} onDone={noop} />
    <CoinTradePanel
      m={market({ route: 'pool', pool: { bsv: '300000000', coins: '200000000' } })}
      rate={0}
      held={0n}
      onDone={noop}
    />
  </main>
)
