// Tokens, and coins that are launched by steps. Each export is a member of the wallet group.
import { buyLaunchStepsFor, buyTokenListingFor } from '#chain/markets/buying-tokens.ts'
import { launchCoinFor } from '#chain/markets/launch/launch-coin.ts'
import { listTokenFor, relistTokenFor, tokenListingsOf, unlistTokenFor } from '#chain/markets/token-listings.ts'
import { sendTokenOnceFor } from '#chain/tokens/pay-once.ts'
import { fundTokenIndexingFor, launchTokenFor } from '#chain/tokens/pay-tokens.ts'
import type { CoinLaunch, TokenListing } from '#common/types/facade-assets.ts'
import { payingWith } from './paying-with.ts'
import { unlessSold } from './unless-sold.ts'

export const launchToken = payingWith('a new token', launchTokenFor)
export const sendToken = payingWith('a token payment', sendTokenOnceFor)
export const fundToken = payingWith('token indexing', fundTokenIndexingFor)
export const listToken = payingWith('tokens for sale', listTokenFor)
export const relistToken = unlessSold(payingWith('a new token price', relistTokenFor))
export const unlistToken = unlessSold(payingWith('tokens taken back', unlistTokenFor))
export const buyToken = payingWith('bought tokens', buyTokenListingFor)
export const buyLaunch = payingWith('bought tokens', buyLaunchStepsFor)
export const launchCoin = payingWith('launch a coin', (wallet, launch: CoinLaunch) => launchCoinFor(wallet, launch))

export const tokenListings = async (tokenId: string): Promise<TokenListing[]> => tokenListingsOf(String(tokenId ?? ''))
