/*
 * Loads a collection's listings page by page, lets the user pick some by hand or by price, and
 * buys the picks in one call. The choice is kept as a set of outpoints, and the picks, their total
 * and the fee estimate are worked out from it and the loaded listings at each render. The wallet's
 * answer then replaces the shop with a report of what was bought, what was skipped and why the
 * work stopped, if it did.
 */
import { type ComponentType, useEffect, useEffectEvent, useState } from 'react'
import { plainErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { OrdinalListing } from '#common/types/facade-assets.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Empty } from '#ui/empty.tsx'
import { usePriceText } from '#ui/money/price.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { ownListings } from '../listings/own-listings.ts'
import { PieceTile } from '../viewers/piece-tile.tsx'
import styles from './bulk.module.css'
import {
  BulkDialogFrame,
  BulkProgressBar,
  inTransactions,
  NoticeList,
  useBulkProgress,
  useFeeRate,
} from './progress.tsx'

/**
 * Has two uses: a page with this many listings suggests that more follow, and the fee estimate
 * counts one transaction for each such group of purchases.
 */
const PAGE = 100

interface BuyCollectionDialogProps {
  collectionId: string
  /** The collection's name. */
  collection: string
  onClose: () => void
  onState: (state: WalletState) => void
  /**
   * Draws the art of a tile. The parent supplies it, and the dialog passes null for a reference or
   * content type that is empty.
   */
  Thumb: ComponentType<{ urls: readonly string[]; reference: string | null; contentType: string | null; alt: string }>
}

/** The cheapest `count` listings. At the same price, those shown first come first. */
export const cheapest = (listings: readonly OrdinalListing[], count: number): OrdinalListing[] =>
  listings.toSorted((a, b) => a.price - b.price).slice(0, count)

/** A high estimate of the network fee for `count` purchases, in satoshis. */
export const buyingFee = (count: number, feePerKb: number): number =>
  Math.ceil(((count * 1_600 + Math.ceil(count / PAGE) * 600) * feePerKb) / 1_000)

/** Replaces the outpoint at the start of a message from the wallet with the name of that piece. */
const withName = (line: string, listings: readonly OrdinalListing[]): string => {
  // A message that starts with no known outpoint is shown unchanged.
  const listing = listings.find(({ outpoint }) => line.startsWith(outpoint))
  return listing ? line.replace(listing.outpoint, listing.name) : line
}

/** Shows what is for sale from a collection: users pick some pieces and buy them together. */
export function BuyCollectionDialog({ collectionId, collection, onClose, onState, Thumb }: BuyCollectionDialogProps) {
  // Grows as pages arrive and is never cut, so a picked listing stays available for the total and
  // for naming skipped pieces afterwards.
  const [listings, setListings] = useState<readonly OrdinalListing[]>([])
  const [hasMore, setHasMore] = useState(false)
  // Holds digits only, since the field strips everything else. Blank disables the pick button; a
  // number above what is loaded picks all the loaded listings that aren't the user's own.
  const [typed, setTyped] = useState('')
  // Outpoints rather than listings, so loading another page leaves the choice intact. Picking the
  // cheapest replaces the whole set, including picks made by hand.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  // Null until the wallet has answered. Once set, the buy button is gone, so a second purchase
  // needs a newly opened dialog.
  const [bought, setBought] = useState<Awaited<ReturnType<typeof window.quenrix.wallet.buyListings>> | null>(null)
  const priceText = usePriceText()
  const feePerKb = useFeeRate()
  const load = useAction(async (offset: number) => {
    const page = await window.quenrix.wallet.ordinalListings(collectionId, offset)
    // Uses the updater form because the list may have changed while the page was loading.
    setListings((shown) => {
      const known = new Set(shown.map(({ outpoint }) => outpoint))
      // Drops listings that are already shown, which would otherwise repeat a React key and count
      // twice in the total. The next offset is the number shown: if one of the second 100 is a
      // repeat, 199 are shown and the next page starts at 199, so pages can overlap and rely on
      // this filter.
      return [...shown, ...page.filter(({ outpoint }) => !known.has(outpoint))]
    })
    // A short page is the last one. If exactly 100 listings exist, the button for more still
    // appears, and pressing it adds nothing.
    setHasMore(page.length >= PAGE)
    return true
  })
  // An effect event lets the effect below load the first page on mount without naming the loader
  // as a dependency, which could make it load again after later renders.
  const first = useEffectEvent(() => void load.run(0))
  useEffect(() => first(), [])

  // The lock of each of the user's own listings is compared with the outpoints on sale. A match is
  // labelled as theirs, can't be pressed and is left out when the cheapest are picked.
  const own = new Set(ownListings.all().map(({ lock }) => lock))
  const others = listings.filter(({ outpoint }) => !own.has(outpoint))
  // Filters the loaded list, so the picks go to the wallet in the order shown, not in the order in
  // which they were pressed.
  const picks = listings.filter(({ outpoint }) => chosen.has(outpoint))
  const total = picks.reduce((sum, { price }) => sum + price, 0)
  const buy = useAction(async () => {
    // Each outpoint goes with the price that was on screen, so the wallet is told what the user
    // agreed to pay.
    const result = await window.quenrix.wallet.buyListings(picks.map(({ outpoint, price }) => ({ outpoint, price })))
    // Reached only if the call resolves. A rejection leaves the shop and the choice in place, with
    // the error below.
    setBought(result)
    onState(result.state)
  })
  const progress = useBulkProgress(buy.busy)
  const toggle = (outpoint: string) =>
    setChosen((before) => {
      // Copies the set because React skips the update when it gets the same object back.
      const next = new Set(before)
      // `delete` returns true if the outpoint was in the set, so one call both removes a pick and
      // tells whether to add it instead.
      if (!next.delete(outpoint)) next.add(outpoint)
      return next
    })

  return (
    <BulkDialogFrame
      title={`Buy ${collection}`}
      onClose={onClose}
      running={buy.busy}
      actions={
        <Buttons>
          <Button wide disabled={buy.busy} onClick={onClose}>
            {bought ? 'Done' : 'Cancel'}
          </Button>
          {!bought && (
            <Button wide kind="main" disabled={buy.busy || picks.length === 0} onClick={buy.run}>
              {buy.busy ? 'Buying…' : `Buy ${groupDigits(picks.length)} for ${priceText(total)}`}
            </Button>
          )}
        </Buttons>
      }
    >
      {bought ? (
        <>
          {bought.bought > 0 && (
            <Notice tone="good">
              {`Bought ${groupDigits(bought.bought)} for ${priceText(bought.paid)} ${inTransactions(bought.txids)}; network fee ${groupDigits(bought.fee)} sats. They arrive in your wallet as the network sees them.`}
            </Notice>
          )}
          {bought.stopped && <Notice tone="warn">Stopped: {plainErrorText(bought.stopped)}</Notice>}
          <NoticeList items={bought.skipped.map((line) => withName(line, listings))} what="were not bought" />
        </>
      ) : (
        <>
          <small className="quiet">For sale on the 1Sat market, cheapest first. Pick them, or pick the cheapest:</small>
          <div className={styles.tools}>
            <Field
              label="How many of the cheapest"
              hideLabel
              placeholder="how many"
              inputMode="numeric"
              autoComplete="off"
              className={styles.many}
              value={typed}
              onChange={(value) => setTyped(value.replace(/\D/g, ''))}
            />
            <Pill
              disabled={!typed || buy.busy}
              onClick={() => setChosen(new Set(cheapest(others, Number(typed)).map(({ outpoint }) => outpoint)))}
            >
              Pick the cheapest
            </Pill>
            {chosen.size > 0 && (
              <Pill disabled={buy.busy} onClick={() => setChosen(new Set())}>
                Clear
              </Pill>
            )}
            <small>{groupDigits(listings.length)} shown</small>
          </div>
          {listings.length > 0 && (
            <div className={styles.offers}>
              {listings.map(({ outpoint, name, price, picture, origin, contentType }) => (
                <PieceTile
                  key={outpoint}
                  name={name}
                  line={own.has(outpoint) ? 'yours' : priceText(price)}
                  title={`${name}: ${groupDigits(price)} sats`}
                  picked={chosen.has(outpoint)}
                  disabled={buy.busy || own.has(outpoint)}
                  onPress={() => toggle(outpoint)}
                  art={
                    <Thumb
                      urls={picture ? [picture] : []}
                      reference={origin || null}
                      contentType={contentType || null}
                      alt={name}
                    />
                  }
                />
              ))}
            </div>
          )}
          {load.busy && listings.length === 0 && <Spinner label="Loading the listings…" />}
          {!load.busy && !load.error && listings.length === 0 && (
            <Empty text="Nothing from this collection is for sale on the 1Sat market right now." />
          )}
          {hasMore && listings.length > 0 && (
            <Button busy={load.busy} disabled={buy.busy} onClick={() => load.run(listings.length)}>
              {load.busy ? 'Loading…' : 'Show 100 more'}
            </Button>
          )}
          <ErrorLine text={load.error} />
          {load.error && listings.length === 0 && <Button onClick={() => load.run(0)}>Try again</Button>}
          <BulkProgressBar p={progress} running={buy.busy} />
          <ErrorLine text={buy.error} />
          {picks.length > 0 && (
            <small className="quiet">
              {groupDigits(picks.length)} picked: {priceText(total)}, plus network fees of{' '}
              {groupDigits(buyingFee(picks.length, feePerKb))} sats at most. 100 to a transaction; an older kind of
              listing goes one to a transaction.
            </small>
          )}
        </>
      )}
    </BulkDialogFrame>
  )
}
