// Remembers whom the user has written to. A person's picture may lie on their own host, which would learn who looks at it. So until a
// conversation is opened, only the pictures of these people are loaded.
import { changeSealed, readSealed } from '../sealed-list.ts'

const ANSWERED = 'quenrix.chat.answered.v1'

/** Addresses. */
export const answeredPeople = async (): Promise<ReadonlySet<unknown>> => new Set((await readSealed(ANSWERED)).entries)

export async function noteAnswered(address: string): Promise<void> {
  await changeSealed(ANSWERED, (known) => (known.includes(address) ? known : [...known, address]))
}
