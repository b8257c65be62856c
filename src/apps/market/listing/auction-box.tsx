import { useState } from 'react'
import { Failure } from '#common/errors.ts'
import type { Auction, MarketListing } from '#people/market/listing.ts'
import type { AuctionState } from '#people/market/reading.ts'
import { writeRecord } from '#people/market/records.ts'
import { amountIn, onlyAmount, unitOf } from '#people/market/selling/amounts.ts'
import { amountText } from '#people/market/texts.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Foot } from '#ui/frame/app-frame.tsx'
import type { Work } from '#ui/use-work.ts'
import { auctionLine, bidHint, leastBid } from './auction-texts.ts'
import { OfferQuestion } from './offer-question.tsx'

interface AuctionBoxProps {
  listing: MarketListing
  auction: Auction
  state: AuctionState | null
  work: Work
  written: (text: string) => void
}

/** How an auction stands, and a bid on it. */
export function AuctionBox({ listing, auction, state, work, written }: AuctionBoxProps) {
  const [typed, type] = useState('')
  const [offering, setOffering] = useState(false)
  const { txid, currency } = listing
  const least = leastBid(auction, state)
  const bid = () =>
    work.run(async () => {
      const amount = amountIn(typed, unitOf(currency))
      if (!amount) throw new Failure('invalid', 'name your bid')
      if (amount < least) throw new Failure('invalid', `a bid must be at least ${amountText(least, currency)}`)
      await writeRecord({ p: 'morvik-bid', listing: txid, amount })
      type('')
      written(`Your bid of ${amountText(amount, currency)} is in. If you are highest when it ends, you pay it then.`)
    })
  const stands = auctionLine(auction, state, currency)
  if (state?.ended)
    return <Foot help={stands}>{state.winner ? 'Someone else won it.' : 'It ended without a winner.'}</Foot>
  return (
    <Foot help={stands}>
      <Field
        label="Your bid"
        hideLabel
        inputMode="decimal"
        placeholder={bidHint(least, currency)}
        value={typed}
        onChange={(value) => type(onlyAmount(value))}
        after={currency === 'USD' ? 'USD' : 'sats'}
      />
      <Buttons>
        <Button wide disabled={work.busy} onClick={() => setOffering(true)}>
          Make an offer
        </Button>
        <Button wide kind="main" busy={work.busy} disabled={!typed} onClick={bid}>
          Bid
        </Button>
      </Buttons>
      {offering && <OfferQuestion listing={listing} written={written} onClose={() => setOffering(false)} />}
    </Foot>
  )
}
