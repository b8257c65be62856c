// Lets the user buy a thing or make an offer for it. Before anything is paid, one question shows the total.
import { useState } from 'react'
import { BoughtBefore, buyListing, type Deal, dealFor } from '#people/market/buying/buy.ts'
import { SHIP_TO_MAX } from '#people/market/buying/shipping.ts'
import type { MarketListing } from '#people/market/listing.ts'
import type { MarketOffer, MarketShop } from '#people/market/reading.ts'
import { amountText, moneyText, oneLine, priceText, shortPerson } from '#people/market/texts.ts'
import { marketPictureUrl } from '#people/pictures/references.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { TextBox } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Foot } from '#ui/frame/app-frame.tsx'
import { Price } from '#ui/money/price.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { useAction } from '#ui/use-action.ts'
import type { News, Work } from '#ui/use-work.ts'
import market from '../market.module.css'
import { boughtNews } from '../orders/offered.ts'
import { MarketPicture, signOf } from '../picture.tsx'
import { AUCTION_SOLD } from './auction-texts.ts'
import styles from './listing.module.css'
import { OfferQuestion } from './offer-question.tsx'

interface BuyBoxProps {
  listing: MarketListing
  me: string | null
  offers: readonly MarketOffer[]
  shop: MarketShop | null
  /** The amount of the user's winning bid; null if no win is known. */
  won: number | null
  /** Whether the thing is sold by auction, so that there is no price for everybody. */
  isAuction: boolean
  isAuctionSold: boolean
  work: Work
  written: (text: string) => void
  onBought: (news: News) => void
}

export function BuyBox({ listing, me, offers, shop, won, isAuction, isAuctionSold, ...on }: BuyBoxProps) {
  const { work, written, onBought } = on
  const { kind, currency } = listing
  const [shipTo, setShipTo] = useState('')
  const [asked, ask] = useState<{ deal: Deal; price: string } | null>(null)
  const [offering, setOffering] = useState(false)
  const own = offers.filter(({ buyer }) => buyer === me)
  const taken = own.find(({ status }) => status === 'accepted')
  const isReady = kind !== 'good' || shipTo.trim() !== ''

  /** Asks the network for the total first, so that the question can show it. */
  const want = (price: number | undefined, offer?: string) =>
    work.run(async () => {
      const deal = await dealFor(listing, { shipTo, price, offer }).catch(tellBefore(onBought))
      if (deal) ask({ deal, price: price === undefined ? priceText(listing) : moneyText(price, currency) })
    })
  // If the user is being asked whether to buy, keep that question open: they may be the one who has just bought the
  // thing.
  if (isAuctionSold && !asked) return <Foot>{AUCTION_SOLD}</Foot>
  const button = won === null ? `Buy for ${priceText(listing)}` : `You won: pay ${amountText(won, currency)}`
  return (
    <Foot help="Nothing is paid until you have seen the total and said yes.">
      {kind === 'good' && (
        <TextBox
          label="Ship to"
          hideLabel
          rows={2}
          maxLength={SHIP_TO_MAX}
          autoComplete="street-address"
          placeholder="Name and address to ship it to. Only the seller can read them."
          value={shipTo}
          onChange={setShipTo}
        />
      )}
      {own
        .filter((offer) => offer !== taken)
        .map(({ txid, amount, status }) => (
          <p key={txid} className="quiet">
            You offered {amountText(amount, currency)}: {status === 'accepted' ? 'taken' : 'waiting for the seller'}
          </p>
        ))}
      <Buttons>
        {kind !== 'ordinal' && !taken && won === null && (
          <Button wide disabled={work.busy} onClick={() => setOffering(true)}>
            Make an offer
          </Button>
        )}
        {(!isAuction || won !== null) && (
          <Button
            wide
            kind={taken ? 'plain' : 'main'}
            busy={work.busy}
            disabled={!isReady}
            onClick={() => want(won ?? undefined)}
          >
            {button}
          </Button>
        )}
        {taken && (
          <Button wide kind="main" busy={work.busy} disabled={!isReady} onClick={() => want(taken.amount, taken.txid)}>
            Buy at your offer, {amountText(taken.amount, currency)}
          </Button>
        )}
      </Buttons>
      {asked && <BuyQuestion {...asked} shop={shop} onClose={() => ask(null)} onBought={onBought} />}
      {offering && <OfferQuestion listing={listing} written={written} onClose={() => setOffering(false)} />}
    </Foot>
  )
}

/** If the user had already bought the thing and the answer was lost, treats that like a purchase made now. */
const tellBefore = (onBought: (news: News) => void) => (error: unknown) => {
  if (!(error instanceof BoughtBefore)) throw error
  onBought({ tone: 'good', text: error.message })
}

interface BuyQuestionProps {
  deal: Deal
  /** The text for the price of the listing, of the winning bid, or of the accepted offer. */
  price: string
  shop: MarketShop | null
  onClose: () => void
  onBought: (news: News) => void
}

function BuyQuestion({ deal, price, shop, onClose, onBought }: BuyQuestionProps) {
  const { listing, total, inEscrow, shipTo, pay } = deal
  const { title, seller_addr: seller, imgs, kind } = listing
  const person = usePerson(seller)
  const buy = useAction(async () => {
    const bought = await buyListing(deal).catch(tellBefore(onBought))
    if (!bought) return
    onBought(boughtNews('Bought. Follow it under "My orders".', bought.shipped))
  })
  const lines = [
    'before' in pay &&
      'You sent this payment before and got no answer. You can safely send it again: you only pay once.',
    inEscrow
      ? 'Your money waits in escrow. The seller gets it once you say that it arrived.'
      : 'The seller is paid at once.',
  ].filter(Boolean)
  return (
    <Ask
      picture={<MarketPicture now src={marketPictureUrl(imgs[0])} fallback={signOf(kind)} className={styles.thing} />}
      question={`Buy ${oneLine(title)} for ${price}?`}
      {...(lines.length > 0 && { line: lines.join(' ') })}
      facts={{
        // Exact to the satoshi, but without the miners' fee.
        'You pay': <Price sats={total} />,
        Seller: [shop ? oneLine(shop.name) : person?.name, shortPerson(seller)].filter(Boolean).join(', '),
        ...(shipTo && { 'Ships to': <span className={market.said}>{shipTo}</span> }),
      }}
      yes={`Buy for ${price}`}
      busy={buy.busy}
      error={buy.error}
      onYes={buy.run}
      onClose={onClose}
    />
  )
}
