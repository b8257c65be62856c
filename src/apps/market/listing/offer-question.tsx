/*
 * Asks for a price and a note, then writes both to the market as an offer record for one listing.
 * The typed price stays plain text until the user confirms; only then is it turned into an amount
 * in the unit of the listing's currency. Once the record is written, the parent gets a sentence to
 * show and the question closes. The busy and error state of that action goes straight into the
 * dialog.
 */
import { useState } from 'react'
import { amountOf } from '#common/texts/typed-amount.ts'
import type { MarketListing } from '#people/market/listing.ts'
import { writeRecord } from '#people/market/records.ts'
import { amountText, oneLine, priceUnit } from '#people/market/texts.ts'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from '../market.module.css'

/**
 * The field and the record share this limit, so the cut in the record matches what the field is
 * told to accept.
 */
const NOTE_MAX = 400

interface OfferQuestionProps {
  listing: MarketListing
  written: (text: string) => void
  onClose: () => void
}

/** Offers the seller another price, with a note. */
export function OfferQuestion({ listing, written, onClose }: OfferQuestionProps) {
  const { txid, title, currency } = listing
  const [typed, type] = useState('')
  const [note, setNote] = useState('')
  const offer = useAction(async () => {
    // The amount is worked out before anything is written, so if amountOf throws, no record is
    // made and the question stays open.
    const amount = amountOf(typed, priceUnit(currency), { missing: 'name an amount for your offer' })
    // Trim before cutting, so that spaces around the note do not use up its 400 characters.
    await writeRecord({ p: 'morvik-offer', listing: txid, amount, message: note.trim().slice(0, NOTE_MAX) })
    const said = amountText(amount, currency)
    written(`Offer of ${said} sent. The seller sees it on the listing; if they take it, you can buy at that price.`)
    onClose()
  })
  return (
    <Ask
      question={`Your offer for ${oneLine(title)}`}
      line={
        <div className={styles.asked}>
          <PriceField
            focused
            label="Amount"
            placeholder={currency === 'USD' ? '$ offer' : 'sats'}
            unit={priceUnit(currency)}
            value={typed}
            onChange={type}
          />
          <Field label="a note to the seller" maxLength={NOTE_MAX} value={note} onChange={setNote} />
        </div>
      }
      yes="Make an offer"
      busy={offer.busy}
      error={offer.error}
      onYes={offer.run}
      onClose={onClose}
    />
  )
}
