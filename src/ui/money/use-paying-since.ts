import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { payingSince } from '#common/paying/paying-now.ts'

const follow = (changed: () => void) => listen('quenrix:paying', changed)

/**
 * When the payment that is being made now was started, or the first of several; null while there is none. Any screen may have started it.
 */
export const usePayingSince = (): number | null => useSyncExternalStore(follow, payingSince)
