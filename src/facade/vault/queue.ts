// Everything that reads or changes the wallet file goes through one queue.
import { withWalletFile } from '#phone/wallet-lock.ts'

let queue: Promise<unknown> = Promise.resolve()

/** Runs the task after every earlier one, whether those went well or not, and while no other tab touches the wallet. */
export function inSaveQueue<Result>(task: () => Promise<Result>): Promise<Result> {
  const run = queue.then(() => withWalletFile(task))
  queue = run.catch(() => {})
  return run
}

/** Resolves when everything that is in the queue now has ended, even if it failed. */
export const savesThrough = async (): Promise<void> => void (await queue)
