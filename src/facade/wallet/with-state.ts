import { codeOf } from '#common/errors.ts'
import type { WithState } from '#common/types/facade.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { saveQuietly } from '../saving.ts'
import { requireWallet } from '../session.ts'

/** Adds the wallet's new state to an answer. */
export const withState = <Answer extends object>(engine: MasterWallet, answer: Answer): WithState<Answer> => ({
  ...answer,
  state: engine.state(),
})

/**
 * Makes payments, and saves the wallet without making the answer wait: if the app were closed while the file is
 * written, nobody would have been told that it is paid. If a save fails, that is noted, and never reported as a failed
 * payment: the user would pay again.
 */
export async function runAndSave<Answer>(
  reason: string,
  pay: (engine: MasterWallet) => Promise<Answer>,
): Promise<Answer> {
  const answer = await pay(requireWallet()).catch((error) => saveAfterFailure(reason, error))
  void saveQuietly(reason)
  return answer
}

/**
 * Saves the wallet after payments have failed, because some may have gone out. A payment that may have gone out is in
 * the file before the user hears of it, so that sending it again never pays twice.
 */
export async function saveAfterFailure(reason: string, error: unknown): Promise<never> {
  const saving = saveQuietly(reason)
  if (codeOf(error) === 'outcome-unknown') await saving
  throw error
}

/** The same as `runAndSave`, with the wallet's new state added to the answer. */
export const runWithState = <Answer extends object>(
  reason: string,
  pay: (engine: MasterWallet) => Promise<Answer>,
): Promise<WithState<Answer>> => runAndSave(reason, async (engine) => withState(engine, await pay(engine)))
