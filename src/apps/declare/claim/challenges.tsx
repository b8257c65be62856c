// The votes on a claim: a card for each challenge, with a button for each side.
import { Fragment, type ReactNode } from 'react'
import { unixNow } from '#common/clock.ts'
import { counted } from '#common/texts/numbers.ts'
import type { Side } from '#people/zez.ts'
import { Card } from '#ui/lists/card.tsx'
import { type Challenge, type ClaimPage, labelOf, type Person, timeLeft } from '../claims.ts'
import shared from '../declare.module.css'
import { Who } from '../who.tsx'
import styles from './claim.module.css'
import { ReasonColumns } from './reasons.tsx'

interface ChallengesProps {
  claim: ClaimPage
  /**
   * Txid of a challenge → the side that the user voted for. Starts empty whenever the page opens or the wallet changes.
   */
  votes: Readonly<Record<string, Side>>
  busy: boolean
  onVote: (challenge: Challenge, side: Side) => void
  /** What is shown under a challenge while the user votes in it. */
  formOf: (challenge: Challenge) => ReactNode
}

interface ShownSide {
  label: string
  who: Person | null
}

/** The claimant, and the person who was put up against them. */
export function sidesOf({ claimant }: ClaimPage, { contender }: Challenge): readonly [ShownSide, ShownSide] {
  return [
    { label: labelOf(claimant), who: claimant },
    { label: contender?.named || labelOf(contender), who: contender },
  ]
}

export const Challenges = ({ claim, votes, busy, onVote, formOf }: ChallengesProps) =>
  claim.challenges.map((challenge) => {
    const { txid, status, winner, reasons } = challenge
    const isOpen = status === 'open'
    const [first, second] = sidesOf(claim, challenge)
    const won = { claimant: 0, contender: 1 }[winner ?? 'claimant']
    return (
      <Fragment key={txid}>
        <Card className={isOpen ? undefined : styles.ended}>
          <p className={shared.note}>
            <b>{labelOf(challenge.challenger)}</b> challenged ·{' '}
            <em className={isOpen ? styles.left : undefined}>{stateOf(claim, challenge)}</em> ·{' '}
            {counted(challenge.voters, 'vote')}
          </p>
          <div className={styles.duel}>
            {([first, second] as const).map(({ label, who }, at) => {
              const side: Side = at === 0 ? 0 : 1
              const isMarked = votes[txid] === side || (!isOpen && won === side)
              return (
                <button
                  type="button"
                  key={side}
                  aria-pressed={isMarked}
                  disabled={busy || !isOpen || votes[txid] !== undefined}
                  onClick={() => onVote(challenge, side)}
                >
                  <Who person={who} size={40} />
                  <span>{label}</span> <b>{challenge.counts[side]}</b>
                </button>
              )
            })}
          </div>
          <ReasonColumns columns={{ [`Why ${first.label}`]: reasons[0], [`Why ${second.label}`]: reasons[1] }} />
        </Card>
        {formOf(challenge)}
      </Fragment>
    )
  })

function stateOf(claim: ClaimPage, challenge: Challenge): string {
  if (challenge.status === 'open') return timeLeft(challenge.closes, unixNow())
  const [claimant, contender] = sidesOf(claim, challenge)
  return challenge.winner === 'contender' ? `${contender.label} won` : `${claimant.label} kept it`
}
