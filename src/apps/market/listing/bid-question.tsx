// The question before a bid. A bid is public, and a promise to pay.
import { placeBid } from '#people/market/bidding.ts'
import type { MarketListing } from '#people/market/listing.ts'
import { amountText, oneLine } from '#people/market/texts.ts'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Price } from '#ui/money/price.tsx'
import { useAction } from '#ui/use-action.ts'

interface BidQuestionProps {
  listing: MarketListing
  amount: number
  /** A sentence for when the wallet holds less than the bid; "" otherwise. */
  short: string
  onBid: (amount: number) => void
  onClose: () => void
}

export function BidQuestion({ listing, amount, short, onBid, onClose }: BidQuestionProps) {
  const { txid, title, currency } = listing
  const said = amountText(amount, currency)
  const bid = useAction(async () => {
    await placeBid(txid, amount)
    onBid(amount)
  })
  return (
    <Ask
      question={`Bid ${said} on ${oneLine(title)}?`}
      line={
        <>
          <p>
            If you are highest when it ends, you pay it then. Everybody can see your bid, and you cannot take it back.
          </p>
          {short && <p>{short}</p>}
        </>
      }
      {...(currency === 'BSV' && { facts: { 'You bid': <Price sats={amount} /> } })}
      yes={`Bid ${said}`}
      busy={bid.busy}
      error={bid.error}
      onYes={bid.run}
      onClose={onClose}
    />
  )
}
