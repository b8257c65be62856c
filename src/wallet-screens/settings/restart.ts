import { Failure } from '#common/errors.ts'
import type { Desk } from './desk.ts'

/** For what holds only from the next start on: keeps it, and starts Quenrix again. `keep` answers whether the device did. */
export const restartWith = ({ perform }: Pick<Desk, 'perform'>, keep: () => boolean): Promise<void> =>
  perform('restart', async () => {
    if (!keep()) throw new Failure('refused', 'This device could not save your choice. Free some space and try again.')
    // Locking saves what waits to be saved; a bare reload would lose it.
    await window.quenrix.vault.lock()
    location.reload()
    return undefined
  })
