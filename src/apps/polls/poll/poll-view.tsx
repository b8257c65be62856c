// One poll: where the user votes, reveals, follows the result and checks it.
import { useEffect, useEffectEvent, useState } from 'react'
import { later } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { votingNumber } from '#people/numbers.ts'
import type { Signer } from '#people/signer.ts'
import { Button } from '#ui/controls/button.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { Notice } from '#ui/notice.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { type News, useWork } from '#ui/use-work.ts'
import { loadPoll, type Poll, takesSeveral } from '../data/poll.ts'
import { castVote, recallVote, revealVote } from '../data/vote.ts'
import { Asker, Chips } from '../marks.tsx'
import { Results } from '../results.tsx'
import { dateText, relativeText } from '../texts.ts'
import { Answers } from './answers.tsx'
import { Ledger, YoursToRun } from './asked.tsx'
import { Check } from './check.tsx'
import styles from './poll.module.css'
import { type FreshVote, pressed, standingOf, withVote } from './standing.ts'

const READ_MS = 30_000
/** How long after a vote to read the poll again. By then, the network usually shows the vote. */
const SHOWN_MS = 4000

const NOT_YET = 'This poll is not on the network yet. If it was asked a moment ago, it shows within a minute.'

async function readPoll(txid: string): Promise<Poll> {
  const poll = await loadPoll(txid).catch((error) => {
    throw codeOf(error) === 'not-found' ? new Failure('not-found', NOT_YET) : error
  })
  await recallVote(poll).catch(() => {})
  return poll
}

export function PollView({ txid, me, signer }: { txid: string; me: string | null; signer: Signer | null }) {
  const read = useRead(txid, readPoll, { every: READ_MS })
  return (
    <Page label="Poll">
      <ReadView read={read} loading="Reading the poll…" empty="There is no such poll.">
        {(poll) => <Open poll={poll} me={me} signer={signer} again={read.again} />}
      </ReadView>
    </Page>
  )
}

interface OpenProps {
  poll: Poll
  me: string | null
  signer: Signer | null
  again: () => void
}

function Open({ poll, me, signer, again }: OpenProps) {
  const voter = signer?.address ?? me
  const [fresh, setFresh] = useState<FreshVote | null>(null)
  return (
    <>
      <Paper poll={poll} me={me} signer={signer} voter={voter} again={again} onVote={setFresh} />
      {poll.status !== 'scheduled' && <Results poll={withVote(poll, fresh)} />}
      {me && me === poll.author && <YoursToRun poll={poll} />}
      {poll.mode === 'encrypted' && poll.votes > 0 && <Check poll={poll} voter={voter} />}
      {poll.mode !== 'encrypted' && poll.ledger.length > 0 && <Ledger poll={poll} />}
    </>
  )
}

interface PaperProps extends OpenProps {
  voter: string | null
  onVote: (vote: FreshVote) => void
}

