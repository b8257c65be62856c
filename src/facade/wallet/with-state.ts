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
 * Makes payments, and then saves the wallet in the background. The answer does not wait for the save: if the app were
 * closed in the meantime, nobody would have told the user that it is paid. A save that fails is only noted, because the
 * user would take an error for a failed payment and pay again.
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
 * Saves the wallet after a failure, because some payments may have gone out. If that is not known, waits for the save
 * before it throws: once the file has the payment, the user can safely send it again.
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
