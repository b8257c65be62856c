// Lists something, or changes a listing.
import { useState } from 'react'
import { BODY_MAX, MARKET_CATEGORIES, type MarketListing, TITLE_MAX } from '#people/market/listing.ts'
import type { MarketShop } from '#people/market/reading.ts'
import { amountIn, onlyAmount, unitOf } from '#people/market/selling/amounts.ts'
import { publishListing } from '#people/market/selling/publish.ts'
import { formOf, type SellForm } from '#people/market/selling/sell-form.ts'
import { type Currency, priceText } from '#people/market/texts.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import type { Work } from '#ui/use-work.ts'
import market from '../market.module.css'
import { PicturePicker } from './picture-picker.tsx'
import styles from './selling.module.css'

const KINDS = { good: "a thing I'll ship", digital: 'a digital file' } as const
const CURRENCIES: Readonly<Record<Currency, string>> = { USD: 'USD', BSV: 'BSV' }
const UNITS = { sats: 'satoshis', bsv: 'BSV' } as const

const daysOf = (chosen: string): [string, string][] =>
  [...new Set(['1', '3', '7', chosen])].sort().map((days) => [days, days === '1' ? '1 day' : `${days} days`])

interface SellPageProps {
  walletName: string
  /** The listing that is changed. */
  edited: MarketListing | null
  /** What is filled in for a new one: it outlives the page. */
  draft: SellForm
  onDraft: (form: SellForm) => void
  shop: MarketShop | null
  work: Work
  onClose: () => void
  onListed: (txid: string) => void
}

export function SellPage({ walletName, edited, draft, shop, work, onDraft, onClose, onListed }: SellPageProps) {
  const [changed, setChanged] = useState(() => edited && formOf(edited))
  const form = changed ?? draft
  const [step, setStep] = useState('')
  const set = (change: Partial<SellForm>) => (changed ? setChanged : onDraft)({ ...form, ...change })
  const { kind, title, body, price, currency, unit, quantity, picture, auction, reserve, days, inShop } = form
  const amount = amountIn(price, unitOf(currency, unit))

  const publish = () =>
    work.run(async () => {
      try {
        onListed(await publishListing(form, { edited, shop, onStep: setStep }))
      } finally {
        setStep('')
      }
    })
  const button = edited ? 'Save changes' : 'List it'
  return (
    <>
      <Page label="Sell something">
        <div className={styles.form}>
          <header className={styles.head}>
            <h2>Sell something</h2>
            <Button kind="quiet" data-back onClick={onClose}>
              cancel
            </Button>
          </header>
          {edited && <p className={market.quiet}>editing "{edited.title}": its photos stay unless you pick new ones</p>}
          {/* A service or an ordinal stays one: nothing here makes it anew. */}
          {(kind === 'good' || kind === 'digital') && (
            <div className={styles.named}>
              <span>what is it</span>
              <Choices label="what is it" options={KINDS} value={kind} onChange={(next) => set({ kind: next })} />
            </div>
          )}
          <Field
            label="title"
            maxLength={TITLE_MAX}
            value={title}
            onChange={({ target }) => set({ title: target.value })}
          />
          <TextBox
            label="description"
            rows={5}
            maxLength={BODY_MAX}
            value={body}
            onChange={({ target }) => set({ body: target.value })}
          />
          <div className={styles.pair}>
            <Field
              label="price"
              inputMode="decimal"
              placeholder="0"
              value={price}
              onChange={({ target }) => set({ price: target.value })}
              after={currency === 'USD' ? 'USD' : UNITS[unit]}
              // What was understood: a comma means different things to different people.
              hint={amount !== null && price ? priceText({ price: amount, currency }) : undefined}
            />
            <div className={styles.named}>
              <span>currency</span>
              <Choices
                label="currency"
                options={CURRENCIES}
                value={currency}
                onChange={(next) => set({ currency: next })}
              />
            </div>
            {currency === 'BSV' && (
              <div className={styles.named}>
                <span>in</span>
                <Choices label="in" options={UNITS} value={unit} onChange={(next) => set({ unit: next })} />
              </div>
            )}
          </div>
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
                onChange={({ target }) => set({ quantity: target.value })}
              />
            )}
          </div>
          <PicturePicker
            label="picture"
            file={picture}
            before={edited?.imgs[0]}
            disabled={work.busy}
            onFile={(file) => set({ picture: file })}
          />
          {shop && kind !== 'ordinal' && (
            <Check label={`list it in ${shop.name}`} checked={inShop} onChange={(next) => set({ inShop: next })} />
          )}
          {kind !== 'ordinal' && (
            <Check label="auction" checked={auction} onChange={(next) => set({ auction: next })} />
          )}
          {auction && (
            <div className={styles.pair}>
              <Field
                label="reserve"
                inputMode="decimal"
                placeholder="0"
                value={reserve}
                onChange={({ target }) => set({ reserve: onlyAmount(target.value) })}
                hint="bids start at the reserve; the price above is not used"
              />
              <Select label="for" options={daysOf(days)} value={days} onChange={(next) => set({ days: next })} />
            </div>
          )}
        </div>
      </Page>
      <Foot
        help={`as ${walletName || 'your wallet'} · the house carries the listing; the buyer's payment goes straight to you`}
      >
        <Button wide kind="main" busy={work.busy} disabled={!title.trim()} onClick={publish}>
          {step || button}
        </Button>
      </Foot>
    </>
  )
}

/** A category of a site's own stays what it is. */
const categoriesWith = (own: string): [string, string][] =>
  [...new Set<string>([...MARKET_CATEGORIES, own])].map((name) => [name, name])
