import { useRef, useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import type { Work } from '#ui/use-work.ts'
import { type ClaimPage, labelOf } from '../claims.ts'
import styles from '../declare.module.css'
import { CONTENDER_MAX, challenge } from '../say.ts'

const WHO = { me: 'Me', other: 'Someone else' } as const
const DAY = 86_400
const DAYS = { 1: '1 day', 3: '3 days', 7: '7 days' } as const

/**
 * The form for challenging a claim. The user names themselves or somebody else as better than the person who made the
 * claim.
 */
export function ChallengeForm({ claim, work, onDone }: { claim: ClaimPage; work: Work; onDone: () => void }) {
  const [chosen, setWho] = useState<keyof typeof WHO>('me')
  const me = useSigner()?.address
  // Whether the user made this claim. If so, they can only name somebody else as better.
  const isOwn = me !== undefined && me === claim.claimant?.addr
  const who = isOwn ? 'other' : chosen
  const [name, setName] = useState('')
  const [days, setDays] = useState<`${keyof typeof DAYS}`>('7')
  /**
   * When voting ends, for each choice of days. Fixed at the first press, so that trying again sends the same challenge.
   */
  const closes = useRef<Record<string, number>>({})
  const claimant = labelOf(claim.claimant)

  const send = () =>
    work.run(async () => {
      const other = who === 'me' ? null : name.trim()
      if (other === '') throw new Failure('invalid', 'Who are you putting up? A name, or their number.')
      closes.current[days] ??= unixNow() + Number(days) * DAY
      await challenge(claim, other, closes.current[days])
      onDone()
    })

  return (
    <Card aria-label="Challenge">
      <h3>Who is better?</h3>
      {!isOwn && <Choices label="Who is better?" options={WHO} value={who} onChange={setWho} disabled={work.busy} />}
      {who === 'other' && (
        <Field
          label="Who"
          hideLabel
          focused
          placeholder="their name, or their number (#12)"
          maxLength={CONTENDER_MAX}
          value={name}
          onChange={setName}
        />
      )}
      <p className={styles.note}>Voting runs for</p>
      <Choices label="Voting runs for" options={DAYS} value={days} onChange={setDays} disabled={work.busy} />
      <Button wide kind="main" busy={work.busy} onClick={send}>
        Challenge {claimant}
      </Button>
      <p className={styles.note}>
        Number holders vote, once each, and say why. The one with more votes wins; a tie goes to {claimant}.
      </p>
    </Card>
  )
}
