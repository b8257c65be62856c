import { type CheckLine, checkBook, findOwn } from '#chain/ballots/check.ts'
import { readNote } from './notes.ts'
import { type Poll, readBallots } from './poll.ts'

/** Checks every ballot, token and part of an election. `mine` says whether this device's ballot is among them. */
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
