// The user's shop: a name, a few words about it, its policies, and where it ships from.
import type { MarketShop } from '#people/market/reading.ts'
import { SHOP_MAX, type ShopForm, saveShop } from '#people/market/selling/publish.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import type { Work } from '#ui/use-work.ts'
import styles from './selling.module.css'

interface ShopPageProps {
  /**
   * Null as long as no shop is known. The page then offers to open one, and switches its texts
   * when a shop arrives.
   */
  shop: MarketShop | null
  /** What was typed but not saved. Everything else comes from the shop, even if that is read late. */
  draft: Partial<ShopForm>
  /**
   * Receives the whole new draft, not just the change, so the caller can store it as it is.
   */
  onDraft: (draft: Partial<ShopForm>) => void
  work: Work
  onClose: () => void
  onSaved: (shop: MarketShop) => void
}

/**
 * Gives each field a text to start from, so that the inputs have a value even without a shop or a
 * draft.
 */
const NO_SHOP: ShopForm = { name: '', about: '', policies: '', ships_from: '' }

export function ShopPage({ shop, draft, onDraft, work, onClose, onSaved }: ShopPageProps) {
  // Later spreads win. With 'Porto' in the shop and 'Cork' in the draft, the form shows 'Cork'; a
  // name missing from the draft comes from the shop. A field that the user emptied is in the draft
  // as an empty text, so the shop's old text does not come back.
  const form: ShopForm = { ...NO_SHOP, ...shop, ...draft }
  const field = (name: keyof ShopForm, placeholder: string) => ({
    label: placeholder,
    hideLabel: true,
    placeholder,
    maxLength: SHOP_MAX[name],
    value: form[name],
    // Adds only the field that was typed in. If the whole form went into the draft, its empty
    // texts would hide a shop that is read later.
    onChange: (text: string) => onDraft({ ...draft, [name]: text }),
  })
  // Saves the merged form, including the fields that were not touched. `onSaved` runs only if
  // `saveShop` succeeds.
  const save = () => work.run(async () => onSaved(await saveShop(form)))
  return (
    <>
      <Page label="Your shop">
        <div className={styles.form}>
          <header className={styles.head}>
            <h2>{shop ? 'Your shop' : 'Open a shop'}</h2>
            <Button kind="quiet" data-back onClick={onClose}>
              Cancel
            </Button>
          </header>
          <p className="quiet">
            A shop is a record on the chain: your name, a word about you, your policies. What you list from now on goes
            into it.
          </p>
          <Field {...field('name', "the shop's name")} />
          <TextBox {...field('about', 'about the shop')} />
          <TextBox {...field('policies', 'policies: shipping times, returns')} />
          <Field {...field('ships_from', 'ships from (a country or city)')} />
        </div>
      </Page>
      <Foot>
        <Button wide kind="main" busy={work.busy} disabled={!form.name.trim()} onClick={save}>
          {work.busy ? 'opening your shop…' : shop ? 'Save my shop' : 'Open my shop'}
        </Button>
      </Foot>
    </>
  )
}
