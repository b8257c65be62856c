import { useState } from 'react'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { PhraseProbe } from '#common/types/facade-wallet.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Details } from '#ui/lists/details.tsx'
import { PhraseBox } from '#wallet-screens/phrase/phrase-box.tsx'
import { hasPhraseLength, wordCountText, wordsOf } from '#wallet-screens/phrase/word-count.ts'
import styles from '../add-wallet.module.css'
import type { Draft, FieldsProps, Way } from '../draft.ts'
import { probePhrase } from '../phrase-probe.ts'

/** Adds the wallet of a recovery phrase, from Quenrix or from another wallet. */
export const phrase: Way = {
  title: 'Recovery phrase',
  icon: 'words',
  Fields: PhraseFields,
  Found: PhraseKind,
  action: 'Find everything',
  isReady: (draft) => hasPhraseLength(draft.phrase),
  nameExample: 'Old RelayX wallet',
  add: async (draft, known) => {
    // If it is not known yet what the phrase was used for, ask now and wait, so that the user gets the right kind of
    // wallet.
    const kind = kindOf(draft, known && isAnswered(known) ? known : ((await probePhrase(draft)) ?? known))
    const words = wordsOf(draft.phrase).join(' ')
    return window.quenrix.wallet.addMnemonic(words, draft.name || USUAL_NAMES[`${kind}`], draft.passphrase, kind)
  },
}

const USUAL_NAMES = { true: 'Quenrix', yours: 'Yours', false: 'Imported wallet' }

/** Whether the chain has said what the phrase was used for. */
const isAnswered = ({ used, unanswered, yours }: PhraseProbe): boolean => used || !(unanswered || yours.unanswered)

/**
 * Which kind of wallet the phrase becomes: true for Quenrix, 'yours' for Yours, false for any other. If the user ticked
 * nothing, this depends on what the phrase was used for.
 */
function kindOf({ asQuenrix, asYours }: Draft, probe: PhraseProbe | null): boolean | 'yours' {
  if (asQuenrix ?? probe?.used ?? false) return true
  return (asYours ?? probe?.yours.used ?? false) && 'yours'
}

function PhraseFields({ draft, change }: FieldsProps) {
  const [hasPassphrase, setHasPassphrase] = useState(draft.passphrase !== '')
  return (
    <>
      <PhraseBox
        label="Your 12 or 24 word recovery phrase"
        placeholder="word word word…"
        hint={
          draft.phrase.trim()
            ? wordCountText(draft.phrase)
            : 'From HandCash, RelayX, Yours, Exodus, ElectrumSV or a paper backup: any of them.'
        }
        focused
        value={draft.phrase}
        onChange={(text) => change({ phrase: text })}
      />
      {hasPassphrase ? (
        <Field
          label="Extra password (BIP39 passphrase)"
          type="password"
          focused
          hint="Leave blank unless you deliberately set one. A wrong value here silently produces a different, empty wallet."
          value={draft.passphrase}
          onChange={(passphrase) => change({ passphrase })}
        />
      ) : (
        <Button kind="quiet" className={styles.start} onClick={() => setHasPassphrase(true)}>
          My phrase has an extra password
        </Button>
      )}
    </>
  )
}

/** Shows which kind of wallet the phrase becomes, and lets the user change that. */
function PhraseKind({ draft, change, probe }: FieldsProps) {
  if (!probe) return null
  const kind = kindOf(draft, probe)
  return (
    <div className={styles.kind}>
      <Check
        label={
          <b>
            {probe.used ? 'This is a Quenrix wallet with history.' : 'Restore as a Quenrix wallet from another device'}
          </b>
        }
        hint={`Identity ${shortMiddle(probe.identityAddress)}.`}
        checked={kind === true}
        onChange={(asQuenrix) => change({ asQuenrix })}
      />
      {kind !== true && (
        <Check
          label={
            <b>{probe.yours.used ? 'This is a Yours wallet with history.' : 'This phrase is from Yours Wallet'}</b>
          }
          hint={`Identity ${shortMiddle(probe.yours.identityAddress)}.`}
          checked={kind === 'yours'}
          onChange={(asYours) => change({ asYours })}
        />
      )}
      <Details>
        <p>
          <b>A Quenrix wallet:</b> Ticked, it comes back as the same wallet: same identity, same receive address, so
          Morvik and Hexrel know it as the same user number. Unticked, it is treated as a phrase from another wallet.
        </p>
        {kind !== true && (
          <p>
            <b>From Yours:</b> Ticked, it keeps the identity Yours uses, so the ordinals Yours kept for you appear. If
            you imported this phrase before and it showed no ordinals, add it again with this ticked.
          </p>
        )}
      </Details>
    </div>
  )
}
