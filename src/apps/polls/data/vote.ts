// Voting in each of the three ways: in public, sealed until the close, or secretly.
import { hashHex } from '#chain/ballots/group.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { checkStillInFront } from '#people/signer.ts'
import { mustKeep, readNote, type SealedVote, voterAddress, writeNote } from './notes.ts'
import { loadPoll, type Poll, polls, takesSeveral } from './poll.ts'
import { castSecretBallot } from './secret-ballot.ts'

/** The hash that is published in place of the answers. It is made of their positions and the salt: "0,2:<salt>". */
const commitOf = ({ choice, choices, salt }: SealedVote): string => hashHex(`${choices?.join(',') ?? choice}:${salt}`)

/**
 * Returns the salt of a sealed vote. It is made from the wallet's own keys, so that any device with the wallet can
 * reveal the vote later.
 */
const saltFor = async (poll: string): Promise<string> =>
  hashHex(`sealed vote ${await window.quenrix.wallet.kitTokenSeed(poll, 1)}`).slice(0, 32)

const ANSWERS_TRIED = 12

/** Tries the possible answers to find out what the user sealed on another device, and notes the vote on this one. */
export async function recallVote(poll: Poll): Promise<void> {
  const voter = await voterAddress()
  const commit = poll.ledger.find((entry) => entry.voter === voter)?.commit
  if (poll.mode !== 'sealed' || !commit || readNote('sealed', poll.txid, voter)) return
  const salt = await saltFor(poll.txid)
  const places = poll.options.slice(0, ANSWERS_TRIED).map((_, place) => place)
  const said = takesSeveral(poll)
    ? Array.from({ length: 2 ** places.length }, (_, set) => ({
        choices: places.filter((place) => set & (1 << place)),
      }))
    : places.map((choice) => ({ choice }))
  const vote = said.map((one) => ({ ...one, salt })).find((one) => commitOf(one) === commit)
  if (vote) writeNote('sealed', poll.txid, voter, { votes: [vote] })
}

/**
 * Casts a vote for the answers at these positions, and returns its txid. The positions must be in ascending order, or
 * `recallVote` would not recognise the vote.
 */
export async function castVote(poll: Poll, answers: readonly number[]): Promise<string> {
  const choices = [...answers]
  const { txid, mode } = poll
  const [first = 0] = choices
  if (mode === 'encrypted') return (await castSecretBallot(poll, first)).txid
  const voter = await voterAddress()
  // Read the poll again: the one on the screen may be old, and the network records late votes but never counts them.
  const { status, ledger } = await loadPoll(txid)
  if (status !== 'open') {
    // An earlier press may have cast the vote, even if it seemed to fail.
    const said = ledger.some((vote) => vote.voter === voter) ? 'Your earlier vote counts.' : 'Your vote was not sent.'
    throw new Failure('refused', `Voting is over. ${said}`)
  }
  await checkStillInFront(voter, 'nothing was sent')
  const said: Omit<SealedVote, 'salt'> = takesSeveral(poll) ? { choices } : { choice: first }
  let vote: object = said
  if (mode === 'sealed') {
    // Store the vote before it is sent, so that this device can reveal it after the close.
    const sealed = { ...said, salt: await saltFor(txid) }
    const before = readNote('sealed', txid, voter)?.votes ?? []
    mustKeep(writeNote('sealed', txid, voter, { votes: [...before, sealed] }))
    vote = { commit: commitOf(sealed) }
  }
  const cast = await polls.postSponsored('like', { p: 'morvik-vote', poll: txid, ...vote })
  writeNote('cast', txid, voter, { choices, at: unixNow() })
  return cast
}

/**
 * The sealed vote to reveal, from this device's notes: the vote that the poll's ledger shows, or else the newest. Null
 * if this device has noted none.
 */
export function sealedVoteOf({ txid, ledger }: Pick<Poll, 'txid' | 'ledger'>, voter: string): SealedVote | null {
  const votes = readNote('sealed', txid, voter)?.votes ?? []
  const commit = ledger.find((entry) => entry.voter === voter)?.commit
  return votes.find((vote) => commitOf(vote) === commit) ?? votes.at(-1) ?? null
}

/** Reveals a sealed vote after the close. Does nothing if this device has none. */
export async function revealVote(poll: Pick<Poll, 'txid' | 'ledger'>): Promise<string | undefined> {
  const sealed = sealedVoteOf(poll, await voterAddress())
  return sealed ? polls.postSponsored('like', { p: 'morvik-reveal', poll: poll.txid, ...sealed }) : undefined
}
