/*
 * Shows one recovery phrase of the wallet with its Twetch account, and the buttons that ask Twetch
 * about it. Each button runs a named job through `useNamedWork`; an answer about the account comes
 * with a new wallet state, which goes up through `onState` and returns as the `wallet` prop.
 * Messages stay in the card, as does the list of pieces at an address that the phrase has no key
 * for. `factsOf` and `standingOf` turn the wallet into the texts.
 */
import { type ReactNode, useState } from 'react'
import { Failure } from '#common/errors.ts'
import { agoText } from '#common/texts/ages.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { SigilSeen, TwetchWallet } from '#common/types/facade-twetch.ts'
import type { SigilAsset, WalletState } from '#common/types/wallet.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Facts } from '#ui/lists/facts.tsx'
import { Notice } from '#ui/notice.tsx'
import type { News } from '#ui/use-work.ts'
import { DerevPicture } from '../pictures.tsx'
import styles from '../twetch.module.css'
import { useNamedWork } from '../use-named-work.ts'
import { TestCoins } from './test-coins.tsx'

interface AccountCardProps {
  wallet: TwetchWallet
  /** The wallet's Sigils, which are Twetch's collectibles. */
  sigils: readonly SigilAsset[]
  /**
   * Gets the whole new state of the wallet after a lookup or a confirmation; the card keeps no
   * copy of it.
   */
  onState: (state: WalletState) => void
}

/** One recovery phrase: which Twetch account it is, and where that account's collectibles are. */
export function AccountCard({ wallet, sigils, onState }: AccountCardProps) {
  const { sourceId, label, twetch, iconUrls } = wallet
  const [news, tell] = useState<News | null>(null)
  // Null until the user asks to see them; an empty list means that the address was read and holds
  // nothing.
  const [seen, setSeen] = useState<SigilSeen[] | null>(null)
  // `doing` is the name of the running job, or null. The buttons compare it with their own names.
  const { doing, run } = useNamedWork(tell)
  const user = twetch?.userId ?? null
  // The address that Twetch gives goes first. `||` also passes over an empty string, so the
  // wallet's own address then takes its place.
  const nftAddress = twetch?.nftAddress || wallet.nftAddress
  // Set only if the account is known and Twetch names an address without a path from this phrase.
  // With a path such as "m/0/1" it is null, and the button for viewing those pieces is left out.
  const elsewhere = user && twetch?.nftAddress && !twetch.nftPath ? twetch.nftAddress : null
  // How many of the wallet's own Sigils lie at that address; the rest lie at its other addresses.
  const atDerev = sigils.filter(({ address }) => address === nftAddress).length

  const lookUp = () =>
    run('lookup', async () => {
      const { info, state } = await window.quenrix.wallet.twetchLookup(sourceId)
      // Comes before the check below, so the card also gets the new state when Twetch knows no
      // account.
      onState(state)
      if (!info.userId) throw new Failure('not-found', "Twetch knows no account for this phrase's account key.")
      const name = info.name ? `, ${info.name}` : ''
      tell({ tone: 'good', text: `Twetch says this phrase is user #${info.userId}${name}.` })
    })
  const confirm = () =>
    run('confirm', async () => {
      const { info, state } = await window.quenrix.wallet.twetchConfirm(sourceId)
      onState(state)
      // Uses the id from the lookup if the answer has no confirmed one.
      const confirmed = info.confirmedUserId ?? info.userId
      tell({
        tone: 'good',
        text: `Confirmed by Twetch: this phrase is user #${confirmed}, signed just now with its own key.`,
      })
    })
  // Only fills the list in this card; the wallet state does not change.
  const show = (address: string) =>
    run('viewOnly', async () => setSeen(await window.quenrix.wallet.twetchMarket('viewOnly', address)))

  // `name` must be the name that the job passes to `run`, or the button would not show that it is
  // busy. While one job runs, the buttons of the others are disabled.
  const button = (name: string, text: string, busyText: string, press: () => void) => (
    <Button busy={doing === name} disabled={doing !== null && doing !== name} onClick={press}>
      {doing === name ? busyText : text}
    </Button>
  )
  // `TestCoins` gets the same `doing` and `run`, so its jobs and those of this card know of each
  // other, and its messages appear in the same notice.
  return (
    <Card aria-label={label}>
      <header className={styles.head}>
        <span className={styles.thumb}>
          <DerevPicture urls={iconUrls} alt="" />
        </span>
        <div>
          <h2>{user ? `${twetch?.name || 'Twetch user'} · #${user}` : label}</h2>
          <small>{user ? label : standingOf(wallet)}</small>
        </div>
      </header>
      <Facts rows={factsOf(wallet, { sigils: sigils.length, atDerev, nftAddress, elsewhere })} />
      <Buttons>
        {user ? (
          <>
            {button('confirm', twetch?.confirmedAt ? 'Confirm again' : 'Confirm with Twetch', 'Signing…', confirm)}
            {button('lookup', 'Look up again', 'Asking…', lookUp)}
          </>
        ) : (
          button('lookup', 'Ask Twetch', 'Asking Twetch…', lookUp)
        )}
        {elsewhere && button('viewOnly', 'Show those Zevizo', 'Reading…', () => void show(elsewhere))}
      </Buttons>
      {seen && <SeenOnly pieces={seen} />}
      <TestCoins sourceId={sourceId} work={{ doing, run }} tell={tell} onState={onState} />
      {news && <Notice tone={news.tone}>{news.text}</Notice>}
    </Card>
  )
}

