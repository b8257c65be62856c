// One claim: its proofs, what people say about it, and the forms to back, crush or challenge it.
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { later } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { onSignerChange } from '#people/signer.ts'
import { castVote, type Reason as NewReason, type Side, writeReason } from '#people/zez.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { writingAt } from '#ui/controls/draft.ts'
import { Page } from '#ui/frame/app-frame.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { useWork } from '#ui/use-work.ts'
import { type Challenge, type ClaimPage, labelOf, readClaim, titleText } from '../claims.ts'
import shared from '../declare.module.css'
import { Proofs } from '../proofs/proofs.tsx'
import type { Around } from '../view.ts'
import { Who } from '../who.tsx'
import { ChallengeForm } from './challenge-form.tsx'
import { Challenges, sidesOf } from './challenges.tsx'
import styles from './claim.module.css'
import { NeedNumber, useNumber } from './own-number.tsx'
import { NO_REASON, ReasonForm } from './reason-form.tsx'
import { ReasonColumns } from './reasons.tsx'
import { Wall } from './wall.tsx'

/**
 * Handed to useRead as `every`, in milliseconds: the claim is read again every 30 seconds, so what
 * others say shows up without a reload.
 */
const AGAIN_MS = 30_000
/** How long the network takes to show what was just written. */
const WRITTEN_MS = 4000

/**
 * `title` and `slug` are what the caller knew before the claim was read. `slug` is null right
 * after declaring, when only the txid and the typed title are known.
 */
interface ClaimViewProps {
  txid: string
  title: string
  slug: string | null
  around: Around
}

/**
 * Reads the claim by its txid and hands each result to Claim. Claim reports its writes through
 * onWritten, which starts one more read after WRITTEN_MS.
 */
export function ClaimView({ txid, title, slug, around }: ClaimViewProps) {
  // A counter and not a flag: each write gives a new value, so the effect below runs again for a
  // second or third write. 0 means that nothing was written yet.
  const [written, setWritten] = useState(0)
  const claim = useRead(
    txid,
    async (txid) => {
      // An error from the navigation below would also pass through the catch, not only one from
      // the read.
      try {
        const read = await readClaim(txid)
        // Corrects the place once the claim is known. A claim just declared arrives with slug
        // null; the first read brings, say, "chess", and the view goes to the same claim with that
        // slug. When the slugs match, reads navigate no more. An empty title in the answer keeps
        // the title already known.
        if (read.slug !== slug) around.go({ at: 'claim', txid, title: read.title || title, slug: read.slug })
        return read
      } catch (error) {
        throw waiting(error)
      }
    },
    { every: AGAIN_MS },
  )
  // As an effect event, this calls the latest claim.again without being a dependency, so a new
  // render does not restart the wait.
  const readAgain = useEffectEvent(claim.again)
  // Does nothing while the counter is 0. What later returns becomes the cleanup of the effect,
  // which React runs before the next write starts a new wait and when the view goes away.
  useEffect(() => (written ? later(WRITTEN_MS, () => readAgain()) : undefined), [written])

  return (
    <Page>
      <ReadView read={claim} empty="">
        {(claim) => <Claim claim={claim} around={around} onWritten={() => setWritten((times) => times + 1)} />}
      </ReadView>
    </Page>
  )
}

/** What the open form is for. Only one form is open at a time. */
type Saying = { kind: 'back' | 'crush' } | { kind: 'challenge' } | { kind: 'vote'; challenge: Challenge; side: Side }

/**
 * The draft of a reason. Each claim has one draft for backing and one for crushing, and each challenge has one for each
 * side.
 */
function reasonFor(claim: string, saying: Saying) {
  // A vote is keyed by the challenge and the side, without the claim's txid; backing and crushing
  // are keyed by the claim and the kind. Changing this format changes which draft a form finds.
  const on = saying.kind === 'vote' ? `${saying.challenge.txid} ${saying.side}` : `${claim} ${saying.kind}`
  return writingAt(`zez ${on}`, NO_REASON)
}

interface ClaimProps {
  claim: ClaimPage
  around: Around
  onWritten: () => void
}