/** The ballot paper itself. */
function Paper({ poll, me, signer, voter, again, onVote }: PaperProps) {
  const [chosen, setChosen] = useState<readonly number[]>([])
  const [news, setNews] = useState<News | null>(null)
  const [wrote, setWrote] = useState(0)
  const work = useWork(setNews)
  const { mode, status, who, opens } = poll
  // Work this out each time the paper is drawn, so that a vote counts as cast as soon as this device has noted it.
  const standing = standingOf(poll, voter)
  const { mayVote, hasVoted, entry, sealed } = standing
  const viaHandCash = signer?.via === 'handcash'
  const own = useRead(viaHandCash ? signer.address : null, votingNumber)
  const barred = viaHandCash && who === 'numbers' && own.data?.number === null

  const readAgain = useEffectEvent(again)
  useEffect(() => (wrote > 0 ? later(SHOWN_MS, () => readAgain()) : undefined), [wrote])

  const press = (answer: number) => {
    const next = pressed(poll, chosen, answer)
    setNews(typeof next === 'string' ? { tone: 'bad', text: next } : null)
    if (typeof next !== 'string') setChosen(next)
  }
  const cast = () =>
    work.run(async () => {
      await castVote(poll, chosen)
      onVote({ answers: chosen, before: poll.votes })
      setChosen([])
      work.tell({ tone: 'good', text: CAST[mode] })
      setWrote((times) => times + 1)
    })
  const reveal = () =>
    work.run(async () => {
      await revealVote(poll)
      work.tell({ tone: 'good', text: 'Revealed, and checked against the hash you published when you voted.' })
      setWrote((times) => times + 1)
    })
  const canReveal = mode === 'sealed' && status === 'closed' && sealed && !entry?.revealed
  const isElsewhere = mode === 'sealed' && hasVoted && !sealed && !entry?.revealed

  return (
    <article className={styles.paper}>
      <Asker poll={poll} me={me} />
      <h2>{poll.question}</h2>
      {poll.desc && <p className={styles.desc}>{poll.desc}</p>}
      <Chips poll={poll} withStatus />
      {takesSeveral(poll) && mayVote && <p>Choose up to {poll.max ?? poll.options.length}.</p>}
      <Answers poll={poll} chosen={chosen} own={standing.answers} disabled={!mayVote || work.busy} onPress={press} />

      {status === 'scheduled' && opens && (
        <p>
          Voting opens {dateText(opens)} ({relativeText(opens)}).
        </p>
      )}
      {status === 'open' && who === 'invite' && (
        <p className="quiet">
          This election is by invitation: each voter uses the link they were sent, in any browser.{' '}
          {me && me === poll.author && 'Your invitations are below.'}
        </p>
      )}
      {mayVote && (
        <>
          <Button
            wide
            kind="main"
            icon={mode === 'encrypted' && <Icon name="lock" size={18} />}
            busy={work.busy}
            disabled={chosen.length === 0 || barred}
            onClick={cast}
          >
            {castLabel(poll, chosen.length, work.busy)}
          </Button>
          <p className="quiet">{MEANS[mode]}</p>
          {viaHandCash && mode !== 'encrypted' && (
            <Notice tone={barred ? 'warn' : 'plain'}>
              {barred
                ? 'This election counts number holders, and you are voting as your HandCash, which holds no number. Click one of your Quenrix wallets to vote as it.'
                : `You vote as your HandCash (${shortMiddle(signer?.address ?? '', 6, 4)}).`}
            </Notice>
          )}
        </>
      )}
      {hasVoted && status !== 'closed' && !news && !isElsewhere && (
        <Notice tone="good">{votedText(mode, standing.receipt)}</Notice>
      )}
      {isElsewhere && (
        <Notice tone="warn">
          You voted, sealed, on another device. Only that one can reveal it{status !== 'closed' && ' after it closes'}.
        </Notice>
      )}
      {canReveal && (
        <>
          <Button wide kind="main" busy={work.busy} onClick={reveal}>
            {work.busy ? 'Revealing…' : 'Reveal my vote'}
          </Button>
          <p className="quiet">It is checked against the hash you published when you voted.</p>
        </>
      )}
      {news && !(canReveal && news.text === CAST.sealed) && <Notice tone={news.tone}>{news.text}</Notice>}
    </article>
  )
}

const CAST: Readonly<Record<Poll['mode'], string>> = {
  encrypted: 'Your secret ballot is in. Nobody can open it alone.',
  sealed: 'Sealed. Come back after it closes to reveal it.',
  open: 'Voted.',
}

const MEANS: Readonly<Record<Poll['mode'], string>> = {
  encrypted: 'Sealed on this device before it leaves. Nobody, not even who asked, can see how you voted.',
  sealed: 'Only a hash of your answer goes on chain until it closes; then you reveal it.',
  open: 'Your answer and your name are public, on chain.',
}

function castLabel(poll: Poll, chosen: number, busy: boolean): string {
  const secret = poll.mode === 'encrypted'
  if (busy) return secret ? 'Sealing your ballot…' : 'Voting…'
  if (secret) return 'Cast my secret ballot'
  return takesSeveral(poll) && chosen > 0 ? `Vote for ${chosen}` : 'Vote'
}

function votedText(mode: Poll['mode'], receipt: string | null): string {
  if (receipt) return `Your secret ballot is in (receipt ${shortMiddle(receipt, 6, 6)}).`
  return mode === 'sealed' ? 'You voted, sealed. Come back after it closes to reveal it.' : 'You voted.'
}
