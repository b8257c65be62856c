// Polls, votes and ballots as the chain has them.
import { Ballot } from '#chain/ballots/ballot.ts'
import { hashHex } from '#chain/ballots/group.ts'
import { countIn, openTotals, totalsOf } from '#chain/ballots/tally.ts'
import { unixNow } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { readAs } from '#common/shape.ts'
import type { World } from '../../../../world.ts'
import { people } from '../../people/directory.ts'
import { allRecords, type GenuineRecord, genuineRecords } from '../../records/index.ts'
import type { PollsDesk } from './desk.ts'

export type PollRecord = GenuineRecord & { spec: Record<string, unknown> }

/**
 * A record without a time gives NaN, and comparisons with NaN are false, so ledgerOf drops such a
 * vote.
 */
const timeOf = ({ record }: GenuineRecord): number => Number(record.t)

export const pollRecords = (world: World): PollRecord[] =>
  genuineRecords(world.main, 'morvik-post').flatMap((entry) => {
    // typeof null is 'object' too, so null needs a test of its own below.
    const spec = entry.record.poll
    // ZEZ has its own polls, which don't belong here.
    if (typeof spec !== 'object' || spec === null || entry.record.declare) return []
    return [{ ...entry, spec: spec as Record<string, unknown> }]
  })

/**
 * A poll closes when the desk says so or when its time comes, whichever is first. With opens 100
 * and closes 200 it is open at 100 and at 199, and closed at 200. Without an opening time it is
 * open from the start.
 */
export function statusOf({ txid, spec }: PollRecord, { closed }: PollsDesk): 'scheduled' | 'open' | 'closed' {
  if (closed.has(txid) || Number(spec.closes) <= unixNow()) return 'closed'
  return Number(spec.opens ?? 0) > unixNow() ? 'scheduled' : 'open'
}

/**
 * 'numbers' asks for at least one number held by the address. 'invite' lets no address in, because
 * those voters come with a code through giveInvitedToken. Any other value lets everybody vote.
 */
export function mayVote(world: World, { spec }: PollRecord, address: string): boolean {
  return spec.who === 'numbers' ? (world.numbers.get(address)?.length ?? 0) > 0 : spec.who !== 'invite'
}

/** The ballots of an election that were checked when they came. */
export const ballotsOf = (world: World, desk: PollsDesk, poll: string): Ballot[] =>
  allRecords(world.main).flatMap(({ txid, record }) => {
    // A ballot counts only if takeBallot wrote it and noted its txid. One that was put on the
    // chain in another way is skipped, even if it names this poll.
    if (record?.poll !== poll || !desk.taken.has(txid)) return []
    const ballot = readAs(Ballot, record)
    return ballot ? [{ ...ballot, txid }] : []
  })

/** The first vote of each identity, and what it revealed. */
function ledgerOf(world: World, poll: PollRecord) {
  const { txid, spec } = poll
  // Votes are filtered before the first of each author is picked, so a vote outside the hours
  // doesn't use up that author's vote.
  const votes = genuineRecords(world.main, 'morvik-vote').filter(
    (vote) =>
      vote.record.poll === txid &&
      timeOf(vote) < Number(spec.closes) &&
      timeOf(vote) >= Number(spec.opens ?? 0) &&
      mayVote(world, poll, vote.author),
  )
  // A Map keeps the last value set for a key, so going through the votes backwards leaves the
  // earliest one of each author. A1, B1, A2 becomes B1, A1: A2 is gone, and the voters stand in
  // the order of their last votes.
  const first = [...new Map(votes.toReversed().map((vote) => [vote.author, vote])).values()].toReversed()
  const reveals = genuineRecords(world.main, 'morvik-reveal').filter(({ record }) => record.poll === txid)
  return first.map(({ author, record, txid: vote }) => {
    const { commit, choice, choices } = record
    const said = (from: typeof record) => (from.choices ? { choices: from.choices } : { choice: from.choice })
    if (spec.mode !== 'sealed') return { voter: author, txid: vote, ...said({ choice, choices }) }
    // A reveal counts only if it comes from the same author and hashes to the commitment. Choice 2
    // with salt 'ab' is hashed as "2:ab", and choices [0, 2] as "0,2:ab". Without a match the vote
    // stays in the ledger as not revealed and adds to no count.
    const told = reveals.find(
      (reveal) =>
        reveal.author === author &&
        hashHex(`${pick(reveal.record, 'choices') ?? reveal.record.choice}:${reveal.record.salt}`) === commit,
    )
    return { voter: author, txid: vote, commit, revealed: Boolean(told), ...(told && said(told.record)) }
  })
}

