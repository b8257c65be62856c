/*
 * Shows the form for a new or changed ad and keeps no state of its own. Each control passes the
 * one field it edits to `change`, and the new value comes back through `draft`. Texts stay exactly
 * as typed here; `adOf` trims them, reads the price and turns the city label into an id when the
 * ad is posted. The city suggestions are a component of their own, because the filter above the
 * list of ads uses them too.
 */
import { useId } from 'react'
import { wholeDollars } from '#common/texts/typed-amount.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { NamedChoices } from '#ui/controls/named-choices.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { Notice } from '#ui/notice.tsx'
import { CATEGORIES, CATEGORY_IDS, CITY_LABELS, cityByLabel, type Draft, unitOf } from './ads.ts'
import styles from './classifieds.module.css'

interface AdFormProps {
  draft: Draft
  /**
   * Gets one field at a time from the controls below, so the owner of the draft must merge it and
   * keep the other fields.
   */
  change: (fields: Partial<Draft>) => void
  /**
   * Can be empty while the label is still being read; the choice then says "me".
   */
  ownLabel: string
  walletName: string
  busy: boolean
  onPost: () => void
  onCancel: () => void
}

/**
 * The length limits of the fields (140, 8000, 80 and 40) equal the cuts in `adOf`, so nothing that
 * was typed is lost there; change them together. The price preview rounds with `wholeDollars`, as
 * `priceIn` does: 12.6 in USD shows "$13 in the ad". The button needs only a title that isn't
 * blank. A price or city that can't be used is refused after pressing it, when `adOf` runs.
 */
export function AdForm({ draft, change, ownLabel, walletName, busy, onPost, onCancel }: AdFormProps) {
  // Links the city field to its list of suggestions. The filter beside this form has a `CityList`
  // as well, so a fixed id would occur twice in the document.
  const cities = useId()
  // Tells while typing how the city will be filed. "Tokyo, Japan" gives "in Tokyo, Japan", but
  // "Tokyo" alone is not a whole label and gives the last hint. In that last case `adOf` demands a
  // location.
  const where = !draft.city.trim()
    ? 'pick one from the list, or leave it empty and say where below'
    : cityByLabel(draft.city)
      ? `in ${draft.city}`
      : 'not a city on the list: it is filed by what "location" says'
  return (
    <>
      <Page column label="post to classifieds">
        <Select
          label="category"
          options={CATEGORY_IDS.map((id) => [id, CATEGORIES[id][0]])}
          value={draft.category}
          hint={CATEGORIES[draft.category][1]}
          onChange={(category) => change({ category })}
        />
        <Field label="title" maxLength={140} value={draft.title} onChange={(title) => change({ title })} />
        <TextBox
          label="description"
          rows={6}
          maxLength={8000}
          value={draft.body}
          onChange={(body) => change({ body })}
        />
        <Field
          label="city"
          list={cities}
          placeholder="start typing a city"
          hint={where}
          value={draft.city}
          onChange={(city) => change({ city })}
        />
        <CityList id={cities} />
        <Field
          label="location"
          maxLength={80}
          placeholder="a neighborhood, a street, or wherever"
          value={draft.location}
          onChange={(location) => change({ location })}
        />
        <div className={styles.price}>
          <AmountField
            label="price"
            placeholder="blank for free / no price"
            unit={unitOf(draft)}
            means={(cents) => (draft.currency === 'USD' ? `$${wholeDollars(Number(cents))} in the ad` : null)}
            value={draft.price}
            onChange={(price) => change({ price })}
          />
          <NamedChoices
            label="currency"
            options={{ USD: 'USD', BSV: 'BSV' }}
            value={draft.currency}
            onChange={(currency) => change({ currency })}
          />
        </div>
        <h3>post as</h3>
        <Choices
          label="post as"
          options={{ me: ownLabel || 'me', anon: 'anonymous' }}
          value={draft.anon ? 'anon' : 'me'}
          onChange={(as) => change({ anon: as === 'anon' })}
        />
        {draft.anon && (
          <>
            <Field
              label="as"
              placeholder="any name"
              maxLength={40}
              value={draft.alias}
              onChange={(alias) => change({ alias })}
            />
            <Notice>
              Your name is hidden here. Anyone who answers sees who you are in their Chats. The record on chain is still
              signed by your key, so people who look there can find out whose it is.
            </Notice>
          </>
        )}
      </Page>
      <Foot
        help={`signed by ${walletName || 'your wallet'} · lasts 30 days · replies go to your number's DMs on any reader`}
      >
        <Buttons>
          <Button wide onClick={onCancel}>
            cancel
          </Button>
          <Button wide kind="main" busy={busy} disabled={!draft.title.trim()} onClick={onPost}>
            post
          </Button>
        </Buttons>
      </Foot>
    </>
  )
}

/** Suggestions for a field: every city, the largest first. */
export const CityList = ({ id }: { id: string }) => (
  <datalist id={id}>
    {CITY_LABELS.map((label) => (
      <option key={label} value={label} />
    ))}
  </datalist>
)