/**
 * Used only while no account is known, so a time in `checkedAt` means here that Twetch was asked
 * and found none.
 */
function standingOf({ twetch, looksLikeTwetch }: TwetchWallet): string {
  if (twetch?.checkedAt) return `Twetch knows no account for it (asked ${agoText(twetch.checkedAt)})`
  return looksLikeTwetch ? 'Looks like a Twetch phrase; Twetch not asked yet' : 'No sign of Twetch'
}

interface Held {
  /**
   * All Sigils of the wallet, wherever they lie; `atDerev` is the part of them at `nftAddress`.
   */
  sigils: number
  atDerev: number
  nftAddress: string
  /** Where Twetch keeps the collectibles, if the phrase does not have the key for that address. */
  elsewhere: string | null
}

/**
 * Makes the rows of the card, label to text, in the order in which they show.
 */
function factsOf({ accountAddress, twetch }: TwetchWallet, held: Held): Record<string, ReactNode> {
  const derev = shortMiddle(held.nftAddress, 10, 6)
  // Without a confirmation this is not an object with a row, and spreading it below adds nothing,
  // so the row is left out.
  const confirmed = twetch?.confirmedAt && {
    Confirmed: `by Twetch, user #${twetch.confirmedUserId ?? twetch.userId}, ${agoText(twetch.confirmedAt)}`,
  }
  // If the pieces are kept elsewhere, the address is shown without a path, because the phrase does
  // not lead to it. Otherwise the path is Twetch's, or "m/0/1" if it gave none.
  return {
    'Account key': `m/0/0 · ${shortMiddle(accountAddress, 10, 6)}`,
    'Zevizo go to': held.elsewhere
      ? `Twetch keeps them at ${derev}, which this phrase does not give. They show here view only.`
      : `${twetch?.nftPath || 'm/0/1'} · ${derev}${twetch?.userId ? ' · ✓ Quenrix holds its key' : ''}`,
    'Zevizo held': `${groupDigits(held.sigils)} in this wallet${
      held.atDerev > 0 ? `, ${groupDigits(held.atDerev)} at the Derev address` : ''
    }`,
    ...confirmed,
  }
}

/** Pieces at an address whose key the wallet does not have. */
function SeenOnly({ pieces }: { pieces: readonly SigilSeen[] }) {
  if (pieces.length === 0) return <p className={styles.quiet}>None there now.</p>
  // A piece without a name shows its number. The test is for null, so number 0 shows as "#0" and
  // not as "A Sigil".
  return (
    <ul aria-label="View only" className={styles.grid}>
      {pieces.map(({ outpoint, name, number, pictureUrls }) => (
        <li key={outpoint} className={styles.seen} title="View only: this wallet does not hold its key">
          <DerevPicture urls={pictureUrls} alt="" />
          <b>{name || (number === null ? 'A Sigil' : `#${number}`)}</b>
          <small>view only</small>
        </li>
      ))}
    </ul>
  )
}
