/*
 * Shows one Sigil in a dialog, with its picture, traits, market figures and facts, and sends it if
 * it is of version 1. Sending takes two submissions of one form: the first turns the typed text
 * into a recipient, the second sends to the address that was found and shown. The wallet state
 * that comes back is held in `sent` while the success message is visible, and then goes to the
 * parent through `onSent`. Asking Twetch for the owner is a separate read in `OnTwetch`.
 */
import { type FormEvent, useEffect, useEffectEvent, useState } from 'react'
import { later } from '#common/clock.ts'
import { formatBsv } from '#common/texts/money.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { MarketCollection } from '#common/types/twetch-market.ts'
import type { SigilAsset, WalletState } from '#common/types/wallet.ts'
import { eggTintOf } from '#pieces/tint/egg.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import { Price } from '#ui/money/price.tsx'
import { Notice } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import { type News, useWork } from '#ui/use-work.ts'
import { LargeView, Traits } from '../pictures.tsx'
import { findRecipient, type Recipient } from '../recipient.ts'
import { listedCollectionOf, sigilCollectionName, sigilMarketCollection, sigilName } from '../sigils.ts'
import styles from '../twetch.module.css'

/** How long the message about a finished send is shown before the piece disappears. */
const TOLD_MS = 2500

interface SigilDetailProps {
  sigil: SigilAsset
  /** The name of the wallet that holds the Sigil. */
  label: string
  collections: readonly MarketCollection[]
  /** The recipient that the app was opened with, if any. */
  sendTo: string | null
  onClose: () => void
  onSent: (state: WalletState) => void
}

/** Shows one of the user's Sigils. The user can send it, unless its issuer has to sign, too. */
export function SigilDetail({ sigil, label, collections, sendTo, onClose, onSent }: SigilDetailProps) {
  const { outpoint, version, issuer, path, address, imageUrls, modelUrls, attributes } = sigil
  // `sendTo` only fills in the first value. A later change of the prop does not overwrite what is
  // in the field.
  const [to, setTo] = useState(sendTo ?? '')
  // Also marks the step of the form: null means that the next submission looks up the recipient,
  // and a value means that it sends.
  const [target, setTarget] = useState<Recipient | null>(null)
  // Holds back the new wallet state after a send. Passing it on at once could remove the piece
  // from the parent's list, and this dialog with it, before the message is read.
  const [sent, setSent] = useState<WalletState | null>(null)
  const [news, setNews] = useState<News | null>(null)
  const { tell, ...work } = useWork(setNews)
  const name = sigilName(sigil)
  const listed = listedCollectionOf(sigil, collections)

  // Calls the newest `onSent` without making it a dependency of the timer's effect, so a parent
  // that passes a new function on each render does not restart the wait.
  const leave = useEffectEvent((state: WalletState) => onSent(state))
  // Starts the 2500 ms wait once `sent` is set. The value from `later` is returned as the effect's
  // cleanup, for when the dialog is closed earlier. In that case `onClose` of the dialog passes on
  // the state itself.
  useEffect(() => (sent ? later(TOLD_MS, () => leave(sent)) : undefined), [sent])

  const go = (event: FormEvent) => {
    event.preventDefault()
    work.run(async () => {
      // The first submission ends here, with the recipient shown for the user to check. Nothing is
      // sent until the form is submitted again.
      if (!target) return setTarget(await findRecipient(to))
      // Uses the address found in the first step, not the typed text, so the piece goes to the
      // address that was displayed.
      const { txid, fee, state } = await window.quenrix.wallet.sendAsset(outpoint, target.address)
      // Setting this also removes the form, so the same piece can't be submitted a second time
      // during the wait.
      setSent(state)
      const cost = `Transaction ${txid.slice(0, 12)}…, network fee ${groupDigits(fee)} sats.`
      tell({
        tone: 'good',
        text: `Sent to ${target.name}. ${cost} Twetch shows the new owner once it reads the chain.`,
      })
    })
  }

  return (
    <TaskDialog
      title={name}
      busy={work.busy && target !== null}
      onClose={() => (sent ? onSent(sent) : onClose())}
      foot={
        <>
          {news && <Notice tone={news.tone}>{news.text}</Notice>}
          {version === 1 && !sent && (
            <form className={styles.send} onSubmit={go}>
              <Field
                mono
                label="Send to an address, or a Twetch user (#13)"
                placeholder="1… or #13"
                value={to}
                disabled={work.busy}
                onChange={(value) => {
                  setTo(value)
                  // Editing withdraws the recipient, because it belongs to the earlier text. If
                  // #13 was looked up and the user changes it to #14, the next submission must
                  // look up #14 first. The field is disabled during work, so the text can't change
                  // under a running lookup.
                  setTarget(null)
                }}
              />
              {target && (
                <p>
                  To {target.user !== null && `${target.name}'s Derev address, `}
                  {shortMiddle(target.address, 10, 6)}. The fee comes from your coins; nothing else moves.
                </p>
              )}
              <Button type="submit" wide kind="main" busy={work.busy} disabled={!to.trim()}>
                {target ? (work.busy ? 'Sending…' : 'Send') : 'Next'}
              </Button>
            </form>
          )}
        </>
      }
    >
      <LargeView name={name} pictureUrls={imageUrls} modelUrls={modelUrls} glow={eggTintOf(sigil)} />
      <p className={styles.under}>
        {sigilCollectionName(sigil)}
        {listed && ` · ${groupDigits(listed.circulating)} made · ${counted(listed.owners, 'owner')}`}
        {listed?.floorSats && (
          <>
            {' · floor '}
            <Price sats={listed.floorSats} />
          </>
        )}
      </p>
      <Traits traits={attributes} />
      <Facts
        rows={{
          'Held by': [label, path && (PLACES[path] ?? path)].filter(Boolean).join(' · '),
          Address: shortMiddle(address, 10, 6),
          Moves: version === 1 ? 'With your key alone' : `Only with ${issuer || 'its issuer'} co-signing`,
          ...(sigilMarketCollection(sigil) && sigil.number !== null && { 'On Twetch': <OnTwetch sigil={sigil} /> }),
          Outpoint: shortMiddle(outpoint.replace('_', '.'), 10, 4),
        }}
      />
      {version === 2 && (
        <Notice>
          {issuer || 'Its issuer'} holds this one two-of-two with you, so it moves only with {issuer || 'the issuer'}{' '}
          signing too.
        </Notice>
      )}
    </TaskDialog>
  )
}

