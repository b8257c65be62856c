import { useEffect, useEffectEvent, useState } from 'react'
import { later } from '#common/clock.ts'
import { picUrl } from '#people/pictures/references.ts'
import { type AppListing, KINDS } from '#people/sites/app-listings.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Notice } from '#ui/notice.tsx'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useToldWork } from '#ui/use-work.ts'
import styles from './directory.module.css'
import { formOf, isEmojiIcon, type ListingForm, listingOf, NEW_LISTING, WALLETS } from './form.ts'
import { OnChain, Proof, SealKey, Ziraru } from './listing-parts.tsx'
import { peekAt, postListing } from './listings.ts'
import { AppPicture } from './picture.tsx'

const SHOWN_MS = 15_000
const KIND_NAMES = { app: 'An app', game: 'A game', tool: 'A tool', wallet: 'A wallet', site: 'A website' } as const

interface Published {
  txid: string
  form: ListingForm
}

interface Written {
  form: ListingForm
  /** What was last published from this form; publishing again changes that listing. */
  published: Published | null
}

interface ListingFormProps {
  listing: AppListing | null
  /** The user's identity address, which the site may name as its owner. */
  address: string | null
  /** Called once the network has had time to read the new listing, so that the lists can be read again. */
  onDone: () => void
  onClose: () => void
}

export function ListingFormView({ listing, address, onDone, onClose }: ListingFormProps) {
  const draft = writingAt<Written>(`listing ${listing?.txid}`, {
    form: listing ? formOf(listing) : NEW_LISTING,
    published: null,
  })
  const written = useDraft(draft)
  const { form, published } = written
  const change = (fields: Partial<ListingForm>) => draft.change({ form: { ...draft.now().form, ...fields } })
  /**
   * The fields as they were last filled in from the site. If the site is read again, only these texts and empty fields
   * are replaced, and not what the user has typed.
   */
  const [filled, setFilled] = useState<Partial<ListingForm>>({})
  const [isReading, setReading] = useState(false)
  const { tell, news, ...work } = useToldWork()
  const isOut = published !== null && JSON.stringify(published.form) === JSON.stringify(form)
  const isShown = useIsShown()
  /** Empties the form, unless something in it is still unpublished. */
  const leave = useEffectEvent(() => isOut && draft.done(written))
  useEffect(() => {
    // The phone may have ended the app before the user left.
    leave()
    return () => void leave()
  }, [])

  const readSite = () =>
    work.run(async () => {
      setReading(true)
      const { name, about, picture, identities } = await peekAt(form.url.trim())
        .catch((error) => {
          throw new Error(`${error.message} Fill it in by hand.`)
        })
        .finally(() => setReading(false))
      const said = { name: name?.slice(0, 40), about: about?.slice(0, 280), icon: picture }
      const fresh = (Object.keys(said) as (keyof typeof said)[]).filter(
        (field) => said[field] && (!form[field] || form[field] === filled[field]),
      )
      const fields = Object.fromEntries(fresh.map((field) => [field, said[field]]))
      change(fields)
      setFilled((before) => ({ ...before, ...fields }))
      const text = Object.values(said).some(Boolean)
        ? 'Read it. Change anything that is not right.'
        : 'The site said little about itself: fill it in.'
      const named = address && identities.includes(address) ? ' The site already names you as its own.' : ''
      tell({ tone: 'good', text: text + named })
    })
  const publish = () =>
    work.run(async () => {
      // Publishing again replaces what was published a moment ago.
      const replaces = published?.txid ?? listing?.txid
      const txid = await postListing({ ...listingOf(form, listing), ...(replaces && { replaces }) })
      draft.change({ published: { txid, form } })
      const now = draft.now()
      if (!isShown() && now.form === form) draft.done(now)
      const text = `${replaces ? 'Changed' : 'Listed'}. It shows in a minute, once the network reads it.`
      const wallet = form.kind === 'wallet' ? ' A curator looks at a wallet before it shows.' : ''
      tell({ tone: 'good', text: text + wallet })
      later(SHOWN_MS, onDone)
    })

  const picture = picUrl(form.icon)
  const part = { listing, form, change }
  return (
    <>
      <Page column label={listing ? `Change “${listing.name}”` : 'Add your app'}>
        <p className={styles.quiet}>
          An app, a game, a wallet or a website you made, or one you use that is missing. It goes on the network for
          every Quenrix and every reader: one record, signed by you, paid for by the network.
        </p>
        {published && address && <Proof url={published.form.url.trim()} address={address} />}
        <Field
          label="Where it is"
          type="url"
          placeholder="https://example.com"
          value={form.url}
          onChange={(url) => change({ url })}
        />
        <Button busy={isReading} disabled={work.busy} onClick={readSite}>
          Read it from the site
        </Button>
        <Field label="Name" maxLength={40} value={form.name} onChange={(name) => change({ name })} />
        <Select
          label="What it is"
          options={KINDS.map((kind) => [kind, KIND_NAMES[kind]])}
          value={form.kind}
          onChange={(kind) => change({ kind })}
        />
        <TextBox
          label="What it does"
          rows={2}
          maxLength={280}
          placeholder="One or two sentences"
          value={form.about}
          onChange={(about) => change({ about })}
        />
        <Field
          label="Icon: a picture's https address, or an emoji"
          placeholder="https://example.com/icon.png"
          value={form.icon}
          before={<AppPicture picture={picture} icon={isEmojiIcon(form.icon) ? form.icon : '?'} size={34} />}
          onChange={(icon) => change({ icon })}
        />
        <Field
          label="A few words people might search for"
          placeholder="cards, multiplayer"
          value={form.tags}
          onChange={(tags) => change({ tags })}
        />
        <fieldset className={styles.wallets}>
          <legend>Works with</legend>
          {Object.entries(WALLETS).map(([id, name]) => (
            <Check
              key={id}
              label={name}
              checked={form.wallets.includes(id)}
              onChange={(yes) =>
                change({ wallets: yes ? [...form.wallets, id] : form.wallets.filter((one) => one !== id) })
              }
            />
          ))}
        </fieldset>
        {form.kind === 'wallet' && (
          <Notice>
            A wallet shows once a curator has looked at it: a fake wallet can take the phrase of whoever trusts the
            list.
          </Notice>
        )}
        <OnChain {...part} />
        <SealKey {...part} />
        <Ziraru {...part} />
      </Page>
      <Told {...news} />
      <Foot>
        {isOut ? (
          <Button wide onClick={onClose}>
            Close
          </Button>
        ) : (
          <Button wide kind="main" busy={work.busy && !isReading} disabled={isReading} onClick={publish}>
            {listing || published ? 'Publish the change' : 'Publish'}
          </Button>
        )}
      </Foot>
    </>
  )
}
