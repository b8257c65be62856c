/*
 * Shows how an auction stands and takes bids on it. A typed bid is parsed and compared with what
 * the wallet holds, then either placed at once or kept in `asked`, which opens a question that
 * places the bid itself. Both ways end in `isIn`, which resets the box and tells the caller. A
 * sold or ended auction gets a line of text in place of the bid field.
 */
import { useState } from 'react'
import { amountOf } from '#common/texts/typed-amount.ts'
import { isOver, leastBid, ownBidText, placeBid, shortText } from '#people/market/bidding.ts'
import type { Auction, MarketListing } from '#people/market/listing.ts'
import type { AuctionState } from '#people/market/reading.ts'
import { amountText, priceUnit } from '#people/market/texts.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Foot } from '#ui/frame/app-frame.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import type { Work } from '#ui/use-work.ts'
import { AUCTION_SOLD, asksBeforeBid, auctionLine, bidHint } from './auction-texts.ts'
import { BidQuestion } from './bid-question.tsx'
import { OfferQuestion } from './offer-question.tsx'

interface AuctionBoxProps {
  listing: MarketListing
  auction: Auction
  state: AuctionState | null
  isSold: boolean
  work: Work
  written: (text: string) => void
}

/**
 * Claims no result until the state says that the auction has ended, because the time can run out
 * before the result is read. "Someone else" holds because `ListingPage` shows `BuyBox` to a user
 * it knows as the winner.
 */
const endText = (state: AuctionState | null): string => {
  if (!state?.ended) return 'The winner shows in a moment.'
  return state.winner ? 'Someone else won it.' : 'It ended without a winner.'
}

/** How an auction is going, and a way to bid on it. */
export function AuctionBox({ listing, auction, state, isSold, work, written }: AuctionBoxProps) {
  const [typed, type] = useState('')
  const [offering, setOffering] = useState(false)
  const [asked, ask] = useState<{ amount: number; short: string } | null>(null)
  const usd = useBsvPrice()?.usd
  const { txid, currency } = listing
  const least = leastBid(auction, state)
  // Runs only after `placeBid` has succeeded, so a failed bid leaves the typed amount in the
  // field.
  const isIn = (amount: number) => {
    type('')
    ask(null)
    written(`Your bid of ${amountText(amount, currency)} is in. If you are highest when it ends, you pay it then.`)
  }
  const bid = () =>
    work.run(async () => {
      const amount = amountOf(typed, priceUnit(currency), { missing: 'name your bid' })
      // A shortfall does not stop the bid. It only makes the question appear, with this sentence
      // in it.
      const short = await shortText(amount, currency)
      // A bid that is too low needs no question: it is refused, with the reason.
      if (amount >= least && (short || asksBeforeBid(amount, currency, usd))) return ask({ amount, short })
      await placeBid(txid, amount)
      isIn(amount)
    })
  // Checked before the end of the auction, because an accepted offer can sell the thing while the
  // bidding still runs.
  if (isSold) return <Foot>{AUCTION_SOLD}</Foot>
  const stands = auctionLine(auction, state, currency)
  if (isOver(auction, state)) return <Foot help={stands}>{endText(state)}</Foot>
  const own = ownBidText(listing, state)
  return (
    <Foot help={own ? `${stands}. ${own}` : stands}>
      <PriceField
        label="Your bid"
        hideLabel
        placeholder={bidHint(least, currency)}
        unit={priceUnit(currency)}
        value={typed}
        onChange={type}
      />
      <Buttons>
        <Button wide disabled={work.busy} onClick={() => setOffering(true)}>
          Make an offer
        </Button>
        <Button wide kind="main" busy={work.busy} disabled={!typed} onClick={bid}>
          Bid
        </Button>
      </Buttons>
      {asked && <BidQuestion {...asked} listing={listing} onBid={isIn} onClose={() => ask(null)} />}
      {offering && <OfferQuestion listing={listing} written={written} onClose={() => setOffering(false)} />}
    </Foot>
  )
}
