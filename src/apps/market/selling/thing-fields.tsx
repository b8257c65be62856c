// The fields in which a seller describes a thing, a file or a trading card.
import { whyNot } from '#common/texts/typed-amount.ts'
import { BODY_MAX, MARKET_CATEGORIES, type MarketListing, TITLE_MAX } from '#people/market/listing.ts'
import type { MarketShop } from '#people/market/reading.ts'
import { type SellForm, sellsCard, THINGS } from '#people/market/selling/sell-form.ts'
import { type Currency, priceUnit } from '#people/market/texts.ts'
import { Check } from '#ui/controls/check.tsx'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { NamedChoices } from '#ui/controls/named-choices.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { CardFields } from '../cards/card-fields.tsx'
import { PRICE_UNITS } from '../ordinals/sell-piece.tsx'
import { PicturePicker } from './picture-picker.tsx'
import styles from './selling.module.css'

/**
 * The record type demands a label for each `Currency`, so a new currency can't be forgotten here.
 */
const CURRENCIES: Readonly<Record<Currency, string>> = { USD: 'USD', BSV: 'BSV' }

/**
 * Keeps the listing's own duration selectable although it is not one of the usual three. The set
 * drops a duplicate: '3' gives 1, 3 and 7 days, while '5' gives 1, 3, 5 and 7.
 */
const daysOf = (chosen: string): [string, string][] =>
  [...new Set(['1', '3', '7', chosen])].sort().map((days) => [days, days === '1' ? '1 day' : `${days} days`])

/** Includes the listing's own category, which may come from another site. */
const categoriesWith = (own: string): [string, string][] =>
  [...new Set<string>([...MARKET_CATEGORIES, own])].map((name) => [name, name])

interface ThingFieldsProps {
  form: SellForm
  set: (change: Partial<SellForm>) => void
  /**
   * Supplies the pictures that are shown until new ones are picked: the first is the front, the
   * second the back of a card. Null for a new listing.
   */
  edited: MarketListing | null
  /**
   * Without a shop, the choice to list the thing in it is left out.
   */
  shop: MarketShop | null
  /**
   * Disables only the picture pickers; the other fields can still be changed meanwhile.
   */
  busy: boolean
}

/**
 * Keeps no state of its own. Each field shows a value from `form` and reports just its change
 * through `set`, which has to merge it with the rest. Price and reserve are separate fields of the
 * form, so switching the auction on and off loses neither.
 */
export function ThingFields({ form, set, edited, shop, busy }: ThingFieldsProps) {
  const { kind, title, body, price, currency, unit, quantity, picture, back, reserve, days, inShop } = form
  // An ordinal is never shown as an auction, even if the form still says so; the form itself is
  // left as it is. `SellPage` gives new ordinals to `PieceFields`, so here the kind is 'ordinal'
  // only when such a listing is edited. Quantity and shop are hidden for it too.
  const auction = form.auction && kind !== 'ordinal'
  // Price and reserve are typed in the same unit. The user can choose `unit` only while the
  // currency is BSV.
  const typed = priceUnit(currency, unit)
  // Worked out from the form at each render, so the picker for the back and the card's fields come
  // and go as the form changes.
  const isCard = sellsCard(form)
  return (
    <>
      <Field label="title" maxLength={TITLE_MAX} value={title} onChange={(title) => set({ title })} />
      <TextBox label="description" rows={3} maxLength={BODY_MAX} value={body} onChange={(body) => set({ body })} />
      {kind !== 'ordinal' && <Check label="auction" checked={auction} onChange={(next) => set({ auction: next })} />}
      <div className={styles.pair}>
        {auction ? (
          <PriceField
            label="reserve"
            placeholder="0"
            unit={typed}
            value={reserve}
            onChange={(reserve) => set({ reserve })}
          />
        ) : (
          <PriceField label="price" placeholder="0" unit={typed} value={price} onChange={(price) => set({ price })} />
        )}
        <NamedChoices
          label="currency"
          options={CURRENCIES}
          value={currency}
          onChange={(next) => set({ currency: next })}
        />
        {currency === 'BSV' && (
          <NamedChoices label="in" options={PRICE_UNITS} value={unit} onChange={(next) => set({ unit: next })} />
        )}
        {auction && <Select label="for" options={daysOf(days)} value={days} onChange={(next) => set({ days: next })} />}
      </div>
      {auction && <p className="quiet">bids start at the reserve</p>}
      <div className={styles.pair}>
        <Select
          label="category"
          options={categoriesWith(form.category)}
          value={form.category}
          onChange={(next) => set({ category: next })}
        />
        {kind !== 'ordinal' && (
          <Field
            label="quantity"
            inputMode="numeric"
            value={quantity}
            error={whyNot(quantity, THINGS)}
            onChange={(quantity) => set({ quantity })}
          />
        )}
      </div>
      <PicturePicker
        label={isCard ? 'photo of the front' : 'picture'}
        file={picture}
        before={edited?.imgs[0]}
        disabled={busy}
        onFile={(file) => set({ picture: file })}
      />
      {isCard && (
        <>
          <PicturePicker
            label="photo of the back"
            file={back}
            before={edited?.imgs[1]}
            disabled={busy}
            onFile={(file) => set({ back: file })}
          />
          <CardFields card={form.card} onCard={(card) => set({ card })} />
        </>
      )}
      {shop && kind !== 'ordinal' && (
        <Check label={`list it in ${shop.name}`} checked={inShop} onChange={(next) => set({ inShop: next })} />
      )}
    </>
  )
}
