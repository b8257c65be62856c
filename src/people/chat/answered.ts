// Whom the user has written to. A face may lie on its owner's own host, which learns who looks at it: only for these people is it
// asked before a conversation is opened.
import { changeSealed, readSealed } from '../sealed-list.ts'

const ANSWERED = 'quenrix.chat.answered.v1'

/** Addresses. */
export const answeredPeople = async (): Promise<ReadonlySet<unknown>> => new Set((await readSealed(ANSWERED)).entries)

export async function noteAnswered(address: string): Promise<void> {
  await changeSealed(ANSWERED, (known) => (known.includes(address) ? known : [...known, address]))
}
