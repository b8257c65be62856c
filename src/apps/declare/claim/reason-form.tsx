/*
 * Shows the form for one reason: its text, its proofs and whether to say it anonymously. All three
 * live in the draft passed in, not in the component, so each change goes through draft.change and
 * comes back through useDraft. Sending hands a trimmed copy to onSend; the form neither writes to
 * the network nor clears the draft, which is left to the caller. The shared `work` blocks the name
 * choice and marks the send button busy while something runs.
 */
import type { Reason } from '#people/zez.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { useDraft, type Writing } from '#ui/controls/draft.ts'
import { TextBox } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Notice } from '#ui/notice.tsx'
import type { Work } from '#ui/use-work.ts'
import shared from '../declare.module.css'
import { ProofPicker } from '../proofs/proof-picker.tsx'
import styles from './claim.module.css'

/**
 * In UTF-16 units, as both maxLength and slice count them.
 */
const REASON_MAX = 2000
const AS = { you: 'as you', anonymously: 'anonymously' } as const

/**
 * One object serves as the start of every reason draft, so change a draft through draft.change and
 * never write into this.
 */
export const NO_REASON: Reason = { body: '', proofs: [], anon: false }

interface ReasonFormProps {
  draft: Writing<Reason>
  heading: string
  sendLabel: string
  isVote: boolean
  work: Work
  onSend: (reason: Reason) => void
  onCancel: () => void
}

/** Asks for the reason behind a vote, or behind backing or crushing a claim. */
export function ReasonForm({ draft, heading, sendLabel, isVote, work, onSend, onCancel }: ReasonFormProps) {
  const { body: text, proofs, anon } = useDraft(draft)
  // The draft keeps the text as typed; only this copy is sent. Three spaces trim to '', which
  // disables the send button.
  const body = text.trim().slice(0, REASON_MAX)
  return (
    <Card aria-label={heading}>
      <h3>{heading}</h3>
      <TextBox
        label="Your reason"
        hideLabel
        focused
        placeholder="Say why. Proof helps: a video, pictures, stats, a certificate's fingerprint."
        maxLength={REASON_MAX}
        value={text}
        onChange={(body) => draft.change({ body })}
      />
      <ProofPicker
        proofs={proofs}
        onProofs={(next) => draft.change({ proofs: next(draft.now().proofs) })}
        work={work}
        anonymous={anon}
      />
      <div className={styles.as}>
        <span>Say it as</span>
        <Choices
          label="Say it as"
          options={AS}
          value={anon ? 'anonymously' : 'you'}
          onChange={(as) => draft.change({ anon: as === 'anonymously' })}
          disabled={work.busy}
        />
      </div>
      <p className={shared.note}>{hintOf(anon, isVote)}</p>
      {anon && proofs.some(({ kind }) => kind === 'file') && (
        <Notice tone="warn">
          Your proof went on chain from your wallet, so this reason can be traced back to you. Remove it to stay
          anonymous, or add its fingerprint instead.
        </Notice>
      )}
      <Buttons>
        <Button onClick={onCancel}>Cancel</Button>
        <Button kind="main" busy={work.busy} disabled={!body} onClick={() => onSend({ body, proofs, anon })}>
          {sendLabel}
        </Button>
      </Buttons>
    </Card>
  )
}

function hintOf(anon: boolean, isVote: boolean): string {
  // The hint differs for votes because there only the reason can be anonymous: the vote itself is
  // cast separately and signed.
  if (!anon) return 'Signed by your identity, so everyone sees it is you.'
  return isVote
    ? 'Your reason goes up with no name on it. Your vote itself is signed, and counts once.'
    : 'It goes up with no name on it and still counts once: the network checks you hold a number and tells nobody.'
}
