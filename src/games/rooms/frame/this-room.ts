import { createContext, useContext } from 'react'
import type { WorldRoomHook } from '../use-world-room.ts'

export const ThisRoom = createContext<WorldRoomHook | null>(null)

/** Returns the room of the shared world around a component, with its news. Throws outside such a world. */
export function useThisRoom(): WorldRoomHook {
  const room = useContext(ThisRoom)
  if (!room) throw new Error('This lies in no shared world.')
  return room
}
