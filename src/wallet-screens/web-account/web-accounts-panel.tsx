/*
 * Shows the accounts linked to one identity and runs what the user does with them.
 * `useLinkedAccounts` supplies the list; a press in a row goes through `run`, which lets one
 * action through at a time, to `act`, which does the work and then mostly reads the list again.
 * Linking a further account happens in a form that takes the place of the buttons below the list.
 * Confirmation and shown words are remembered here by username, so each is open for one row at
 * most.
 */
import { useEffect, useEffectEvent, useId, useRef, useState } from 'react'
import { cleanErrorText } from '#common/errors.ts'
import { webAccountHandoffTo } from '#people/web-account/hand-over.ts'
import { type LinkedAccount, type LinkedAccounts, loadLinkedAccounts } from '#people/web-account/linked-accounts.ts'
import { unlinkWebAccount } from '#people/web-account/links.ts'
import { walletWebAccountPorts } from '#people/web-account/ports.ts'
import { endShowAsMe, showAsMe } from '#people/web-account/show-as-me.ts'
import { SIBLING_SITES } from '#people/web-account/sites.ts'
import { Button } from '#ui/controls/button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Spinner } from '#ui/spinner.tsx'
import styles from './web-account.module.css'
import { type FormMode, WebAccountForm } from './web-account-form.tsx'
import { type RowAction, WebAccountRow } from './web-account-row.tsx'

/**
 * Stands in while there is no list, and is also the list after a failed first reading. With 0
 * links and room for 3, the buttons to make or bring in an account are then still offered.
 */
const NONE: LinkedAccounts = { links: [], max: 3 }

/** Lists the identity's accounts on our other web sites. */
export function WebAccountsPanel({ address }: { address: string }) {
  const title = useId()
  const { list, unread, reload } = useLinkedAccounts(address)
  const [running, setRunning] = useState<{ username: string; action: RowAction } | null>(null)
  // The state `running` changes with the next render, so two quick presses could both see null.
  // The ref changes at once and stops the second; the state is for the labels and the disabled
  // buttons.
  const isRunning = useRef(false)
  const [confirming, setConfirming] = useState<string | null>(null)
  const [wordsOf, setWordsOf] = useState<string | null>(null)
  const [form, setForm] = useState<{ mode: FormMode; username?: string } | null>(null)
  const [status, setStatus] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)
  const { links, max } = list ?? NONE
  const some = links.length > 0

  async function act({ username, account }: LinkedAccount, action: RowAction): Promise<void> {
    const ports = walletWebAccountPorts()
    // Undefined for "show", "hide" and "unlink", which then fall through to the steps below.
    const site = SIBLING_SITES.find(({ key }) => action === `open ${key}`)
    if (site && account) {
      openExternalUrl(await webAccountHandoffTo(site.key, account, ports))
      setStatus(`${site.name} is opening in your browser, logged in as ${username}.`)
      // Leaves before the reload, so the list and an open confirmation stay as they are.
      return
    }
    // Showing needs the account's keys. Hiding and unlinking go by its name, so unlinking also
    // works for an account that is not in this wallet.
    if (action === 'show' && account) await showAsMe(address, account, ports)
    if (action === 'hide') await endShowAsMe(address, username, ports)
    if (action === 'unlink') await unlinkWebAccount(address, username, ports)
    setConfirming(null)
    // Awaited, so that the buttons stay disabled while the list is read again and a second action
    // does not start from the old one.
    await reload()
  }

  async function run(link: LinkedAccount, action: RowAction) {
    if (isRunning.current) return
    isRunning.current = true
    setRunning({ username: link.username, action })
    setError(null)
    setStatus(null)
    try {
      await act(link, action)
    } catch (caught) {
      setError(cleanErrorText(caught))
    } finally {
      // In `finally`, because a failed action would otherwise block the rows for as long as the
      // panel is mounted.
      isRunning.current = false
      setRunning(null)
    }
  }

  const openForm = (mode: FormMode, username?: string) => {
    setError(null)
    setStatus(null)
    // Spreading undefined adds nothing, so `username` is left out of the object when there is
    // none, and the form falls back to its empty default.
    setForm({ mode, ...(username && { username }) })
  }

  return (
    <section aria-label="You on the web" className={styles.panel}>
      <h3 id={title}>On the web</h3>
      <p className={styles.lead}>
        {some
          ? 'Varnok and Ombrick in any browser, as yourself. One tap opens either, logged in.'
          : 'Varnok and Ombrick work in any browser, as yourself: your name, your picture, your servers. Your wallet keeps the account, so there is nothing new to remember.'}
      </p>
      {!list && <Spinner label="Reading your accounts…" />}
      {some && (
        <ul className={styles.list} aria-labelledby={title}>
          {links.map((link) => (
            <WebAccountRow
              key={link.username}
              link={link}
              running={running?.username === link.username ? running.action : null}
              busy={running !== null}
              confirming={confirming === link.username}
              wordsShown={wordsOf === link.username}
              onRun={(action) => run(link, action)}
              onBring={() => openForm('bring', link.username)}
              onConfirm={(yes) => setConfirming(yes ? link.username : null)}
              onWords={() => setWordsOf(wordsOf === link.username ? null : link.username)}
            />
          ))}
        </ul>
      )}
      {confirming && (
        <p className={styles.hint}>
          Unlinked, that account is a free account of its own again, with its own name. Nothing it holds is taken away.
          {links.some(({ username, account }) => username === confirming && account) &&
            ' After that, your wallet can no longer open it: only its 12 words can, or its password if it has one. Write them down first.'}
        </p>
      )}
      {wordsOf && (
        <p className={styles.hint}>
          These words open that account by themselves. Your wallet keeps them for you, so you only need them if you want
          a copy on paper.
        </p>
      )}
      {some && (
        <p className={styles.hint}>
          On the web you are you in Varnok: your name, picture and servers. Money, names and running a server stay here
          in Quenrix.
        </p>
      )}
      {form ? (
        <WebAccountForm
          key={`${form.mode} ${form.username}`}
          {...form}
          address={address}
          onCancel={() => setForm(null)}
          onDone={(message) => {
            // Closing the form also drops its `busy` state and what was typed. The message is
            // shown here, since the form is gone by then.
            setForm(null)
            setStatus(message)
            void reload()
          }}
        />
      ) : (
        list &&
        links.length < max && (
          <div className={styles.buttons}>
            {!some && <Button onClick={() => openForm('make')}>Make my web account</Button>}
            <Button onClick={() => openForm('have')}>{some ? 'Bring in another account' : 'I have one already'}</Button>
          </div>
        )
      )}
      {list && links.length >= max && (
        <p className={styles.hint}>{`${max} accounts are linked, which is the most. Unlink one to link another.`}</p>
      )}
      {status && <Notice tone="good">{status}</Notice>}
      <ErrorLine text={error ?? unread} />
    </section>
  )
}

