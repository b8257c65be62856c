/*
 * Lets the user pick one of four sources for a wallet and shows the input that source needs.
 * Nothing entered is kept in state here: the values come in through `known`, and each edit goes
 * out through `change` as just the fields that differ. Backup files get their first check here,
 * and a locked one is handed to the caller instead of being kept as a choice to submit. Pasted or
 * chosen Yours text passes on as it is.
 */
import type { ReactNode } from 'react'
import { TextBox } from '#ui/controls/field.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Details } from '#ui/lists/details.tsx'
import { isLockedFile, plainBackupCount } from '#wallet-screens/add-wallet/outside-files.ts'
import { TextFileField } from '#wallet-screens/add-wallet/text-file-field.tsx'
import { PhraseBox } from '#wallet-screens/phrase/phrase-box.tsx'
import { KeysNote } from './file-notices.tsx'
import { type KnownWallet, PLACES } from './known-wallet.ts'
import styles from './lock.module.css'

interface KnownWalletFieldsProps {
  known: KnownWallet
  /**
   * Receives only the fields that changed. The caller has to merge them into `known`, or switching
   * the place would lose what was entered for the others.
   */
  change: (part: Partial<KnownWallet>) => void
  /**
   * Gets null once a usable backup file was chosen, so that an earlier complaint does not stay on
   * screen.
   */
  onError: (text: string | null) => void
  /** Called with the text of a locked file, which opens with its own password. */
  onLocked: (text: string) => void
  disabled: boolean
}

/** Asks for a wallet that the user already has: for its words, or for a file. */
export function KnownWalletFields(props: KnownWalletFieldsProps) {
  const { known, change, disabled } = props
  // Shared by the phrase box and the Twetch box. Both edit `known.words`, so words typed under one
  // choice are still there after switching to the other.
  const words = { disabled, hideLabel: true, value: known.words, onChange: (text: string) => change({ words: text }) }
  return (
    <section className={styles.known} aria-label="Your wallet">
      {known.place === 'phrase' && (
        <PhraseBox
          {...words}
          label="Recovery phrase"
          placeholder="the twelve or twenty-four words from Quenrix or from Yours"
          hint={
            known.words.trim()
              ? `These words bring back one wallet, not your others. ${ONLY_IN_FILE}`
              : 'If you leave this empty, you get a brand-new wallet.'
          }
        />
      )}
      {known.place === 'backup' && <BackupFile {...props} />}
      {known.place === 'yours' && <YoursExport {...props} />}
      {known.place === 'twetch' && (
        <PhraseBox
          {...words}
          label="Your Twetch wallet's recovery phrase"
          placeholder="the 12 words of your Twetch wallet"
        />
      )}
      <fieldset aria-label="Where it comes from" className={styles.places}>
        {(Object.keys(PLACES) as KnownWallet['place'][]).map((place) => (
          <Pill key={place} pressed={place === known.place} disabled={disabled} onClick={() => change({ place })}>
            {PLACES[place]}
          </Pill>
        ))}
      </fieldset>
      <p className={styles.hint}>
        If somebody else gave you this wallet, they can take everything that ever arrives in it.
      </p>
      <Details>
        <p>{HELP[known.place]}</p>
        <KeysNote />
      </Details>
    </section>
  )
}

/**
 * Shown to users who restore a wallet from its words or from a backup file, since a wallet file would bring back more.
 */
const ONLY_IN_FILE =
  'Letters, poll codes, small apps, bookmarks and your home come only with a wallet file. Have one? Restore it below instead.'

/**
 * Keyed by place, so a place added to `PLACES` does not compile until it has a help text here.
 */
const HELP: Readonly<Record<KnownWallet['place'], ReactNode>> = {
  phrase: (
    <>
      Same phrase, same wallet: this device becomes the same identity, so Morvik and Hexrel know it as the same user
      number. A phrase from Yours comes in as your Yours wallet, the one sites knew you by. For any other wallet's
      phrase, create a new wallet first and use <b>Add a wallet</b> inside.
    </>
  ),
  backup:
    'The file Back up saves (Backup file). Every wallet in it comes back as it was, and your Quenrix wallet in it becomes this one, the same identity sites know. Choose a new password above for this device.',
  yours: (
    <>
      In Yours: Settings → Export keys, which saves <code>yours_wallet_keys.json</code>. Your Yours wallet comes in as
      it was, with the identity sites knew you by, so Morvik knows you as the same user number.
    </>
  ),
  twetch:
    'Quenrix makes you a new wallet of its own, and your Twetch wallet comes in beside it: your Twetch money, your account and your Zevizo. Quenrix asks Twetch once which account it is, for that wallet only.',
}

/**
 * Keeps a chosen file only if `plainBackupCount` finds a count in it. The text is stored along
 * with that count, which the hint then shows.
 */
function BackupFile({ known: { backup }, change, onError, onLocked, disabled }: KnownWalletFieldsProps) {
  const take = (file: { name: string; text: string } | null) => {
    // Null if there is no file or its text is not an open backup. The checks below compare with
    // null, so a count of 0 would not be mistaken for a failure.
    const wallets = file && plainBackupCount(file.text)
    // Runs before the early return, so that choosing an unusable file, or none, also clears the
    // file chosen earlier. Otherwise the form could still submit the old one.
    change({ backup: file && wallets !== null ? { ...file, wallets } : null })
    if (!file) return
    // A locked file raises no error here. Its text goes to the caller, since it needs its own
    // password and not the new one.
    if (isLockedFile(file.text)) onLocked(file.text)
    else
      onError(
        wallets === null
          ? 'That is not a Quenrix backup file. A locked one opens with Restore from a wallet file, below.'
          : null,
      )
  }
  return (
    <TextFileField
      label="Your Quenrix backup file"
      disabled={disabled}
      onRead={take}
      hint={
        backup && (
          <>
            <Using name={backup.name} what={backup.wallets === 1 ? '1 wallet' : `${backup.wallets} wallets`} />
            {ONLY_IN_FILE}
          </>
        )
      }
    />
  )
}

/**
 * The file field and the text box edit the same `yours` value: a chosen file fills the box with
 * its text, and typing in the box replaces the file's name with "what you pasted". Blank text
 * becomes null, which counts as nothing given.
 */
function YoursExport({ known: { yours }, change, disabled }: KnownWalletFieldsProps) {
  return (
    <>
      <TextFileField label="Your Yours backup file" disabled={disabled} onRead={(file) => change({ yours: file })} />
      <TextBox
        label="Contents of your Yours backup file"
        hideLabel
        mono
        rows={yours ? 2 : 3}
        placeholder={'or paste the file’s contents: {"mnemonic": "…", "payPk": "…", …'}
        disabled={disabled}
        value={yours?.text ?? ''}
        onChange={(value) => change({ yours: value.trim() ? { name: 'what you pasted', text: value } : null })}
        hint={yours && <Using name={yours.name} />}
      />
    </>
  )
}

/**
 * With a name and a count this reads "Using b.json: 2 wallets. ", and with a name alone "Using
 * a.json. ". The space at the end separates it from text that follows.
 */
const Using = ({ name, what }: { name: string; what?: ReactNode }) => (
  <>
    Using <b>{name}</b>
    {what && ': '}
    {what}.{' '}
  </>
)
