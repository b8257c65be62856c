/*
 * A form that ends with a web account in the wallet: it makes a new one, or opens an existing one
 * with a password or recovery words. Submitting takes one of two routes by `mode`, and each route
 * resolves to the message that goes to `onDone`. The caller has to take the form away then,
 * because `busy` stays true after success. A failure shows its text and frees the form for another
 * try. If an account was made but could not be kept, the form gives way to that account's words,
 * so that the user can copy them.
 */
import { type FormEvent, useState } from 'react'
import { cleanErrorText, Failure } from '#common/errors.ts'
import type { WebAccount } from '#common/types/web-account.ts'
import { accountWords } from '#people/web-account/account.ts'
import { accountFromWords, logInWebAccount } from '#people/web-account/bring-in.ts'
import { walletWebAccountPorts } from '#people/web-account/ports.ts'
import { showAsMe } from '#people/web-account/show-as-me.ts'
import { AccountNotKept, makeWebAccount } from '#people/web-account/sign-up.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import styles from './web-account.module.css'

/**
 * "make" creates an account. "have" links an account that the user already has. "bring" adds a linked account's keys to
 * this wallet.
 */
export type FormMode = 'make' | 'have' | 'bring'

interface WebAccountFormProps {
  /** The address of the identity that the account is linked to. */
  address: string
  mode: FormMode
  /** The account's name. In the mode "bring", the user can't change it. */
  username?: string
  /**
   * Gets a finished sentence for the user. The form shows no success message of its own.
   */
  onDone: (message: string) => void
  onCancel: () => void
}

/** Creates an account for our other web sites, or adds an existing one to the wallet. */
export function WebAccountForm({ address, mode, username = '', onDone, onCancel }: WebAccountFormProps) {
  // `username` is just the starting value, so a new prop does not change a mounted form; the panel
  // mounts a new one through its `key`. In the mode "bring" there is no field for it, so it stays
  // as given.
  const [name, setName] = useState(username)
  const [secret, setSecret] = useState('')
  const [byWords, setByWords] = useState(false)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  const [unkept, setUnkept] = useState<WebAccount | null>(null)
  const making = mode === 'make'

  async function make(): Promise<string> {
    // An empty password field is passed as undefined, which makes an account without a password.
    const made = await makeWebAccount(address, name, secret || undefined, walletWebAccountPorts())
    return `${made.username} is your account on the web now. Open either site below and you are logged in.`
  }

  async function bringIn(): Promise<string> {
    const ports = walletWebAccountPorts()
    const account = byWords ? await accountFromWords(secret, ports) : await logInWebAccount(name, secret, ports)
    // Recovery words name no account, so they may open a different one than the row that the user
    // came from. This has to come before `showAsMe`, so that the wrong account goes no further. In
    // the mode "have" there is no expected name, and whatever account opens is accepted.
    if (mode === 'bring' && account.username !== username)
      throw new Failure('invalid', `Those open ${account.username}, not ${username}.`)
    await showAsMe(address, account, ports)
    return `${account.username} is in your wallet now. Open either site below and you are logged in, as yourself.`
  }

  async function submit(event: FormEvent) {
    event.preventDefault()
    if (busy) return
    setBusy(true)
    setError(null)
    try {
      onDone(await (making ? make() : bringIn()))
    } catch (caught) {
      // The account exists by now although the wallet does not hold it, so the error carries it
      // here for its words to be shown.
      if (caught instanceof AccountNotKept) setUnkept(caught.account)
      setError(cleanErrorText(caught))
      setBusy(false)
    }
  }

  function switchSecret() {
    // The password and the words share one state. Emptying it keeps a typed password from turning
    // up in the box for the words.
    setByWords(!byWords)
    setSecret('')
  }

  if (unkept) {
    return (
      <div className={styles.form}>
        <ErrorLine text={error} />
        <p className={styles.words}>{accountWords(unkept)}</p>
        <Button kind="main" onClick={() => onDone(`${unkept.username} is your account on the web now.`)}>
          I wrote them down
        </Button>
      </div>
    )
  }

  // The name is asked for when making an account, and when opening one by its password. With the
  // 12 words it is not needed, and in the mode "bring" the password's label names the account
  // instead.
  return (
    <form className={styles.form} onSubmit={submit}>
      {mode !== 'bring' && !(byWords && !making) && (
        <Field
          label={making ? 'Pick a name' : "The account's name"}
          maxLength={20}
          placeholder="3 to 20 letters, digits or _"
          autoCapitalize="none"
          autoComplete="off"
          spellCheck={false}
          focused
          disabled={busy}
          value={name}
          onChange={setName}
        />
      )}
      {byWords && !making ? (
        <TextBox label="Its 12 recovery words" rows={2} mono disabled={busy} value={secret} onChange={setSecret} />
      ) : (
        <Field {...passwordField(mode, username)} type="password" disabled={busy} value={secret} onChange={setSecret} />
      )}
      <p className={styles.hint}>
        {making
          ? 'No words to write down: your wallet keeps the account. With no password, you log in from here with one tap, and you can set one later.'
          : 'Typed once. It opens the account here, on this device, and is not kept or sent anywhere.'}
      </p>
      <div className={styles.buttons}>
        <Button type="submit" kind="main" disabled={busy}>
          {busy ? 'One moment…' : making ? 'Make my account' : 'Bring it in'}
        </Button>
        <Button disabled={busy} onClick={onCancel}>
          Cancel
        </Button>
        {!making && (
          <Button kind="quiet" disabled={busy} onClick={switchSecret}>
            {byWords ? 'Use its password' : 'Use its 12 words'}
          </Button>
        )}
      </div>
      <ErrorLine text={error} />
    </form>
  )
}

function passwordField(mode: FormMode, username: string) {
  if (mode === 'make') {
    const placeholder = 'Leave empty: Quenrix logs you in'
    return { label: 'A password, if you want one', placeholder, autoComplete: 'new-password' }
  }
  return { label: mode === 'bring' ? `${username}'s password` : 'Its password' }
}
