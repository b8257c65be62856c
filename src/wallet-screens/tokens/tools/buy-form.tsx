/*
 * Reads the open listings for one token id and buys them one at a time. The id typed or picked,
 * the listings found for it and the shared task drive the form: `show` fills the list, `press`
 * passes a listing through the second look, and `buy` pays and removes its row. Changing the id
 * empties the list. The work goes through `task.run` and not the panel's `run`, which is why
 * success leaves the form open.
 */
import { useState } from 'react'
import { isTokenId } from '#chain/tokens/read-token.ts'
import { borrowedNote, isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import { Failure } from '#common/errors.ts'
import { groupDigits, groupWhole } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { TokenListing } from '#common/types/facade-assets.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { useRowsMoved } from '#ui/lists/use-rows-moved.ts'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { Notice } from '#ui/notice.tsx'
import { moneyText } from '../../send/amount.ts'
import type { ToolFormProps } from './form.ts'
import styles from './tools.module.css'

/**
 * An empty market is a normal answer here and not a failure, so the task ends as done.
 */
const countText = (count: number): string =>
  count === 0
    ? 'Nobody is selling that token right now.'
    : `${count} ${count === 1 ? 'listing' : 'listings'}, cheapest per token first.`

/** Buys a token from other people's listings. The form stays open after a purchase. */
export function BuyForm({ held, task }: ToolFormProps) {
  const [typed, setTyped] = useState('')
  const [listings, setListings] = useState<readonly TokenListing[]>([])
  const id = typed.trim()
  const usd = useBsvPrice()?.usd
  // Listings belong to the id they were read for, so a new id drops them at once. Otherwise `buy`
  // would send the new id with an old listing. Both inputs are disabled while a task is busy, so
  // the id cannot change during a read either.
  const ask = (next: string) => {
    setTyped(next)
    setListings([])
  }

  const show = () =>
    task.run('reading the market…', async () => {
      // Checked inside the task, so that a malformed id shows up as the task's error and the
      // market is not asked.
      if (!isTokenId(id)) throw new Failure('invalid', "Paste the token's id: its launch output, <txid>_<vout>.")
      const found = await window.quenrix.wallet.tokenListings(id)
      setListings(found)
      return countText(found.length)
    })

  const buy = ({ outpoint, amt, script, price, dec, sym }: TokenListing) =>
    task.run('buying…', async () => {
      const { txid } = await window.quenrix.wallet.buyToken({ id, listing: { outpoint, amt, script, price } })
      // Runs only after the purchase succeeded; a failed one throws above and keeps its row.
      setListings((last) => last.filter((listing) => listing.outpoint !== outpoint))
      return `Bought ${formatTokenAmount(amt, dec)} ${sym} for ${groupDigits(price)} sats. Transaction ${txid.slice(0, 16)}…`
    })

  // The name comes from the first listing, so the warning about a borrowed name can appear only
  // after listings were found.
  const sym = listings[0]?.sym ?? ''
  // When a bought row disappears, the next one slides under the user's finger. The Buy buttons are
  // disabled while this is true, so a double tap cannot buy a second listing.
  const isMoved = useRowsMoved(listings.map(({ outpoint }) => outpoint))
  const { look, asking } = useSecondLook()
  const press = (listing: TokenListing) =>
    look({
      satoshis: listing.price,
      question: `Buy ${formatTokenAmount(listing.amt, listing.dec)} ${listing.sym} for ${moneyText(listing.price, usd)}?`,
      yes: 'Buy now',
      go: () => buy(listing),
    })
  return (
    <div className={styles.form}>
      {held.length > 0 && (
        <Select
          label="One you hold"
          options={[['', 'pick one, or paste an id below'], ...held.map((token) => [token.id, token.symbol] as const)]}
          value=""
          onChange={ask}
          disabled={task.busy}
        />
      )}
      <Field
        label="Token id"
        placeholder="its launch output, txid_0"
        mono
        value={typed}
        disabled={task.busy}
        onChange={ask}
      />
      <Button kind="main" wide disabled={task.busy} onClick={show}>
        Show listings
      </Button>
      {isBorrowedName(sym) && <Notice tone="warn">{borrowedNote(sym)}</Notice>}
      {listings.length > 0 && (
        <ul aria-label="Listings" className={styles.rows}>
          {listings.map((listing) => (
            <li key={listing.outpoint}>
              <span>
                <b>{`${formatTokenAmount(listing.amt, listing.dec)} ${listing.sym}`}</b>
                <small>
                  {groupDigits(listing.price)} sats · {groupWhole(listing.pricePer)} per token
                </small>
              </span>
              <Button disabled={task.busy || isMoved} onClick={() => press(listing)}>
                Buy
              </Button>
            </li>
          ))}
        </ul>
      )}
      {asking}
    </div>
  )
}