function Claim({ claim, around, onWritten }: ClaimProps) {
  // null means that no form is open. It also picks the draft: form and done both pass it to
  // reasonFor.
  const [saying, setSaying] = useState<Saying | null>(null)
  // Set once a backing or crushing is written. It locks both buttons at once, because the claim
  // itself shows the change only after a later read.
  const [said, setSaid] = useState<'back' | 'crush' | null>(null)
  // Votes cast from this page with the current wallet, by the txid of the challenge. vote uses it
  // to tell a first try from a retry.
  const [votes, setVotes] = useState<Readonly<Record<string, Side>>>({})
  const number = useNumber()
  const work = useWork(around.tell)
  const claimant = labelOf(claim.claimant)

  // After a change of wallet, let the new wallet back, crush and vote, too.
  useEffect(
    () =>
      onSignerChange(() => {
        // `saying` is left alone, so a form that is open during the change stays open.
        setSaid(null)
        setVotes({})
      }),
    [],
  )

  // Compares only the kind: the same button again closes its form, while another button replaces
  // the open one.
  const toggle = (next: Saying) => setSaying(saying?.kind === next.kind ? null : next)
  // Runs only after the network calls have succeeded, so a failed write leaves both the form and
  // its draft in place.
  const done = (text: string) => {
    work.tell({ tone: 'good', text })
    if (saying) {
      // `saying` comes from the render whose form was sent, so this is the draft of that form. It
      // has to be looked up with the same arguments as in form.
      const reason = reasonFor(claim.txid, saying)
      reason.done(reason.now())
    }
    setSaying(null)
    onWritten()
  }

  // Backing and crushing share this path; `kind` tells them apart, and the side is 0 for both.
  const say = (kind: 'back' | 'crush', reason: NewReason) =>
    work.run(async () => {
      await writeReason(claim.txid, kind, 0, reason)
      setSaid(kind)
      done(`You ${kind === 'back' ? 'backed it up' : 'crushed it'}. It shows in a moment.`)
    })
  // Makes two writes, the vote and then its reason, and either can fail alone. `votes` remembers
  // the first, so that sending again does not cast it twice.
  const vote = ({ txid }: Challenge, side: Side, reason: NewReason) =>
    work.run(async () => {
      // If only the reason failed before, the vote is already in: just write the reason again.
      if (votes[txid] === undefined) {
        // Check first: voting may have ended while the user wrote the reason, and the network does not count late
        // votes.
        const { challenges } = await readClaim(claim.txid)
        // A challenge missing from the fresh answer gives undefined here and is refused like a
        // closed one.
        if (challenges.find((one) => one.txid === txid)?.status !== 'open')
          throw new Failure('refused', 'Voting is over. Your vote was not sent.')
        await castVote(txid, side)
        // Has to come between the two writes: if writeReason fails, the next try finds this entry
        // and skips castVote.
        setVotes((cast) => ({ ...cast, [txid]: side }))
      }
      await writeReason(txid, 'vote', side, reason)
      done('Voted, with your reason. It shows in a moment.')
    })

  /** The form for a reason, or a note that says why this user can't give one. */
  const form = (heading: string, send: string, onSend: (reason: NewReason) => void, isVote = false): ReactNode =>
    !saying ? null : number.n === null ? (
      <NeedNumber handcash={number.handcash} />
    ) : (
      <ReasonForm
        key={heading}
        draft={reasonFor(claim.txid, saying)}
        heading={heading}
        sendLabel={send}
        isVote={isVote}
        work={work}
        onSend={onSend}
        onCancel={() => setSaying(null)}
      />
    )

  return (
    <>
      <header className={styles.claimant}>
        <Who person={claim.claimant} size={64} />
        <h2>
          {claimant} <small>says they are the best at {titleText(claim.title)}</small>
        </h2>
      </header>
      {claim.about && <p className={shared.said}>{claim.about}</p>}
      {claim.proofs.length > 0 && (
        <section className={shared.section}>
          <h3 className={shared.minor}>Proof</h3>
          <Proofs proofs={claim.proofs} owner={claimant} />
        </section>
      )}
      <section className={shared.section}>
        <Wall backs={claim.backs} crushes={claim.crushes} />
        <Buttons>
          <Button
            kind={saying || said ? 'plain' : 'main'}
            disabled={work.busy || said !== null}
            aria-expanded={saying?.kind === 'back'}
            onClick={() => toggle({ kind: 'back' })}
          >
            {said === 'back' ? '✓ You backed it' : 'Back it up'}
          </Button>
          <Button
            disabled={work.busy || said !== null}
            aria-expanded={saying?.kind === 'crush'}
            onClick={() => toggle({ kind: 'crush' })}
          >
            {said === 'crush' ? '✓ You crushed it' : 'Crush it'}
          </Button>
          <Button
            disabled={work.busy}
            aria-expanded={saying?.kind === 'challenge'}
            onClick={() => toggle({ kind: 'challenge' })}
          >
            Challenge
          </Button>
        </Buttons>
      </section>
      {saying?.kind === 'back' &&
        form(`Why is ${claimant} the best at ${titleText(claim.title)}?`, 'Back it up', (reason) =>
          say('back', reason),
        )}
      {saying?.kind === 'crush' &&
        form(`Why is ${claimant} not the best? Bring proof.`, 'Crush it', (reason) => say('crush', reason))}
      {saying?.kind === 'challenge' && (
        <ChallengeForm
          claim={claim}
          work={work}
          onDone={() => done('Challenge made. It shows in a moment; number holders vote until it closes.')}
        />
      )}
      <Challenges
        claim={claim}
        votes={votes}
        busy={work.busy}
        onVote={(challenge, side) => setSaying({ kind: 'vote', challenge, side })}
        formOf={(challenge) => {
          // Called with a challenge, this gives the form only to the one being voted on. The txids
          // are compared because a new read of the claim brings new challenge objects.
          if (saying?.kind !== 'vote' || saying.challenge.txid !== challenge.txid) return null
          const { side } = saying
          const label = sidesOf(claim, challenge)[side].label
          // The heading is also the React key of the form, so a different side label mounts a new
          // form with the draft of that side.
          return form(`Why ${label}?`, `Vote for ${label}`, (reason) => vote(challenge, side, reason), true)
        }}
      />
      <ReasonColumns columns={{ 'Backing it up': claim.backing, 'Crushing it': claim.crushing }} />
    </>
  )
}

/** Adds a hint to an error: a new claim takes a moment to appear. */
function waiting(error: unknown): Error {
  const said = messageOf(error)
  // Ends the message with a period only if it has no closing mark: "Not found" becomes "Not found.
  // A claim just made…", while "Try again!" stays as it is.
  return new Error(`${said}${/[.!?]$/.test(said) ? '' : '.'} A claim just made shows once the network has it.`)
}
