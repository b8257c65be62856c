// Who names the tokens of other chains: the search for Solana's, and the explorer that lists what an Ethereum address holds.
import { USDC_ETH, USDC_SOL } from '#chains/usdc-addresses.ts'
import type { Service } from '../../service.ts'

export const tokenSearch: Service = {
  names: ['token-search'],
  hosts: (at) => ({ tokenSearch: at('token-search') }),
  routes: ({ price }) => ({
    'GET /tokens/v2/search': ({ query }) => {
      const known = {
        id: USDC_SOL,
        symbol: 'USDC',
        name: 'USD Coin',
        usdPrice: price.coins.usdcSol,
        isVerified: true,
        tags: ['verified', 'strict'],
      }
      return query.get('query')?.split(',').includes(known.id) ? [known] : []
    },
  }),
}

export const ethereumTokens: Service = {
  names: ['ethereum-tokens'],
  hosts: (at) => ({ ethereumTokens: at('ethereum-tokens') }),
  routes: ({ chains, price }) => ({
    'GET /api/v2/addresses/:address/token-balances': ({ part }) => {
      const held = chains.coins.usdcEth.balance(part('address'))
      const token = {
        type: 'ERC-20',
        address_hash: USDC_ETH,
        reputation: 'ok',
        decimals: '6',
        exchange_rate: String(price.coins.usdcEth),
        symbol: 'USDC',
        name: 'USDC',
        icon_url: null,
      }
      return held > 0n ? [{ value: String(held), token, token_id: null }] : []
    },
  }),
}
