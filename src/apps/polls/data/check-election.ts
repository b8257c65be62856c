import { type CheckLine, checkBook, findOwn } from '#chain/ballots/check.ts'
import { readNote } from './notes.ts'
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
  const book = await readBallots(poll.txid)
  const lines = await checkBook(poll, book, onProgress)
  const receipt = voter ? readNote('receipt', poll.txid, voter) : null
  return { lines, mine: receipt && findOwn(book.ballots, receipt) }
}
