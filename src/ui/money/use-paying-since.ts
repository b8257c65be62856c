import { useSyncExternalStore } from 'react'
import { listen } from '#common/events.ts'
import { payingSince } from '#common/paying/paying-now.ts'

const follow = (changed: () => void) => listen('quenrix:paying', changed)

/** When the payment that is being made now was started, on whichever screen; null while there is none. */
export const usePayingSince = (): number | null => useSyncExternalStore(follow, payingSince)
