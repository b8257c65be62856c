import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { payingSince } from '#common/paying/paying-now.ts'

const follow = (changed: () => void) => listen('quenrix:paying', changed)

/**
 * When the oldest payment under way began, in milliseconds; null if there is none. Any screen may have started the
 * payment.
 */
export const usePayingSince = (): number | null => useSyncExternalStore(follow, payingSince)