interface Known {
  /**
   * Whose list this is. It keeps one identity's accounts from being shown under another.
   */
  address: string
  list: LinkedAccounts
  /** Why the list could not be read; otherwise null. */
  unread: string | null
}

/**
 * Reads the linked accounts, also whenever the user comes back to this window. If that fails, keeps the last list. If
 * there is none yet, returns an empty one, and the reason in `unread`.
 */
function useLinkedAccounts(address: string) {
  const [known, setKnown] = useState<Known | null>(null)
  // Number of the newest reading; an older one that finishes later is ignored.
  const run = useRef(0)

  const reload = async () => {
    const mine = ++run.current
    const read = await loadLinkedAccounts(address, walletWebAccountPorts()).then(
      (list): Known => ({ address, list, unread: null }),
      (caught): Known => ({ address, list: NONE, unread: cleanErrorText(caught) }),
    )
    // Readings can overlap. If a focus starts number 1 and an action then starts number 2, a late
    // answer to number 1 finds 2 here and is dropped, so it can't bring back the list from before
    // the action.
    if (mine !== run.current) return
    // A failure does not replace a good list of the same identity, and is then not reported
    // either. After a failure, whatever comes next is taken: a good list, or the newer error.
    setKnown((old) => (read.unread !== null && old?.address === address && old.unread === null ? old : read))
  }
  // Lets the effect call the newest `reload` without running again on each render.
  const read = useEffectEvent(reload)

  // biome-ignore lint/correctness/useExhaustiveDependencies: another identity has other accounts.
  useEffect(() => {
    const onFocus = () => void read()
    onFocus()
    window.addEventListener('focus', onFocus)
    return () => {
      // Raising the number makes a reading that is still under way fail its check, so it sets
      // nothing after the panel is gone or the identity has changed.
      run.current++
      window.removeEventListener('focus', onFocus)
    }
  }, [address])

  // Right after a change of identity, `known` still belongs to the old one. The list is then null,
  // and the panel shows its spinner until the new reading ends.
  const { list = null, unread = null } = known?.address === address ? known : {}
  return { list, unread, reload }
}
