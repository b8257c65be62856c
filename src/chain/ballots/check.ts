// Checks a whole election. Anybody can do this, because it only needs the public records.
import { breather } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { listOf, type Read, record, text } from '#common/shape.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { type Ballot, Ballots, fingerprintOf, isSoundBallot, sealOf } from './ballot.ts'
import { readPoint } from './group.ts'
import { countIn, isHonestPartial, Partials, Trustee, totalsOf } from './tally.ts'
import { checkToken } from './token.ts'

/** The public records of an election, as the reader returns them. */
export const BallotBook = record({
  tallyKey: text,
  registrarPk: text,
  options: listOf(text),
  ballots: Ballots,
  trustees: listOf(Trustee),
  partials: Partials,
})
export type BallotBook = Read<typeof BallotBook>

export interface CheckLine {
  ok: boolean
  text: string
}

/** What the poll says about itself. The check compares this with the ballots. */
interface Claimed {
  txid: string
  who?: string
  invited?: number
  status: string
  counts?: readonly number[] | null
  /** Whether a result is shown, even if it has no `counts`. */
  final?: boolean | undefined
}

/** What the device kept when its user voted. */
interface Receipt {
  tokenMsg: string
  /** Fingerprint of what was sealed; older receipts have none. */
  cts?: string
}

type Progress = (percent: number, text: string) => void

export async function checkBook(poll: Claimed, book: BallotBook, onProgress: Progress): Promise<CheckLine[]> {
  const { ballots, registrarPk, options } = book
  const tallyKey = readPoint(book.tallyKey)
  if (tallyKey.is0()) throw new Failure('invalid', 'the key of this election seals nothing')
  const total = ballots.length
  const breathe = breather()
  const seen = new Set<string>()
  const seals = new Set<string>()
  let bad = 0
  let copies = 0
  let unsigned = 0
  let repeats = 0
  for (const [at, ballot] of ballots.entries()) {
    const isRepeat = seen.has(ballot.tokenMsg)
    if (isRepeat) repeats++
    seen.add(ballot.tokenMsg)
    if (!checkToken(registrarPk, ballot.tokenMsg, ballot.token)) unsigned++
    if (await isSoundBallot(poll.txid, tallyKey, options.length, ballot, breathe)) {
      const seal = sealOf(ballot.cts)
      if (seals.has(seal) && !isRepeat) copies++
      seals.add(seal)
    } else bad++
    const checked = at + 1
    if (checked % 3 === 0 || checked === total) {
      onProgress(
        Math.round((100 * checked) / total),
        `Checking ballot ${groupDigits(checked)} of ${groupDigits(total)}…`,
      )
      await breathe()
    }
  }

  const all = groupDigits(total)
  const lines = [
    lineOf(
      bad === 0,
      `All ${all} ballots check out: each a sealed choice of exactly one answer, proven without opening it`,
      `${groupDigits(bad)} of ${all} ballots do not check out`,
    ),
    lineOf(
      unsigned === 0,
      'Each was cast with a token the registrar signed without seeing it, so none can be traced to a voter',
      `${groupDigits(unsigned)} ballots carry a token the registrar did not sign`,
    ),
    lineOf(repeats === 0, 'No token voted twice', `${repeats} tokens were used more than once`),
  ]
  // A copied ballot is a valid vote. Say so: one voter must not make a whole election look wrong.
  if (copies > 0)
    lines.push({
      ok: false,
      text: `Ballots that copy somebody else's: ${groupDigits(copies)}. They count, but whoever cast them may learn from the result how that person voted`,
    })
  if (poll.who === 'invite') {
    const invited = poll.invited ?? 0
    lines.push({ ok: total <= invited, text: `${all} ballots from ${groupDigits(invited)} invitations` })
  }
  return [...lines, ...(await checkTotals(poll, book, breathe))]
}

const lineOf = (ok: boolean, good: string, bad: string): CheckLine => ({ ok, text: ok ? good : bad })

async function checkTotals(
  poll: Claimed,
  { options, ballots, trustees, partials }: BallotBook,
  breathe: () => Promise<void> | void,
): Promise<CheckLine[]> {
  if (trustees.length === 0 || trustees.some(({ i }) => !partials.some(({ trustee }) => trustee === i))) {
    if (poll.counts?.some(Boolean))
      return [{ ok: false, text: 'A result is shown, but the trustees have not opened the total' }]
    const closed = poll.status === 'closed'
    return [
      {
        ok: true,
        text: closed
          ? 'The trustees have not opened the total yet'
          : 'The trustees open the total once the vote closes',
      },
    ]
  }

  const totals = await totalsOf(ballots, options.length, breathe)
  // Take one part from each trustee: the first honest one, because anybody could send a false part in their name.
  const given = trustees.map((trustee) => {
    const honest = partials.find((partial) => isHonestPartial(poll.txid, trustee, totals, partial))
    return { honest, parts: (honest ?? partials.find((partial) => partial.trustee === trustee.i))?.parts ?? [] }
  })
  const counts: number[] = []
  for (const [at, total] of totals.entries()) {
    const opened = given.map(({ parts }) => parts[at]?.D ?? '')
    counts.push(countIn(total, opened, ballots.length))
    await breathe()
  }
  // If the trustees opened the total a moment ago, no result is shown yet.
  const isShown = poll.final || poll.counts
  const same = !isShown || counts.every((count, at) => count === poll.counts?.[at])
  // In older elections, a trustee who casts the last ballot can change the counts and still pass the proofs. That shows
  // only if the counts no longer add up to the number of ballots.
  const whole = counts.reduce((sum, count) => sum + count, 0) === ballots.length
  const counted = options.map((answer, at) => `${answer} ${counts[at]}`).join(', ')
  return [
    lineOf(
      given.every(({ honest }) => honest),
      `Each of the ${trustees.length} trustees opened only the total, with a proof it is their honest part`,
      "A trustee's part does not check out",
    ),
    lineOf(
      same && whole,
      `The count, worked out here: ${counted}. ${isShown ? 'It matches the result.' : 'The result is not shown yet.'}`,
      `The count worked out here (${counts.join(', ')}) does not match the result shown`,
    ),
  ]
}

/** Says whether the ballot that was cast on this device is in the count. */
export function findOwn(ballots: readonly Ballot[], { tokenMsg, cts }: Receipt): CheckLine {
  const own = ballots.filter((ballot) => ballot.tokenMsg === tokenMsg)
  if (own.length === 0) {
    return {
      ok: false,
      text: 'Your receipt is not among the ballots yet. A ballot cast a moment ago can take a minute to show.',
    }
  }
  return lineOf(
    !cts || own.some((ballot) => fingerprintOf(ballot.cts) === cts),
    'Your ballot is in the count, by its receipt.',
    'Your receipt is among the ballots, but what is sealed there is not what you sealed.',
  )
}