/**
 * Explains the two known key paths. The dialog shows a path that is not listed here as it stands.
 */
const PLACES: Readonly<Record<string, string>> = {
  'm/0/1': "Twetch's Derev address (m/0/1)",
  'm/0/0': 'Twetch account key (m/0/0)',
}

/** Says who owns the Sigil according to Twetch, after the user has pressed a button to ask. */
function OnTwetch({ sigil }: { sigil: SigilAsset }) {
  const [asked, ask] = useState(false)
  // The fallbacks satisfy the types: the parent renders this component only when the Sigil has
  // both a market collection and a number.
  const question = { collection: sigilMarketCollection(sigil) ?? '', number: sigil.number ?? 0 }
  // The question stays null until the button is pressed, so opening the dialog does not by itself
  // tell Twetch which piece the user is looking at.
  const answer = useRead(asked ? question : null, ({ collection, number }) =>
    window.quenrix.wallet.twetchMarket('token', collection, number),
  )
  if (!asked) {
    return (
      <Button kind="quiet" onClick={() => ask(true)}>
        Ask Twetch
      </Button>
    )
  }
  if (answer.state === 'loading') return 'asking Twetch…'
  if (answer.state === 'failed') return 'Twetch did not answer'
  // Covers an empty answer as well as one without an owner, so the lines below can rely on
  // `owner`.
  if (!answer.data?.owner) return 'Twetch names no owner'
  const { owner, priceSats } = answer.data
  // An owner without a name reads like 'owned by user #13'. A price that is missing or 0 leaves
  // out the sale part.
  return `owned by ${owner.name || 'user'} #${owner.id}${priceSats ? ` · for sale at ${formatBsv(priceSats)} BSV` : ''}`
}
