// If the wallet can't be saved, its error must say what holds: nothing has changed, or what has stayed.
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { saveNow } from '../saving.ts'

/**
 * Saves what the user has just changed. If that fails, for example on a full device, undoes the change and throws. So
 * the user can try again, and nobody pays into a wallet that is gone at the next start.
 */
export async function saveOrUndo(engine: MasterWallet, undo: () => void): Promise<void> {
  await saveNow().catch((error: unknown) => {
    undo()
    engine.changed()
    // Another save may have begun before the undo, and would leave the change in the file.
    saveNow().catch(() => {})
    throw error
  })
}

/**
 * Saves a change that must stay in any case, because the user's money may depend on it. If the save fails, the error
 * begins with `done`, such as "You have switched wallets". The next save tries again.
 */
export async function saveOrTell(done: string): Promise<void> {
  await saveNow().catch((cause: unknown) => {
    throw new Failure(codeOf(cause) ?? 'refused', `${done}, but this is not saved yet. ${messageOf(cause)}`, { cause })
  })
}

/** Saves what a search has found. */
export const saveFound = (): Promise<void> => saveOrTell('What was found is in your wallet')
