import { useState } from 'react'
import { isTokenId } from '#chain/tokens/read-token.ts'
import { MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import type { HeldToken } from '#common/types/coins.ts'
import { readMarketPage } from '#pieces/coins/trade/market-page.ts'
import { useRead } from '#ui/use-read.ts'
import { pricePerToken } from './listing-buy.ts'

/** MNEE moves only with its issuer's signature, so nobody can swap it here. */
const canSwap = ({ id, protocol }: HeldToken): boolean => protocol === 'bsv-21' && id !== MNEE_TOKEN_ID

/** Which token is swapped, and what the markets say of it. */
export function useSwapToken(tokens: readonly HeldToken[], startId: string) {
  const listed = tokens.filter(canSwap)
  const start = startId === MNEE_TOKEN_ID ? '' : startId
  const [choice, setChoice] = useState({ start, picked: start, typed: null as string | null })
  // A new `startId` replaces what was chosen before.
  const { picked, typed } = start && start !== choice.start ? { picked: start, typed: null } : choice
  const id = typed ?? (picked || listed[0]?.id || '')
  const isId = isTokenId(id)
  const held = listed.find((token) => token.id === id)

  const listings = useRead(isId ? id : null, (asked) => window.quenrix.wallet.tokenListings(asked))
  const market = useRead(isId && (!held || held.quenrix) ? id : null, readMarketPage)
  const offers = listings.data?.toSorted((a, b) => pricePerToken(a) - pricePerToken(b))

  return {
    /** The tokens that can be picked. */
    listed,
    id,
    isId,
    held,
    sym: held?.sym ?? offers?.[0]?.sym ?? '',
    dec: held?.dec ?? offers?.[0]?.dec ?? 0,
    /** The id of any token, as typed; null while a held token is picked. */
    typed,
    /** What is for sale, cheapest first; undefined while it is being read. */
    offers: isId ? (offers ?? (listings.state === 'failed' ? [] : undefined)) : undefined,
    offersError: listings.error,
    readOffers: listings.again,
    /** The market page of the token if it is one of the network's own coins; otherwise null. */
    market: market.data ?? null,
    /** Whether the token is one of the network's own coins, and its market page is still being read. */
    awaitsMarket: held?.quenrix === true && market.state === 'loading',
    readMarket: market.again,
    pick: (next: string) => setChoice({ start, picked: next, typed: null }),
    type: (text: string) => setChoice({ start, picked, typed: text.trim() }),
  }
}

export type SwapToken = ReturnType<typeof useSwapToken>
