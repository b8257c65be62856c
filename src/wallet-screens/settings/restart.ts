import { Failure } from '#common/errors.ts'
import type { Desk } from './desk.ts'

/**
 * Saves a choice that only counts from the next start on, and starts Quenrix again. `keep` saves the choice, and
 * returns whether that worked.
 */
export const restartWith = ({ perform }: Pick<Desk, 'perform'>, keep: () => boolean): Promise<void> =>
  perform('restart', async () => {
    if (!keep()) throw new Failure('refused', 'This device could not save your choice. Free some space and try again.')
    // Locking saves whatever is waiting to be saved. A mere reload would lose it.
    await window.quenrix.vault.lock()
    location.reload()
    return undefined
  })
