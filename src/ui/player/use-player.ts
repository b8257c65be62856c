import { useSyncExternalStore } from 'react'
import { followPlayer, type PlayerState, playerState } from './player.ts'

/** What the player plays, as it changes: several times a second while something plays, so ask for it in a small component. */
export const usePlayer = (): PlayerState => useSyncExternalStore(followPlayer, playerState)
