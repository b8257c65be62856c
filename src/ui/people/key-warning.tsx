import { isKeyOfRoom } from '#people/chat/sealed/other-key.ts'
import { Notice } from '../notice.tsx'

interface KeyWarningProps {
  /** A room between two people. */
  room: string
  /** The key that the network names for the other person. */
  otherPub: string | null | undefined
  /** What to call them. */
  name: string
}

/** Warns that somebody else may read along, if the other person's key is not from their wallet. */
export const KeyWarning = ({ room, otherPub, name }: KeyWarningProps) =>
  otherPub && !isKeyOfRoom(otherPub, room) ? (
    <Notice tone="warn">
      The network names a key for {name} that is not from their wallet. It may be a web account's: whoever holds it can
      read this, and write here as {name}.
    </Notice>
  ) : null
