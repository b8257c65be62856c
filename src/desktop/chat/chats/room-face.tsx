import type { ChatRoom } from '#common/types/chat.ts'
import { picUrl } from '#people/pictures/references.ts'
import { Face } from '#ui/people/face.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { roomTitle } from './rooms.ts'

/** A person's, or a letter for a group. */
export function RoomFace({ room, size }: { room: ChatRoom; size: number }) {
  const pic = picUrl(room.otherPfp)
  const name = roomTitle(room)
  if (pic) return <Face pic={pic} name={name} size={size} />
  return <KnownFace address={room.other} name={name} size={size} />
}
