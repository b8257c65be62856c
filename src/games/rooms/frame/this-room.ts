import { createContext, useContext } from 'react'
import type { WorldRoomHook } from '../use-world-room.ts'

export const ThisRoom = createContext<WorldRoomHook | null>(null)

/** The room of the shared world that a component is shown in: its news, and who the player is there. */
export function useThisRoom(): WorldRoomHook {
  const room = useContext(ThisRoom)
  if (!room) throw new Error('This lies in no shared world.')
  return room
}
