import { codeOf } from '#common/errors.ts'
import type { WithState } from '#common/types/facade.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { saveQuietly } from '../saving.ts'
import { requireWallet } from '../session.ts'

/** An answer beside the wallet as it is after it. */
export const withState = <Answer extends object>(engine: MasterWallet, answer: Answer): WithState<Answer> => ({
  ...answer,
  state: engine.state(),
})

/**
 * Makes payments, and saves the wallet behind the answer: closed while the file is written, the app would have told nobody that
 * it is paid. A save that fails is noted, never told as a failed payment: the user would pay again.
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
 * When payments fail, some may have gone out: that is saved, too. Where nobody knows, it is in the file before the user
 * hears of it, so that sending it again never pays twice.
 */
export async function saveAfterFailure(reason: string, error: unknown): Promise<never> {
  const saving = saveQuietly(reason)
  if (codeOf(error) === 'outcome-unknown') await saving
  throw error
}

/** The same, with the wallet's new state beside the answer. */
export const runWithState = <Answer extends object>(
  reason: string,
  pay: (engine: MasterWallet) => Promise<Answer>,
): Promise<WithState<Answer>> => runAndSave(reason, async (engine) => withState(engine, await pay(engine)))
