// Lists something, or changes a listing.
import { useState } from 'react'
import { SHARE_MAX } from '#people/market/buying/buy.ts'
import type { MarketListing } from '#people/market/listing.ts'
import type { MarketShop } from '#people/market/reading.ts'
import { publishListing } from '#people/market/selling/publish.ts'
import { formOf, type SellForm, sellsCard } from '#people/market/selling/sell-form.ts'
import { Button } from '#ui/controls/button.tsx'
import { NamedChoices } from '#ui/controls/named-choices.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import type { Work } from '#ui/use-work.ts'
import { PieceFields, sellPiece, useOwnPieces } from '../ordinals/sell-piece.tsx'
import styles from './selling.module.css'
import { ThingFields } from './thing-fields.tsx'

const CHANGED_KINDS = { good: "a thing I'll ship", digital: 'a digital file' } as const
const KINDS = { ...CHANGED_KINDS, ordinal: 'an ordinal from my wallet' } as const

interface SellPageProps {
  walletName: string
  /** The listing being changed; null for a new one. */
  edited: MarketListing | null
  /** What was filled in for a new listing. It is kept when the page closes. */
  draft: SellForm
  onDraft: (form: SellForm) => void
  shop: MarketShop | null
  work: Work
  onClose: () => void
  onListed: (txid: string, category: string) => void
  /** Called when a piece was put up for sale, with what to tell the user. */
  onPieceListed: (text: string) => void
}

export function SellPage({ walletName, edited, draft, shop, work, onDraft, onClose, ...on }: SellPageProps) {
  const [changed, setChanged] = useState(() => edited && formOf(edited))
  const form = changed ?? draft
  const { kind, title, price, outpoint, card } = form
  const isPiece = kind === 'ordinal' && !edited
  const own = useOwnPieces(isPiece)
  const [step, setStep] = useState('')
  const set = (change: Partial<SellForm>) => (changed ? setChanged : onDraft)({ ...form, ...change })

  const chooseKind = (next: keyof typeof KINDS) =>
    // Things and pieces may be priced in different units, so clear the price when switching between them.
    set({ kind: next, ...((next === 'ordinal') !== (kind === 'ordinal') && { price: '' }) })

  const publish = () =>
    work.run(async () => {
      try {
        if (!isPiece) return on.onListed(await publishListing(form, { edited, shop, onStep: setStep }), form.category)
        setStep('listing…')
        on.onPieceListed(await sellPiece(form, own.pieces))
      } finally {
        setStep('')
      }
    })
  const isReady = isPiece ? outpoint && price.trim() : title.trim() || (sellsCard(form) && card.name.trim())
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
          {edited && <p className="quiet">editing "{edited.title}": its photos stay unless you pick new ones</p>}
          {/* A listed service or ordinal can't become anything else, so don't ask what it is. */}
          {(isPiece || kind === 'good' || kind === 'digital') && (
            <NamedChoices
              label="what is it"
              options={edited ? CHANGED_KINDS : KINDS}
              value={kind as keyof typeof CHANGED_KINDS}
              onChange={chooseKind}
            />
          )}
          {isPiece ? (
            <PieceFields form={form} own={own} set={set} />
          ) : (
            <ThingFields form={form} set={set} edited={edited} shop={shop} busy={work.busy} />
          )}
        </div>
      </Page>
      <Foot
        help={`as ${walletName || 'your wallet'} · the house carries the listing; ${isPiece ? 'the buyer pays you directly, and you get 100% of the price' : `you get the price less the network's share, ${SHARE_MAX * 100}% at most`}`}
      >
        <Button wide kind="main" busy={work.busy} disabled={!isReady} onClick={publish}>
          {step || button}
        </Button>
      </Foot>
    </>
  )
}
