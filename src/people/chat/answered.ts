// Remembers the people and groups that the user has written to. In the list of chats, anybody else's picture is only
// shown if it is on chain. Any other picture may be on the stranger's own server, which would learn who looks at it.
import { changeSealed, readSealed } from '../sealed-list.ts'

const ANSWERED = 'quenrix.chat.answered.v1'

/** The addresses of people, and the rooms of groups. */
export const answeredPeople = async (): Promise<ReadonlySet<unknown>> => new Set((await readSealed(ANSWERED)).entries)

export async function noteAnswered(who: string): Promise<void> {
  await changeSealed(ANSWERED, (known) => (known.includes(who) ? known : [...known, who]))
}
