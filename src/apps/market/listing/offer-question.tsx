import { useState } from 'react'
import { Failure } from '#common/errors.ts'
import type { MarketListing } from '#people/market/listing.ts'
import { writeRecord } from '#people/market/records.ts'
import { amountIn, onlyAmount, unitOf } from '#people/market/selling/amounts.ts'
import { amountText, oneLine } from '#people/market/texts.ts'
import { Field } from '#ui/controls/field.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from '../market.module.css'

const NOTE_MAX = 400

interface OfferQuestionProps {
  listing: MarketListing
  written: (text: string) => void
  onClose: () => void
}

/** Another price, with a word to the seller. */
export function OfferQuestion({ listing, written, onClose }: OfferQuestionProps) {
  const { txid, title, currency } = listing
  const [typed, type] = useState('')
  const [note, setNote] = useState('')
  const amount = amountIn(typed, unitOf(currency))
  const offer = useAction(async () => {
    if (!amount) throw new Failure('invalid', 'name an amount for your offer')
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
          <Field
            focused
            label="Amount"
            inputMode="decimal"
            placeholder={currency === 'USD' ? '$ offer' : 'sats'}
            value={typed}
            onChange={(value) => type(onlyAmount(value))}
            hint={amount ? amountText(amount, currency) : undefined}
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
