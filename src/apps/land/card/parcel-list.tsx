// The list of plots in the open district, with buttons to found, sell or buy them.
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import { capitalised } from '#common/texts/short-text.ts'
import type { Quote } from '#games/land/quote.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Notice } from '#ui/notice.tsx'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { Parcel } from '../data/rows.ts'
import { plainError } from '../deeds/said.ts'
import { COLORS } from '../map/colors.ts'
import { BuyOrTakeBack } from '../market/sale-row.tsx'
import { SellControl } from '../market/sell-control.tsx'
import { useFacts, useLand, useStore } from '../use-land.ts'
import styles from './card.module.css'
import { detailLines, readDetails } from './details.ts'
import { bsv, costWords } from './offer.ts'
import type { Parcels } from './parcels.ts'

interface ParcelListProps {
  readonly parcels: Parcels
  /**
   * Called with a plot's id when the user wants to see its deed. The card around the list shows
   * it, not the list.
   */
  readonly onView: (parcel: string) => void
}

/**
 * The list starts folded, and its rows are not mounted until it is shown. Hiding it unmounts them,
 * so any "What's here" that was open is closed when the list comes back.
 */
export function ParcelList({ parcels: { rows, quote }, onView }: ParcelListProps) {
  const [shown, setShown] = useState(false)
  return (
    <>
      <Button aria-expanded={shown} onClick={() => setShown(!shown)}>
        {shown ? 'Hide the plots' : `Show every plot (${groupDigits(rows.length)})`}
      </Button>
      {shown && (
        <div className={styles.plots} ref={bringIntoSight}>
          {quote?.vykOnly && (
            <Notice>
              The vykes' district: founding here is for holders of a Glimwick.
              {quote.mayFound ? ' You hold one.' : ' This wallet holds none, so the plots here are not yours to found.'}
            </Notice>
          )}
          <p className="quiet">
            Each of a district's transactions is a plot. The Seat is always the first. Gold is founded, white is yours,
            green is unclaimed, aqua is for sale.{costWords(quote)}
          </p>
          <ul className={styles.parcels}>
            {rows.map((row) => (
              <ParcelCard key={row.parcel} row={row} quote={quote} onView={onView} />
            ))}
          </ul>
        </div>
      )}
    </>
  )
}

interface ParcelCardProps {
  readonly row: Parcel
  /**
   * The price of the first unclaimed plot, used here for each unclaimed row. If it is null, the
   * button stays but names no price, and null is handed to `foundOne` as the price.
   */
  readonly quote: Quote | null
  readonly onView: (parcel: string) => void
}

/**
 * One row of the list. A founded plot can show its deed, a claim, a sale or a way to sell it; an
 * unclaimed one shows a button to found it, or a note if this user may not. What the user just did
 * arrives through the stores, not through the props.
 */
function ParcelCard({ row: { parcel, structure, founder }, quote, onView }: ParcelCardProps) {
  const { own, market, founding } = useLand()
  const { deeds } = useStore(own)
  const { paid } = useStore(founding)
  // Undefined if the plot is not for sale. The listings come from the map's facts, not from the
  // read that filled the rows, so the two can change at different times.
  const sale = useFacts().listings.find((listing) => listing.parcel === parcel)
  const [isAsked, setAsked] = useState(false)
  const isOwn = market.isOwn(parcel, founder)
  // True only for a deed that is known to have no card. For a plot that is not in `deeds`, the
  // comparison is with undefined and gives false, so nobody is asked to claim a stranger's deed.
  // Until the card is claimed, the plot can't be put up for sale here.
  const lacksCard = deeds.get(parcel)?.hasCard === false
  // A plot that was just paid for can't be sold until the reader lists it.
  const isComing = paid.has(parcel) && !deeds.has(parcel)
  const held = isOwn ? COLORS.mine : COLORS.held
  // A sale comes first, so the user's own plot turns from white to aqua while it is listed. Only
  // without a sale does it matter who founded it.
  const color = sale ? COLORS.sale : founder ? held : COLORS.free
  // 12,000 sats become " · 0.00012 BSV". Both an unknown price and a price of 0 leave the button
  // without an amount.
  const price = quote?.sats ? ` · ${bsv(quote.sats, 5)}` : ''
  // Only shown for a founded plot that is not for sale; a listed one shows its price in this
  // place.
  const standing = isOwn ? 'yours' : 'founded by someone'
  return (
    <li style={{ '--mark': color } as object}>
      <header>
        <b>{capitalised(structure || 'plot')}</b>
        <small>{parcel}</small>
        <Pill aria-expanded={isAsked} aria-label={`What's at ${parcel}`} onClick={() => setAsked(!isAsked)}>
          {isAsked ? 'Hide' : "What's here"}
        </Pill>
      </header>
      {isAsked && <Details parcel={parcel} />}
      {founder ? (
        <div className={styles.deeds}>
          <small>{sale ? `for sale · ${groupDigits(sale.price)} sats` : standing}</small>
          <Pill onClick={() => onView(parcel)}>See the deed</Pill>
          {lacksCard && (
            <Button kind="main" onClick={() => void founding.claimCard(parcel)}>
              Claim your deed
            </Button>
          )}
          {sale && <BuyOrTakeBack listing={sale} priced />}
          {!sale && isOwn && !lacksCard && !isComing && <SellControl parcel={parcel} />}
        </div>
      ) : (
        <div className={styles.deeds}>
          <small>unclaimed</small>
          {quote?.mayFound === false ? (
            <small>for vyk holders</small>
          ) : (
            <Button kind="main" onClick={() => void founding.foundOne(parcel, quote?.sats ?? null)}>
              Found it{price}
            </Button>
          )}
        </div>
      )}
    </li>
  )
}

/**
 * Mounted when the user presses "What's here", so nothing is read for plots that nobody asked
 * about. In a list of 200 rows, this saves up to 200 requests.
 */
function Details({ parcel }: { parcel: string }) {
  const { address } = useStore(useLand().own)
  const read = useRead(parcel, (asked) =>
    readDetails(asked).catch((error) => {
      // Thrown again rather than turned into a value, so that the read still counts as failed and
      // its error text is the plain wording.
      throw new Error(plainError(error))
    }),
  )
  // This has to come before the check for data. A read that failed without data would otherwise
  // show the spinner for good.
  if (read.state === 'failed') return <p className="quiet">{read.error}</p>
  if (!read.data) return <Spinner label="looking…" />
  return (
    <ul className={styles.details}>
      {detailLines(read.data, address).map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  )
}
