/*
 * Draws one sale in one of three states: ended, being edited, or for sale with its two buttons.
 * The row holds no knowledge of markets: texts, unit and price come from the `Sale`, and each
 * action goes to the parent through a callback. The parent decides which row is open and which is
 * busy; only the unsaved title and price live here, in the editor. While any work runs, the
 * buttons of every row are disabled, since `busy` is shared.
 */
import { useState } from 'react'
import type { SaleOver } from '#common/types/facade-assets.ts'
import { TITLE_MAX } from '#people/market/listing.ts'
import { END_TEXTS } from '#pieces/listings/use-sales-over.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Worth } from '#ui/money/price.tsx'
import { PriceField } from '#ui/money/price-field.tsx'
import { PriceTag } from '#ui/money/price-tag.tsx'
import styles from './mine.module.css'
import type { Sale } from './sales.ts'

interface SaleRowProps {
  sale: Sale
  /**
   * Used for the visible text and, together with the title, for the label that screen readers get,
   * so that equal buttons in a long list can be told apart.
   */
  names: { change: string; remove: string }
  /** How the sale ended; undefined while no end is known. */
  over: SaleOver | undefined
  /** The key of the row that is being changed; "all" while all pieces are being taken back. */
  busy: string | null
  isOpen: boolean
  /**
   * True opens the editor, false closes it without saving.
   */
  onOpen: (open: boolean) => void
  /** `typed` is null if there is no price to change. */
  onSave: (typed: string | null, title: string) => void
  onRemove: () => void
  /**
   * Can only be called once the ending transaction is mined; until then the row shows the end
   * without a button.
   */
  onForget: (over: SaleOver) => void
}

/** One thing for sale, with its price on a tag; or its editor, or how its sale ended. */
export function SaleRow({ sale, names, over, busy, isOpen, onOpen, onSave, onRemove, onForget }: SaleRowProps) {
  const { key, title, price, sats } = sale
  // Comes before the check for the editor, so a sale that ends while its editor is open shows its
  // end and can no longer be saved.
  if (over)
    return (
      <li className={styles.row}>
        <span>
          <b>{title}</b>
          <Badge tone={over.end === 'sold' ? 'good' : undefined}>{END_TEXTS[over.end]}</Badge>{' '}
          {over.end === 'sold' && <small>for {price}</small>}
        </span>
        {over.isMined && (
          <Pill aria-label={`Forget: ${title}`} disabled={busy !== null} onClick={() => onForget(over)}>
            Forget
          </Pill>
        )}
      </li>
    )
  if (isOpen) return <Editor sale={sale} busy={busy} onSave={onSave} onClose={() => onOpen(false)} />
  return (
    <li className={styles.row}>
      <span>
        <b>{title}</b>
        <PriceTag>{price}</PriceTag>{' '}
        {sats !== undefined && (
          <small>
            <Worth sats={sats} />
          </small>
        )}{' '}
        {sale.isSoldOut && <Badge>sold out</Badge>}
      </span>
      <span className={styles.buttons}>
        <Pill disabled={busy !== null} aria-label={`${names.change}: ${title}`} onClick={() => onOpen(true)}>
          {names.change}
        </Pill>
        <Pill disabled={busy !== null} aria-label={`${names.remove}: ${title}`} onClick={onRemove}>
          {busy === key ? '…' : names.remove}
        </Pill>
      </span>
    </li>
  )
}

/**
 * Offers a title field only if the sale has a title to change, and a price field only if it has a
 * price. The first field shown gets the focus.
 */
function Editor({
  sale,
  busy,
  onSave,
  onClose,
}: Pick<SaleRowProps, 'sale' | 'busy' | 'onSave'> & { onClose: () => void }) {
  // The sale is read only when the editor opens. A later read of the market does not overwrite
  // what the user is typing, and Cancel discards it, because closing removes this component.
  const [title, setTitle] = useState(sale.title)
  const [typed, type] = useState(sale.typed)
  return (
    <li>
      <form
        className={styles.editor}
        onSubmit={(event) => {
          // Without this, the browser would submit the form itself and reload the page.
          event.preventDefault()
          // For an auction `typed` is still null here, which tells the parent that there is no
          // price to parse.
          onSave(typed, title)
        }}
      >
        <b>{sale.title}</b>
        {sale.hasTitle && <Field focused label="Title" maxLength={TITLE_MAX} value={title} onChange={setTitle} />}
        {typed !== null && (
          <PriceField
            focused={!sale.hasTitle}
            label={`Price in ${sale.unit.name}`}
            unit={sale.unit}
            means={sale.priced}
            value={typed}
            onChange={type}
          />
        )}
        <Buttons>
          <Button wide disabled={busy !== null} onClick={onClose}>
            Cancel
          </Button>
          <Button wide kind="main" type="submit" busy={busy === sale.key} disabled={busy !== null}>
            {busy === sale.key ? '…' : 'Save'}
          </Button>
        </Buttons>
      </form>
    </li>
  )
}
