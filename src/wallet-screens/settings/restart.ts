import { Failure } from '#common/errors.ts'
import type { Desk } from './desk.ts'

/**
 * Starts the app again, so that a new choice takes effect. `keep` saves the choice, and returns whether that worked.
 */
export const restartWith = ({ perform }: Pick<Desk, 'perform'>, keep: () => boolean): Promise<void> =>
  perform('restart', async () => {
    if (!keep()) throw new Failure('refused', 'This device could not save your choice. Free some space and try again.')
    // Lock the wallet first, since that saves everything. A reload alone could lose changes.
    await window.quenrix.vault.lock()
    location.reload()
    return undefined
  })