const placesIn = (vote: object): number[] => {
  const { choice, choices } = vote as { choice?: number; choices?: number[] }
  return choices ?? (choice === undefined ? [] : [choice])
}

/** What the trustees have opened of an election's totals. The counts are null until all of them have. */
export async function openedBy(world: World, desk: PollsDesk, { txid, spec }: PollRecord) {
  const keys = desk.keysOf(txid)
  const ballots = ballotsOf(world, desk, txid)
  const options = spec.options as string[]
  // Without keys on the desk nothing can be opened, but the ballots can still be listed.
  if (!keys) return { ballots, partials: [], counts: null }
  const totals = await totalsOf(ballots, options.length)
  // desk.opening limits how many trustees do their part. Unset means all of them, while 0 means
  // none, which is why this uses ?? and not ||.
  const opening = keys.trustees.slice(0, desk.opening ?? keys.trustees.length)
  // Trustees are numbered from 1, so the key at index 0 belongs to trustee 1.
  const partials = opening.map((key, at) => openTotals(txid, at + 1, key, totals))
  // One missing trustee is enough to withhold the result: with 2 partials of 3 the counts below
  // are worked out but not returned.
  const all = partials.length === keys.trustees.length
  const counts = totals.map((total, at) =>
    countIn(
      total,
      partials.map(({ parts }) => parts[at]?.D ?? ''),
      ballots.length,
    ),
  )
  return { ballots, partials, counts: all ? counts : null }
}

/** A poll as the app reads it. */
export async function pollView(world: World, desk: PollsDesk, poll: PollRecord) {
  const { txid, spec, author, record } = poll
  // The roll and the trustees are kept out of what is copied to the answer. Of the roll only its
  // size is told, and the trustees are added again for encrypted polls.
  const { roll, trustees, ...said } = spec
  const status = statusOf(poll, desk)
  const asker = people(world).get(author)
  // The poll's own fields are spread first, so a spec that contains a txid, author or status
  // cannot replace the real one.
  const head = {
    ...said,
    txid,
    question: record.b,
    author,
    status,
    ...(asker && { asker: { name: asker.name ?? null, number: asker.number ?? null } }),
    ...(roll ? { invited: pick(roll, 'n') } : {}),
  }
  const options = spec.options as string[]
  if (spec.mode === 'encrypted') {
    const required = Array.isArray(trustees) ? trustees.length : 0
    const closed = status === 'closed'
    // Before the close only the number of ballots is told, and no total is opened.
    const { ballots, partials, counts } = closed
      ? await openedBy(world, desk, poll)
      : { ballots: ballotsOf(world, desk, txid), partials: [], counts: null }
    // Adds one to the first option, so [3, 2] is shown as [4, 2]. The ballots route still sends
    // the unchanged ballots and partials, which lead to the true total.
    const shown =
      desk.trick === 'changed total' && counts ? counts.map((count, at) => count + (at === 0 ? 1 : 0)) : counts
    return {
      ...head,
      votes: ballots.length,
      trustees,
      trusteesRequired: required,
      revealed: partials.length,
      ...(shown && { counts: shown, final: true }),
    }
  }
  const ledger = ledgerOf(world, poll)
  // An open poll shows its counts while it runs. A sealed one has to wait for the close.
  const countable = spec.mode === 'open' || status === 'closed'
  // A vote with several choices adds to each of them: [0, 2] among three options adds 1, 0, 1. The
  // counts can therefore sum to more than the number of votes.
  const counts = options.map((_, at) => ledger.filter((vote) => placesIn(vote).includes(at)).length)
  return { ...head, votes: ledger.length, voters: ledger.length, ledger, ...(countable && { counts }) }
}
