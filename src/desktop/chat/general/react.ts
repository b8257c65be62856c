/*
 * Toggles one reaction in three steps: a guess on the screen, a signed request, and the network's
 * own list in place of the guess. The line is changed by its id, in the version that is then in
 * the chat, not in the one that was clicked.
 */
import { Failure } from '#common/errors.ts'
import { readAs } from '#common/shape.ts'
import { GENERAL } from '#people/chat/rooms.ts'
import { Message } from '#people/chat/shapes.ts'
import { postSigned } from '#people/chat/writing/signed.ts'
import { changeLine, chatNow } from '../chat.ts'
import { type Line, withReaction } from '../lines/line.ts'

/**
 * Adds the user's reaction, or removes it if it is already there. The screen changes at once, and changes back if the
 * request fails.
 */
export async function reactTo({ id, mid, reactions }: Line, emoji: string): Promise<void> {
  const { me } = chatNow()
  if (!me) throw new Failure('locked', 'Open your wallet to react.')
  // Decided once, before the screen changes: it chooses between giving and removing, and is what a
  // failure returns to.
  const stands = reactions[emoji]?.includes(me) ?? false
  changeLine(id, (line) => withReaction(line, emoji, me, !stands))
  try {
    const answer = await postSigned({
      path: `/chat/${GENERAL}/react`,
      obj: {
        p: 'morvik-chat-react',
        room: GENERAL,
        emoji,
        remove: stands ? '1' : '',
        ...(mid ? { msg: mid } : { id: String(id) }),
      },
    })
    const message = readAs(Message, answer.message)
    // An answer without this message leaves the guess as it is. If the message has no `reactions`,
    // nobody reacts to it any more.
    if (message?.id === id) changeLine(id, (line) => ({ ...line, reactions: message.reactions ?? {} }))
  } catch (error) {
    // Sets back only this user's address under this emoji, so reactions that arrived in the
    // meantime stay.
    changeLine(id, (line) => withReaction(line, emoji, me, stands))
    throw error
  }
}
