import { useState } from 'react'
import { isTokenId } from '#chain/tokens/read-token.ts'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { readMarketPage } from '#pieces/coins/trade/market-page.ts'
import { useRead } from '#ui/use-read.ts'
import { pricePerToken } from './listing-buy.ts'

/** Whether a token can be swapped here. MNEE can't, since its issuer has to sign every transfer. */
const canSwap = ({ id, protocol }: HeldToken): boolean => protocol === 'bsv-21' && id !== MNEE_TOKEN_ID

/** Returns the chosen token, with its offers on the market. */
export function useSwapToken(tokens: readonly HeldToken[], startId: string) {
  const listed = tokens.filter(canSwap)
  const start = startId === MNEE_TOKEN_ID ? '' : startId
  const [choice, setChoice] = useState({ start, picked: start, typed: null as string | null })
  // If `startId` changes, it replaces the user's choice.
  const { picked, typed } = start && start !== choice.start ? { picked: start, typed: null } : choice
  const id = typed ?? (picked || listed[0]?.id || '')
  const isId = isTokenId(id)
  const held = listed.find((token) => token.id === id)

  const listings = useRead(isId ? id : null, (asked) => window.quenrix.wallet.tokenListings(asked))
  const market = useRead(isId && (!held || held.quenrix) ? id : null, readMarketPage)
  const offers = listings.data?.toSorted((a, b) => pricePerToken(a) - pricePerToken(b))

  return {
    /** The tokens that the user holds and can swap. */
    listed,
    id,
    isId,
    held,
    sym: held?.sym ?? offers?.[0]?.sym ?? '',
    dec: held?.dec ?? offers?.[0]?.dec ?? 0,
    /** The token id that the user typed; null unless they chose "Another token…". */
    typed,
    /**
     * The token's offers on the market, cheapest first. Also empty if they could not be read. Undefined until they have
     * been read once, or if `id` is not a token id.
     */
    offers: isId ? (offers ?? (listings.state === 'failed' ? [] : undefined)) : undefined,
    offersError: listings.error,
    readOffers: listings.again,
    /** The market page of a token launched on Quenrix's network; null for other tokens, and if it was not read. */
    market: market.data ?? null,
    /** Whether the user holds a token that has a market page, and that page is still being read. */
    awaitsMarket: held?.quenrix === true && market.state === 'loading',
    readMarket: market.again,
    pick: (next: string) => setChoice({ start, picked: next, typed: null }),
    type: (text: string) => setChoice({ start, picked, typed: text.trim() }),
  }
}

export type SwapToken = ReturnType<typeof useSwapToken>
