// The services that name the tokens of other chains: the search for Solana's, and the explorer that lists what an
// Ethereum address holds.
import { fromUnits } from '#chains/amounts.ts'
import { associatedTokenAccount, TOKEN_PROGRAM } from '#chains/solana/token-account.ts'
import { USDC_ETH, USDC_SOL } from '#chains/usdc-addresses.ts'
import type { Service } from '../../service.ts'

/**
 * The amount stays exact as text, while uiAmount is a floating-point number that can round large
 * sums. 1_500_000n with 6 decimals gives '1500000' and 1.5.
 */
const amountOf = (units: bigint, decimals: number) => ({
  amount: String(units),
  uiAmount: Number(units) / 10 ** decimals,
  uiAmountString: fromUnits(units, decimals),
})

export const tokenSearch: Service = {
  names: ['token-search'],
  hosts: (at) => ({ tokenSearch: at('token-search'), tokenSearchGap: 0 }),
  routes: ({ chains, price }) => ({
    'GET /ultra/v1/holdings/:address': ({ part }) => {
      // The path names the owner's wallet. The token account is derived from it, so the ledger is
      // asked by owner and the answer still names the account.
      const owner = part('address')
      const units = chains.solana.usdc(owner)
      const account = {
        account: associatedTokenAccount(owner),
        ...amountOf(units, 6),
        isFrozen: false,
        isAssociatedTokenAccount: true,
        decimals: 6,
        programId: TOKEN_PROGRAM,
      }
      // The top level is the native coin in lamports, with 9 decimals: 2_000_000_000n has the
      // uiAmount 2. USDC stands under its mint address, and is left out when the owner holds none.
      return { ...amountOf(chains.solana.lamports(owner), 9), tokens: units > 0n ? { [USDC_SOL]: [account] } : {} }
    },
    'GET /tokens/v2/search': ({ query }) => {
      // Built anew for each request, so a changed price shows in the next answer.
      const known = {
        id: USDC_SOL,
        symbol: 'USDC',
        name: 'USD Coin',
        usdPrice: price.coins.usdcSol,
        isVerified: true,
        tags: ['verified', 'strict'],
      }
      // The query is a list split at commas, and one entry must equal the mint address exactly. A
      // search for 'USDC' finds nothing, and so does a request without a query.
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
      // The value is in the smallest units, so 2 USDC reads '2000000' beside decimals '6'. A zero
      // balance gives an empty list, not a row with zero.
      return held > 0n ? [{ value: String(held), token, token_id: null }] : []
    },
  }),
}
