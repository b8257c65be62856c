// The optional parts of the form for listing an app, and the steps by which its site confirms the listing.
import { useState } from 'react'
import { newSealKey } from '#chain/seals/playlists.ts'
import { PERCENT } from '#common/texts/typed-amount.ts'
import type { AppListing } from '#people/sites/app-listings.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field, Select, TextBox } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Details } from '#ui/lists/details.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import styles from './directory.module.css'
import { BUILDS, formOf, type ListingForm, offersPools, type RadiusMode } from './form.ts'

/**
 * OnChain, SealKey and Ziraru all take these props. They hold no form values themselves: a field
 * shows what `form` says and reports an edit through `change`, so the typed text lives with
 * whoever renders the parts.
 */
interface PartProps {
  /** The listing being changed; null for a new one. */
  listing: AppListing | null
  form: ListingForm
  /**
   * Takes only the fields that were edited, such as `{ seal }` or `{ mode }`, so the receiver has
   * to merge them into the form; replacing the form with them would lose the other fields.
   */
  change: (fields: Partial<ListingForm>) => void
}

/** The part of the form that says which records and addresses count as the app's activity on chain. */
export function OnChain({ listing, form, change }: PartProps) {
  // `open` follows the listing and not the form: it is true when the listing being changed already
  // has `chain`, and false for a new one, where `listing` is null. Typing in the fields below does
  // not alter it.
  return (
    <Details row name="On chain: how busy it is" value="optional" open={Boolean(listing?.chain)}>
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
    </Details>
  )
}

/** The part of the form for the app's public key, with which people can seal playlists for the app. */
export function SealKey({ listing, form, change }: PartProps) {
  // The private key that belongs to the last pair made here, or null. It is never passed to
  // `change`, so it does not enter the form, and it is gone as soon as this component is
  // unmounted.
  const [secret, setSecret] = useState<string | null>(null)
  return (
    <Details row name="Playlists made for your app" value="optional" open={Boolean(listing?.seal)}>
      <p className={styles.quiet}>
        Anyone can seal a playlist so only the apps they pick can open it. For yours to be one, give the public key they
        are sealed to; your app keeps its private key and opens them with it.
      </p>
      <Field
        mono
        label="Its key for sealed playlists"
        placeholder="02… (66 hex characters)"
        maxLength={66}
        value={form.seal}
        onChange={(seal) => {
          // Once the public key is edited by hand, the private key on the card no longer belongs
          // to it. Without this, someone could copy a private key that does not open what is
          // sealed to the key in the field.
          setSecret(null)
          change({ seal })
        }}
      />
      <Button
        onClick={() => {
          // The two halves of the pair part here: `pub` goes into the form, while `wif` stays in
          // this component to be copied. Both have to be set from the same call, or the field and
          // the card would show keys that don't match. Another press replaces both.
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
            Copy it now and keep it where your app runs, never on a page anyone can read. It is not kept here: closing
            this loses it, and you would make another.
          </p>
          <code className={styles.code}>{secret}</code>
          <CopyButton text={secret}>Copy</CopyButton>
        </Card>
      )}
    </Details>
  )
}

/** The part of the form for Ziraru: an amount that wallets add on top of the app's payments, and who gets it. */
export function Ziraru({ listing, form, change }: PartProps) {
  // The choices are worked out again on each render. 'pools' is there only if `offersPools` says
  // so, and 'kept' only if `formOf` reads the saved listing as 'kept'. That test looks at
  // `listing` and not at `form.mode`, so a user who tries another choice can still go back to
  // 'kept'. The share is in hundredths of a percent: a `share_bps` of 250 is shown as 2.5%.
  const modes: (readonly [RadiusMode, string])[] = [
    ['none', 'No Ziraru'],
    ...(offersPools ? [['pools', BUILDS.pools.name] as const] : []),
    ['founders', BUILDS.founders.name],
    ['custom', 'Addresses you choose'],
    ...(listing?.radius && formOf(listing).mode === 'kept'
      ? [['kept', `As it was set elsewhere (${listing.radius.build}, ${listing.radius.share_bps / 100}%)`] as const]
      : []),
  ]
  // The mode decides which fields follow: 'none' and 'kept' show none, 'pools' and 'founders' show
  // the percent and the fallback, and 'custom' adds the lines of addresses. Changing the mode
  // sends only `{ mode }`, so this part does not clear what was typed in a field that is now
  // hidden.
  return (
    <Details row name="Ziraru on your app's payments" value="optional" open={Boolean(listing?.radius)}>
      <p className={styles.quiet}>
        Every Quenrix wallet adds this on top of each payment your app asks for: whoever is paid still gets exactly what
        you asked, and the person's total includes it. At most 10%, never for #0, #1 or #2. It counts once your site
        names you as its own (its <code>/.well-known/quenrix.json</code>), and the network turns it on for your app
        after a test run, in which wallets only show it.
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
    </Details>
  )
}

/** How a site can confirm that the listing is its own. */
export function Proof({ url, address }: { url: string; address: string }) {
  // `new URL` throws on text that is not a full address, which would break the render while the
  // user is still typing, so `canParse` is asked first. Only the host, with its port if it has
  // one, is kept: the file belongs at the root of the site, whatever path the listing has.
  const host = URL.canParse(url) ? new URL(url).host : 'your-site'
  // The same string is shown and copied, so the two cannot differ. `JSON.stringify` adds the
  // quotes and escapes whatever the address holds.
  const json = JSON.stringify({ identity: address })
  // This is a plain string, which React shows as text, so the tag is only displayed and does not
  // become an element of this page.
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
