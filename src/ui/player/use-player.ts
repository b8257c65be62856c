import { useSyncExternalStore } from 'react'
import { followPlayer, type PlayerState, playerState } from './player.ts'

/** The player's state. It changes several times a second while something plays, so call this in a small component. */
export const usePlayer = (): PlayerState => useSyncExternalStore(followPlayer, playerState)
