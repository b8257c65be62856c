// Remembers the people whom the user has written to. In the list of chats, anybody else's picture is only shown if it
// is on chain. Any other picture may be on the stranger's own server, which would learn who looks at it.
import { changeSealed, readSealed } from '../sealed-list.ts'

const ANSWERED = 'quenrix.chat.answered.v1'

/** Addresses. */
export const answeredPeople = async (): Promise<ReadonlySet<unknown>> => new Set((await readSealed(ANSWERED)).entries)

export async function noteAnswered(address: string): Promise<void> {
  await changeSealed(ANSWERED, (known) => (known.includes(address) ? known : [...known, address]))
}
