// What the user has done in a poll, and what they can still do.
import { readNote } from '../data/notes.ts'
import { type LedgerVote, type Poll, takesSeveral } from '../data/poll.ts'
import { sealedVoteOf } from '../data/vote.ts'

interface Standing {
  entry: LedgerVote | undefined
  /** Whether this device can reveal the user's sealed vote after the close. */
  sealed: boolean
  /** The receipt for the user's secret ballot; null if this device has none. */
  receipt: string | null
  hasVoted: boolean
  mayVote: boolean
  answers: readonly number[]
}

const placesIn = (vote: { choice?: number; choices?: readonly number[] } | null | undefined): readonly number[] =>
  vote?.choices ?? (vote?.choice === undefined ? [] : [vote.choice])

/**
 * Works out what the voter has done and can still do, from what the network shows and what this device has noted for
 * them.
 */
export function standingOf(poll: Poll, voter: string | null): Standing {
  const entry = poll.ledger.find((vote) => vote.voter === voter)
  const sealed = voter && poll.mode === 'sealed' ? sealedVoteOf(poll, voter) : null
  const receipt = voter ? readNote('receipt', poll.txid, voter) : null
  const cast = voter ? readNote('cast', poll.txid, voter) : null
  const hasVoted = Boolean(entry || receipt || cast)
  const [own = []] = [entry, sealed, cast].map(placesIn).filter(({ length }) => length > 0)
  return {
    entry,
    sealed: sealed !== null,
    receipt: receipt?.tokenMsg ?? null,
    hasVoted,
    mayVote: poll.status === 'open' && poll.who !== 'invite' && !hasVoted,
    answers: hasVoted ? own : [],
  }
}

/** A vote cast a moment ago: its answers, and how many votes there were before it. */
export interface FreshVote {
  answers: readonly number[]
  before: number
}

/** Adds the user's fresh vote to the poll's figures, until the network shows more votes than before. */
export function withVote(poll: Poll, fresh: FreshVote | null): Poll {
  const { votes, options, counts, voters = 0, status } = poll
  // After the close, don't add a vote that the network has not counted: it may have come too late.
  if (!fresh || votes > fresh.before || status === 'closed') return poll
  const counted = options.map((_, at) => (counts?.[at] ?? 0) + Number(fresh.answers.includes(at)))
  return { ...poll, votes: votes + 1, voters: voters + 1, counts: counted }
}

/** The choice after a press on an answer, or a message if no further answer may be chosen. */
export function pressed(poll: Poll, chosen: readonly number[], answer: number): readonly number[] | string {
  if (!takesSeveral(poll)) return [answer]
  if (chosen.includes(answer)) return chosen.filter((one) => one !== answer)
  const most = poll.max ?? poll.options.length
  return chosen.length < most ? [...chosen, answer].sort((a, b) => a - b) : `You can choose up to ${most}.`
}
