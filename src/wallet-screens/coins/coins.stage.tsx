// What the wallet holds, with the dialog of one asset: ?asset=bsv, mnee, leaf or a coin's id; &tab=receive, send, swap,
// buy; &state=loading, failed or key (a wallet of a single key).
import { useEffect } from 'react'
import { chainById } from '#chains/catalogue/coins.ts'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { AssetRef, AssetTab, HeldToken } from '#common/types/coins.ts'
import type { ChainBalances } from '#common/types/facade-services.ts'
import { useCoinsHub } from '#ui/coins/coins-hub.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleState } from '../../../test/samples.ts'
import CoinsHubProvider from './hub/coins-hub-provider.tsx'
import HomeTokens from './lists/home-tokens.tsx'

/**
 * The address bar is read once, when the module loads. A `state` other than "loading", "failed" or
 * "key", or none at all, gives the normal wallet with its full answers.
 */
const wanted = new URLSearchParams(location.search)
const mode = wanted.get('state')
/**
 * Sixty-four hex digits and an output number, the form of a token's id. The held tokens, the
 * launched pools and `assetAsked` share this value, so the dialog finds a row and a live pool for
 * it.
 */
const LEAF = `${'9c'.repeat(32)}_0`

/**
 * Amounts are whole numbers of the smallest unit, as text: with `dec: 2`, "1234500" stands for
 * 12,345.00. A `valueSats` of null makes a token whose worth is unknown, so its heading shows no
 * dollars.
 */
const token = (id: string, sym: string, confirmed: string, valueSats: number | null): HeldToken => ({
  id,
  protocol: 'bsv-21',
  sym,
  dec: 2,
  confirmed,
  pending: '0',
  valueSats,
  by: [{ addr: IDENTITY.address, confirmed }],
})

/**
 * A token without a price also counts as unverified, so one missing argument gives both cases.
 */
const jupiter = (id: string, symbol: string, usdPrice?: number) => ({
  id,
  symbol,
  name: `${symbol} of Solana`,
  usdPrice,
  isVerified: usdPrice !== undefined,
})
/**
 * The price rises with the position: JUP costs 0.5, BONK 1.5, and so on up to ORCA at 5.5. ODD has
 * no price, and is therefore unverified.
 */
const MINTS = ['JUP', 'BONK', 'WIF', 'PYTH', 'RAY', 'ORCA', 'ODD'].map((sym, at) =>
  jupiter(`${sym}${'1'.repeat(40)}`, sym, sym === 'ODD' ? undefined : 0.5 + at),
)
const SOL_ADDRESS = '7xKXtg2CW87d97TXJSDpbD5jBkheTqA83TZRuJosgAsU'
/**
 * Each holding is a multiple of the first. With 4 decimals, JUP gets 123.4567 and BONK, at
 * position 1, gets 246.9134. The ids must be those of `MINTS`, or the holdings would have no
 * matching token.
 */
const held = MINTS.map(({ id }, at) => [id, [{ amount: String(1234567 * (at + 1)), decimals: 4 }]])

/**
 * Answers are found by path alone, whatever the host, so two services with the same path share an
 * entry and must be told apart by query or body. Keys are compared with `pathname`, which keeps
 * its percent signs: "$ann" has to be written as "%24ann" if the request encodes it.
 */
const ANSWERS: Readonly<Record<string, (query: URLSearchParams, body: string) => unknown>> = {
  '/api/rate': () => ({ satsPerUsd: 2_217_294 }),
  '/api/tokens/held': () => ({
    tokens: [
      token(LEAF, 'LEAF', '1234500', 5_000_000),
      token('moon', 'MOON', '100', null),
      token(MNEE_TOKEN_ID, 'MNEE', '1', 9),
    ],
  }),
  '/api/mnee/balance': () => ({ balances: [{ address: IDENTITY.address, precised: '12.5' }] }),
  '/api/mnee/config': () => ({
    fees: [
      { min: 1, max: 1_000_000, fee: 100 },
      { min: 1_000_001, max: 9e15, fee: 1000 },
    ],
  }),
  [`/api/names/for/${IDENTITY.address}`]: () => ({ name: 'ann' }),
  '/api/resolve/%24ann': () => ({ address: '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f' }),
  '/api/onramp': () => ({ publishable: 'pk', ready: true }),
  '/api/v3/simple/price': () => ({
    solana: { usd: 150 },
    hyperliquid: { usd: 35 },
    bellscoin: { usd: 0.12 },
    ethereum: { usd: 3000 },
    'usd-coin': { usd: 1 },
  }),
  '/pay/swap-quote': () => ({ receive_min: 5.83, price_impact_pct: 2.31, needs_acceptance: true }),
  '/launch/pools': () => ({ pools: [{ source: 'quenrix', status: 'live', token: LEAF, symbol: 'LEAF' }] }),
  '/tokens/v2/search': () => MINTS,
  [`/ultra/v1/holdings/${SOL_ADDRESS}`]: () => ({ tokens: Object.fromEntries(held) }),
  // Hyperliquid has two services. Here, the exchange answers, and HyperEVM always fails.
  '/info': (_, body) =>
    body.includes('spotMeta')
      ? {
          tokens: [
            { name: 'USDC', index: 0 },
            { name: 'PURR', index: 1, evmContract: { address: `0x${'9b'.repeat(20)}` } },
          ],
          universe: [],
        }
      : { balances: [{ coin: 'USDC', token: 0, total: '12.5', hold: '0' }] },
}

