/*
 * Shows a form that trades a typed code for a flag. Submitting runs the claim, which sends the
 * trimmed code, turns the answer into a message, empties the field and then waits for the caller's
 * `onClaimed`. A failed claim skips those later steps and shows its error below the button
 * instead.
 */
import { type FormEvent, useState } from 'react'
import { claimFlag } from '#people/reader/flags.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Details } from '#ui/lists/details.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './profile.module.css'

/** Lets the user add a flag to their profile with a code. */
export function FlagClaim({ onClaimed }: { onClaimed: () => Promise<void> }) {
  const [code, setCode] = useState('')
  const [won, setWon] = useState<string | null>(null)
  const claim = useAction(async () => {
    // Clears the message of an earlier claim first, or it would stand beside the error if this one
    // fails.
    setWon(null)
    const { flag, already } = await claimFlag({ code: code.trim() })
    const name = flag?.name || 'The flag'
    setWon(
      already
        ? `You hold ${name} already: the code is left for someone else.`
        : `${name} is yours. Pick it under Flag to show it on your posts.`,
    )
    // Only reached after a successful claim, so a mistyped code stays in the field to be
    // corrected.
    setCode('')
    await onClaimed()
  })
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // Repeats the button's own condition, so a code of nothing but spaces is not sent however the
    // form is submitted.
    if (code.trim()) void claim.run()
  }
  return (
    <Details name="Claim a flag">
      <form className={styles.editor} onSubmit={submit}>
        <Field
          label="Flag code"
          hint="Some flags are for having been somewhere. Got a code (the Onion flag's is on Quenrix's .onion site)? Paste it here."
          mono
          maxLength={40}
          placeholder="XXXX-XXXX-XXXX-XXXX-XXXX-XXXX"
          value={code}
          onChange={setCode}
        />
        <Button type="submit" busy={claim.busy} disabled={!code.trim()}>
          {claim.busy ? 'Claiming…' : 'Claim'}
        </Button>
        <ErrorLine text={claim.error} />
        {won && <Notice tone="good">{won}</Notice>}
      </form>
    </Details>
  )
}
