// The answers of the services of other chains as they document them (Solana, Jupiter, Blockscout, CoinGecko,
// Hyperliquid, electrs). The form is theirs, except inside Jupiter's token accounts, which were written from memory.
// The values are examples: nothing here was recorded.
import { associatedTokenAccount } from '#chains/solana/token-account.ts'
import { USDC_ETH, USDC_SOL } from '#chains/usdc-addresses.ts'
import { pick } from '#common/json.ts'
import { type Routes, recordIn } from '../service.ts'
import { SOL_OWNER } from './examples.ts'
import { ANY_NAME } from './form.ts'

/**
 * Solana puts this beside the `value` of both results below.
 */
const context = { apiVersion: '2.1.0', slot: 1 }

/**
 * By the method's name. The amounts are in smallest units: 1_500_000_000 is 1.5 SOL, and 2500000
 * with 6 decimals is 2.5 USDC.
 */
const SOLANA: Readonly<Record<string, unknown>> = {
  getBalance: { context, value: 1_500_000_000 },
  getTokenAccountBalance: {
    context,
    value: { amount: '2500000', decimals: 6, uiAmount: 2.5, uiAmountString: '2.5' },
  },
}

/**
 * All methods come to the service's own address, so the key has no path after "POST " and the body
 * tells them apart.
 */
export const solana: Routes = {
  'POST ': async (call) => {
    // The `id` goes back unchanged, as JSON-RPC uses it to match an answer to its question.
    const { id, method, params } = await recordIn(call)
    // Solana has no account for a token that its owner never had.
    if (method === 'getTokenAccountBalance' && pick(params, 0) !== associatedTokenAccount(SOL_OWNER))
      return { jsonrpc: '2.0', id, error: { code: -32602, message: 'Invalid param: could not find account' } }
    return { jsonrpc: '2.0', id, result: SOLANA[String(method)] }
  },
}

/**
 * The empty list under `ANY_NAME` admits any other token without checking its rows; USDC's own
 * entry is found first and is compared in full.
 */
export const tokenSearch: Routes = {
  'GET /ultra/v1/holdings/:address': () => ({
    amount: '1500000000',
    uiAmount: 1.5,
    uiAmountString: '1.5',
    tokens: {
      [ANY_NAME]: [],
      [USDC_SOL]: [
        {
          account: 'So11111111111111111111111111111111111111112',
          amount: '2500000',
          uiAmount: 2.5,
          uiAmountString: '2.5',
          isFrozen: false,
          isAssociatedTokenAccount: true,
          decimals: 6,
          programId: 'TokenkegQfeZyiNwAJbNbGKPFXCWuBvf9Ss623VQ5DA',
        },
      ],
    },
  }),
  'GET /tokens/v2/search': () => [
    {
      id: USDC_SOL,
      name: 'USD Coin',
      symbol: 'USDC',
      icon: 'https://example.com/usdc.png',
      decimals: 6,
      usdPrice: 1,
      isVerified: true,
      tags: ['verified'],
    },
  ],
}

/**
 * Decimals, rate and value are strings here. The client has to work out 2500000 / 10^6 = 2.5 USDC,
 * at 1.0 each 2.5 dollars.
 */
export const ethereumTokens: Routes = {
  'GET /api/v2/addresses/:address/token-balances': () => [
    {
      token: {
        address_hash: USDC_ETH,
        decimals: '6',
        exchange_rate: '1.0',
        icon_url: 'https://example.com/usdc.png',
        name: 'USDC',
        reputation: 'ok',
        symbol: 'USDC',
        type: 'ERC-20',
      },
      token_id: null,
      value: '2500000',
    },
  ],
}

/**
 * Coins other than Solana may have any id, but each needs a number as `usd`.
 */
export const prices: Routes = {
  'GET /api/v3/simple/price': () => ({ solana: { usd: 150.5 }, [ANY_NAME]: { usd: 1 } }),
}

/**
 * The app counts with 8 decimals: 1.5 withdrawable becomes 150_000_000, and in spot 2.5 less the
 * 0.5 on hold becomes 200_000_000.
 */
const HYPERLIQUID: Readonly<Record<string, unknown>> = {
  userAbstraction: 'disabled',
  clearinghouseState: { withdrawable: '1.5', assetPositions: [], time: 1_700_000_000_000 },
  spotClearinghouseState: { balances: [{ coin: 'USDC', token: 0, hold: '0.5', total: '2.5', entryNtl: '0.0' }] },
}

/**
 * The body's `type` picks the answer; an unlisted one gives undefined, which is a 404.
 */
export const hyperliquid: Routes = {
  'POST /info': async (call) => HYPERLIQUID[String((await recordIn(call)).type)],
}

/**
 * The balance is what came in less what was spent: 900 - 400 = 500.
 */
const stats = { funded_txo_count: 1, funded_txo_sum: 900, spent_txo_count: 1, spent_txo_sum: 400, tx_count: 2 }

/**
 * The waiting sums are zero, so the balance stays 500 whether or not they are added.
 */
export const bells: Routes = {
  'GET /address/:address': () => ({
    address: 'bel1',
    chain_stats: stats,
    mempool_stats: { ...stats, funded_txo_sum: 0, spent_txo_sum: 0 },
  }),
}