/**
 * Replaces the network and the wallet's facade with fixed answers, so the screen runs without
 * either.
 */
function setStage(): void {
  setHosts({ tokenSearchGap: 0 })
  answerRequests(async (url, init) => {
    const { pathname, searchParams } = new URL(url)
    // A request without a body passes the text "undefined", so an answer can search the body
    // without checking for null first.
    const answer = ANSWERS[pathname]?.(searchParams, String(init?.body))
    // A promise that never settles keeps the readers waiting, which holds the screen in its
    // loading state.
    if (mode === 'loading') return new Promise(() => {})
    // A path without an entry gets the same 503 as each request in the failed mode, so a forgotten
    // entry looks like a service that is down.
    return answer && mode !== 'failed' ? Response.json(answer) : new Response('{}', { status: 503 })
  })
  const sourceId = MAIN_ID
  const nothing = { sol: null, evm: null, bells: null, saito: null }
  const holdings = { sol: '1.25', hype: '3.5', bells: '1200.5', eth: '0', usdcEth: '0', usdcSol: '25.5', saito: null }
  // The accounts follow the mode as well: never answered for "loading", all null with a reason in
  // `why` for "key", and otherwise one address for each chain.
  fakeFacade({
    chains: {
      accounts:
        mode === 'loading'
          ? () => new Promise(() => {})
          : mode === 'key'
            ? {
                sourceId,
                ...nothing,
                why: 'Solana and the others come from a recovery phrase. This wallet is a single key.',
              }
            : {
                sourceId,
                sol: SOL_ADDRESS,
                evm: '0x9858EfFD232B4033E47d90003D41EC34EcaEda94',
                bells: 'bel1qcr8te4kr609gcawutmrza0j4xv80jy8zg9fxxr',
                saito: '24SVnBvYbTTSWt4b3yTCWRVCdQFgNJZ4VCxTTYYgS1W5j',
              },
      balances: { ...holdings, usdcHl: null, at: 0 } satisfies ChainBalances,
      preview: { fee: '0.0000441', feeIn: 'eth', isDoubtful: false },
      send: (chain, to, amount) => ({ chain, id: 'tx', to, amount, fee: '0.000005' }),
    },
    wallet: {
      receiveAddress: { address: IDENTITY.address, path: 'identity', sourceId },
      identityAddress: IDENTITY,
      identities: [{ sourceId, label: 'Quenrix', identityAddress: IDENTITY.address, active: true }],
    },
    paymail: { mine: ['ann@wallet.invalid'] },
  })
}
// Runs while the module loads, before `Coins` can render and start reading.
setStage()

const asked = wanted.get('asset')
/**
 * The order decides: the two fixed kinds first, then the ids of chains, and then any other text,
 * which opens LEAF. So "leaf" and a misspelt chain both show that token, and without `asset` no
 * dialog opens.
 */
function assetAsked(): AssetRef | null {
  if (asked === 'bsv' || asked === 'mnee') return { kind: asked }
  const chain = chainById(asked ?? '')?.id
  if (chain) return { kind: 'chain', chain }
  return asked ? { kind: 'token', id: LEAF } : null
}

/**
 * Renders nothing. It is a component because `useCoinsHub` needs the provider above it, which
 * `Coins` itself renders.
 */
function OpenAsked() {
  const hub = useCoinsHub()
  // biome-ignore lint/correctness/useExhaustiveDependencies: opened once.
  useEffect(() => {
    const asset = assetAsked()
    // A missing tab becomes undefined rather than null, as an omitted argument would. The cast
    // checks nothing, so a misspelt tab reaches the hub as it is.
    if (asset) hub?.open(asset, (wanted.get('tab') ?? undefined) as AssetTab | undefined)
  }, [])
  return null
}

/**
 * The total exceeds what is spendable by 10,000,001 satoshis, so a form that confuses the two
 * shows a visibly different amount.
 */
export const Coins = () => (
  <CoinsHubProvider state={sampleState()} total={261_500_001} spendable={251_500_000}>
    <main style={{ padding: 'var(--space-4)' }}>
      <h1>Your wallet</h1>
      <HomeTokens onManage={() => {}} />
    </main>
    <OpenAsked />
  </CoinsHubProvider>
)
