import { createContext, useContext } from 'react'
import type { WorldRoomHook } from '../use-world-room.ts'

export const ThisRoom = createContext<WorldRoomHook | null>(null)

/**
 * Returns the room in which the player meets others, for components inside a `SharedWorld`. Throws in all other
 * components.
 */
export function useThisRoom(): WorldRoomHook {
  const room = useContext(ThisRoom)
  if (!room) throw new Error('This lies in no shared world.')
  return room
}
