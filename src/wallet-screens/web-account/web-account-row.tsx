/*
 * Draws one linked account and reports each press to its parent; it holds no state itself. What it
 * offers depends on whether the wallet has the account's keys: without them, the account can just
 * be brought in or unlinked.
 */
import { unixNow } from '#common/clock.ts'
import { accountWords } from '#people/web-account/account.ts'
import type { LinkedAccount } from '#people/web-account/linked-accounts.ts'
import { SIBLING_SITES } from '#people/web-account/sites.ts'
import { Button } from '#ui/controls/button.tsx'
import styles from './web-account.module.css'

/**
 * The part after "open " is the key of a site. The panel builds the same text from its list of
 * sites to find out which one is meant.
 */
export type RowAction = 'show' | 'hide' | 'unlink' | `open ${string}`

interface WebAccountRowProps {
  link: LinkedAccount
  /** The name of this row's action that is running; null if there is none. */
  running: string | null
  /** Whether any row's action is running. */
  busy: boolean
  /**
   * The panel remembers one username for this, so at most one row asks for confirmation at a time.
   */
  confirming: boolean
  wordsShown: boolean
  onRun: (action: RowAction) => void
  onBring: () => void
  onConfirm: (confirming: boolean) => void
  onWords: () => void
}

/** A linked account, with buttons to open our sites with it, to let it post as the user, or to unlink it. */
export function WebAccountRow({ link, running, busy, confirming, wordsShown, ...on }: WebAccountRowProps) {
  const { username, account } = link
  // `as` is the moment at which showing ends. A moment equal to now, or past, counts as not
  // showing. The clock is read on rendering, so the text does not change by itself when that
  // moment comes.
  const shows = link.as > unixNow()
  const ownState = shows ? 'shows as you' : 'does not show as you'
  // While an action runs, these buttons are disabled in each row, but just the pressed one changes
  // its text. The `key` is there for the buttons that come out of `map`.
  const button = (action: RowAction, text: string, whileRunning: string) => (
    <Button key={action} disabled={busy} onClick={() => on.onRun(action)}>
      {running === action ? whileRunning : text}
    </Button>
  )

  return (
    <li className={styles.row}>
      <p>
        <b>{username}</b> <span className={styles.state}>{account ? ownState : 'not in this wallet yet'}</span>
      </p>
      <div className={styles.buttons}>
        {account ? (
          <>
            {SIBLING_SITES.map(({ key, name }) => button(`open ${key}`, `Open ${name}`, 'Opening…'))}
            {shows ? button('hide', 'Stop showing as me', 'One moment…') : button('show', 'Show as me', 'One moment…')}
            <Button kind="quiet" aria-expanded={wordsShown} onClick={on.onWords}>
              {wordsShown ? 'Hide its words' : 'Its 12 words'}
            </Button>
          </>
        ) : (
          <Button disabled={busy} onClick={on.onBring}>
            Bring it into Quenrix
          </Button>
        )}
        {confirming ? (
          <>
            <Button kind="danger" disabled={busy} onClick={() => on.onRun('unlink')}>
              {running === 'unlink' ? 'Unlinking…' : `Unlink ${username}`}
            </Button>
            <Button disabled={busy} onClick={() => on.onConfirm(false)}>
              Keep
            </Button>
          </>
        ) : (
          <Button kind="quiet" onClick={() => on.onConfirm(true)}>
            Unlink
          </Button>
        )}
      </div>
      {wordsShown && account && <p className={styles.words}>{accountWords(account)}</p>}
    </li>
  )
}
