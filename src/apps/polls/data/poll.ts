// Reads polls and elections from the network.
import { BallotBook } from '#chain/ballots/check.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { allOf, anything, count, flag, listOf, maybe, oneOf, or, type Read, record, TXID, text } from '#common/shape.ts'
import { PersonName } from '#people/person-name.ts'
import { communityClient } from '#people/reader/community.ts'
import { bodyOf, jsonPost, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'

export const polls = communityClient({
  tag: 'vote',
  unwritten: 'The network did not say where it wrote it.',
})

/** The page where anybody sees an election, and where invited people vote. */
export const votePage = (): string => `${hosts.reader}/pravel`

/** One vote in a poll whose votes are public, now or after the close. */
const LedgerVote = record({
  voter: text,
  choice: maybe(count),
  choices: maybe(allOf(count)),
  commit: maybe(text),
  revealed: maybe(flag),
  txid: TXID,
})
export type LedgerVote = Read<typeof LedgerVote>

export const Poll = record({
  txid: TXID,
  question: text,
  desc: maybe(text),
  options: allOf(text),
  /** A line about each answer. */
  about: maybe(allOf(text)),
  org: maybe(record({ name: maybe(text), logo: maybe(text) })),
  /** "multi" when a voter may choose several answers, up to `max`. */
  kind: maybe(text),
  max: maybe(count),
  mode: oneOf('open', 'sealed', 'encrypted'),
  who: or(text, 'anyone'),
  board: maybe(text),
  opens: maybe(count),
  closes: maybe(count),
  author: maybe(text),
  asker: maybe(record({ name: maybe(PersonName), number: maybe(count) })),
  status: oneOf('scheduled', 'open', 'closed'),
  votes: or(count, 0),
  voters: maybe(count),
  counts: maybe(allOf(count)),
  invited: maybe(count),
  /** Whether the trustees have opened the total. */
  final: maybe(flag),
  /** How many trustees have done their part to open the total. */
  revealed: maybe(count),
  trusteesRequired: maybe(count),
  trustees: maybe(listOf(anything)),
  ledger: or(listOf(LedgerVote), []),
  tallyKey: maybe(text),
  registrarPk: maybe(text),
})
export type Poll = Read<typeof Poll>

export const takesSeveral = ({ kind }: Pick<Poll, 'kind'>): boolean => kind === 'multi'

const refused = (answer: ReaderAnswer) => refusalOf(answer, `The network said ${answer.status}.`)

/** Reads one poll. Throws a failure with the code "not-found" if the network does not have it yet. */
export async function loadPoll(txid: string): Promise<Poll> {
  const answer = await readerAnswer(`/api/poll/${txid}`, { cache: 'no-store' })
  if (answer.status === 404) throw new Failure('not-found', refused(answer).message)
  if (!answer.ok) throw refused(answer)
  return bodyOf(answer, Poll)
}

const PollList = record({ polls: listOf(Poll) })

/** Up to 100 polls of everybody, or those asked by one person. */
export const readPolls = async (by?: string): Promise<Poll[]> =>
  (await polls.readerGet(by ? `/polls?by=${by}` : '/polls?limit=100', PollList, { cache: 'no-store' })).polls

/** Every ballot of an election, for checking it. */
export const readBallots = (txid: string): Promise<BallotBook> =>
  polls.readerGet(`/poll/${txid}/ballots`, BallotBook, { cache: 'no-store' })

/** For requests that may arrive twice, because the network recognises the second one. */
export async function postToPolls(path: string, body: object): Promise<ReaderAnswer['body']> {
  const answer = await readerAnswer(path, jsonPost(body))
  if (!answer.ok) throw refused(answer)
  return answer.body
}

/** For requests that are large, or that must not arrive twice. */
export async function postToPollsOnce(path: string, body: object): Promise<ReaderAnswer['body']> {
  const answer = await readAnswer(await readerFetchOnce(path, jsonPost(body)))
  if (!answer.ok) throw refused(answer)
  return answer.body
}
