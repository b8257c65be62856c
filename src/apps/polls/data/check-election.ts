import { type CheckLine, checkBook, findOwn } from '#chain/ballots/check.ts'
import { Failure } from '#common/errors.ts'
import { readNote } from './notes.ts'
import { electionOnChain, isShownAsAsked } from './on-chain.ts'
import { type Poll, readBallots } from './poll.ts'

/**
 * Checks an election: every ballot with its token, and each trustee's part of the total. `mine` says whether the ballot
 * cast on this device is among the ballots; null if none was cast here.
 */
export async function checkElection(
  poll: Poll,
  voter: string | null,
  onProgress: (percent: number, text: string) => void,
): Promise<{ lines: CheckLine[]; mine: CheckLine | null }> {
  const asked = await electionOnChain(poll.txid)
  if (!asked) throw new Failure('busy', 'This poll could not be checked on chain just now. Try again later.')
  if (!isShownAsAsked(asked, poll))
    throw new Failure('refused', 'The network shows this poll differently from what is on chain.')
  const book = await readBallots(poll.txid)
  // Take from the chain whatever is there: a dishonest reader could name keys of its own, or older, weaker proofs.
  const { tallyKey, registrarPk, options, who, roll } = asked
  const trustees = asked.trustees.length > 0 ? asked.trustees : book.trustees
  const claimed = { ...poll, ...(who && { who }), ...(roll && { invited: roll.n }) }
  const lines = await checkBook(claimed, { ...book, tallyKey, registrarPk, options, trustees }, onProgress)
  const receipt = voter ? readNote('receipt', poll.txid, voter) : null
  return { lines, mine: receipt && findOwn(book.ballots, receipt) }
}
