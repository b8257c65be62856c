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
 * Makes payments and saves the wallet. A save that fails is noted, never told as a failed payment: the user would pay again.
 * When the payments fail, some may have gone out: that is saved, too.
 */
export async function saved<Answer>(reason: string, pay: (engine: MasterWallet) => Promise<Answer>): Promise<Answer> {
  const engine = requireWallet()
  try {
    const answer = await pay(engine)
    await saveQuietly(reason)
    return answer
  } catch (error) {
    void saveQuietly(reason)
    throw error
  }
}

/** The same, with the wallet's new state beside the answer. */
export const paid = <Answer extends object>(
  reason: string,
  pay: (engine: MasterWallet) => Promise<Answer>,
): Promise<WithState<Answer>> => saved(reason, async (engine) => withState(engine, await pay(engine)))
