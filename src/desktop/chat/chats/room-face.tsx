import type { ChatRoom } from '#common/types/chat.ts'
import { picUrl } from '#people/pictures/references.ts'
import { Face } from '#ui/people/face.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { roomTitle } from './rooms.ts'

interface RoomFaceProps {
  room: ChatRoom
  size: number
  /** Whether the user has written in this room. The other person then doesn't count as a stranger. */
  answered?: boolean
}

/** A person's picture. If there is none, as for groups and servers, `Face` shows a letter or a sign. */
export function RoomFace({ room, size, answered = false }: RoomFaceProps) {
  const pic = picUrl(room.otherPfp)
  const name = roomTitle(room)
  if (pic) return <Face pic={pic} name={name} who={room.other} size={size} quiet={!answered} />
  return <KnownFace address={room.other} name={name} size={size} quiet={!answered} />
}
