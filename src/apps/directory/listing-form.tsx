import { useEffect, useEffectEvent, useState } from 'react'
import { newSealKey } from '#chain/seals/playlists.ts'
import { later } from '#common/clock.ts'
import { PERCENT } from '#common/texts/typed-amount.ts'
import { picUrl } from '#people/pictures/references.ts'
import { type AppListing, KINDS } from '#people/sites/app-listings.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { useDraft, writingAt } from '#ui/controls/draft.ts'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { Foot, Page } from '#ui/frame/app-frame.tsx'
import { Told } from '#ui/frame/told.tsx'
import { Card } from '#ui/lists/card.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { Notice } from '#ui/notice.tsx'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useToldWork } from '#ui/use-work.ts'
import styles from './directory.module.css'
import {
  BUILDS,
  formOf,
  isEmojiIcon,
  type ListingForm,
  listingOf,
  NEW_LISTING,
  offersPools,
  type RadiusMode,
  WALLETS,
} from './form.ts'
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
  /** The last of it that went out: whoever writes on changes that listing. */
  published: Published | null
}

interface ListingFormProps {
  listing: AppListing | null
  /** The user's identity address, which the site may name. */
  address: string | null
  /** The network has read it: the lists can be read again. */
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
  /** What the site filled in: a field that its user changed stays. */
  const [filled, setFilled] = useState<Partial<ListingForm>>({})
  const [secret, setSecret] = useState<string | null>(null)
  const [isReading, setReading] = useState(false)
  const { tell, news, ...work } = useToldWork()
  const isOut = published?.form === form
  const isShown = useIsShown()
  /** What was published stands here until its author leaves; the next one begins anew. */
  const leave = useEffectEvent(() => isOut && draft.done(written))
  useEffect(() => () => void leave(), [])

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
      // Published once more it takes the place of what was published a moment ago.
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
  const modes: (readonly [RadiusMode, string])[] = [
    ['none', 'No Ziraru'],
    ...(offersPools ? [['pools', BUILDS.pools.name] as const] : []),
    ['founders', BUILDS.founders.name],
    ['custom', 'Addresses you choose'],
    ...(listing?.radius && formOf(listing).mode === 'kept'
      ? [['kept', `As it was set elsewhere (${listing.radius.build}, ${listing.radius.share_bps / 100}%)`] as const]
      : []),
  ]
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
        <details className={styles.more} open={Boolean(listing?.chain)}>
          <summary>On chain (optional): how busy it is</summary>
          <p className={styles.quiet}>
            Its building in the Ravid is as tall as it is busy on chain. What counts: every Quenrix record carrying this
            name as its <code>app</code>, every pool swap made under it, and every transaction of these addresses. Left
            empty, it goes by its own name.
          </p>
          <Field
            label="The name its own records carry"
            placeholder="yourapp"
            value={form.chainNames}
            onChange={(chainNames) => change({ chainNames })}
          />
          <TextBox
            mono
            label="Its addresses, up to eight"
            placeholder="1… (one a line)"
            value={form.chainAddresses}
            onChange={(chainAddresses) => change({ chainAddresses })}
          />
        </details>
        <details className={styles.more} open={Boolean(listing?.seal)}>
          <summary>Playlists made for your app (optional)</summary>
          <p className={styles.quiet}>
            Anyone can seal a playlist so only the apps they pick can open it. For yours to be one, give the public key
            they are sealed to; your app keeps its private key and opens them with it.
          </p>
          <Field
            mono
            label="Its key for sealed playlists"
            placeholder="02… (66 hex characters)"
            maxLength={66}
            value={form.seal}
            onChange={(seal) => {
              setSecret(null)
              change({ seal })
            }}
          />
          <Button
            onClick={() => {
              const { pub, wif } = newSealKey()
              change({ seal: pub })
              setSecret(wif)
            }}
          >
            Make a key
          </Button>
          {secret && (
            <Card>
              <h3>Its private key, for your app alone</h3>
              <p className={styles.quiet}>
                Copy it now and keep it where your app runs, never on a page anyone can read. It is not kept here:
                closing this loses it, and you would make another.
              </p>
              <code className={styles.code}>{secret}</code>
              <CopyButton text={secret}>Copy</CopyButton>
            </Card>
          )}
        </details>
        <details className={styles.more} open={Boolean(listing?.radius)}>
          <summary>Ziraru (optional): support on top of your app's payments</summary>
          <p className={styles.quiet}>
            Every Quenrix wallet adds this on top of each payment your app asks for: whoever is paid still gets exactly
            what you asked, and the person's total includes it. At most 10%, never for #0, #1 or #2. It counts once your
            site names you as its own (its <code>/.well-known/quenrix.json</code>), and the network turns it on for your
            app after a test run, in which wallets only show it.
          </p>
          <Select label="Where it goes" options={modes} value={form.mode} onChange={(mode) => change({ mode })} />
          {form.mode !== 'none' && form.mode !== 'kept' && (
            <AmountField
              label="How much, in percent of each payment"
              placeholder="2"
              unit={PERCENT}
              value={form.percent}
              onChange={(percent) => change({ percent })}
            />
          )}
          {form.mode === 'custom' && (
            <TextBox
              mono
              label="One a line: an address and its part in percent, adding up to 100"
              placeholder={'1… 60\n$number:1 40'}
              value={form.lines}
              onChange={(lines) => change({ lines })}
            />
          )}
          {form.mode !== 'none' && form.mode !== 'kept' && (
            <Field
              mono
              label="Fallback address (optional)"
              placeholder="1… for a share with nowhere to go"
              value={form.fallback}
              onChange={(fallback) => change({ fallback })}
            />
          )}
          <p className={styles.quiet}>
            More builds (a holder raffle, readers and hosts, keeping it mined) come once their addresses do.
          </p>
        </details>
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

/** How the site says that the listing is its own. */
function Proof({ url, address }: { url: string; address: string }) {
  const host = URL.canParse(url) ? new URL(url).host : 'your-site'
  const json = JSON.stringify({ identity: address })
  const meta = `<meta name="quenrix-identity" content="${address}">`
  return (
    <Card>
      <h3>Show it's yours (optional)</h3>
      <p className={styles.quiet}>
        Anyone can list any address, so a listing is marked as the app's own when the site names you. Put this at{' '}
        <code>https://{host}/.well-known/quenrix.json</code>:
      </p>
      <code className={styles.code}>{json}</code>
      <CopyButton text={json}>Copy</CopyButton>
      <p className={styles.quiet}>
        Or this in the <code>&lt;head&gt;</code> of the app's page:
      </p>
      <code className={styles.code}>{meta}</code>
      <CopyButton text={meta}>Copy</CopyButton>
    </Card>
  )
}
