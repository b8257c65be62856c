// Payments of which nobody could say whether they went. Whoever asks for the same again means that payment: the very same one is
// looked for and handed over once more, which pays once, however often it is done.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'

/** Whoever asks for the same so much later wants a second one. */
const SAME_WISH_MS = 900_000

/** A refusal of what spends something that is gone. It may have gone with this very payment, which was handed over before. */
export const SAYS_SPENT = /nonce too low|missing-?or-?spent|conflict/i

interface Unsure<Sent> {
  /** What makes two askings the same, part by part. */
  wish: readonly unknown[]
  at: number
  end: () => Promise<Sent | null>
}

export class UnsurePayments<Sent> {
  #open: readonly Unsure<Sent>[] = []

  /** `end` settles it; null when it never went, and never will. */
  note(wish: readonly unknown[], end: () => Promise<Sent | null>): void {
    this.#open = [...this.#open, { wish, at: now(), end }]
  }

  /** What became of the same payment of before; null when there is none, or nothing became of it. */
  async again(wish: readonly unknown[]): Promise<Sent | null> {
    this.#open = this.#open.filter(({ at }) => timeSince(at) <= SAME_WISH_MS)
    const before = this.#open.find((one) => one.wish.every((part, i) => part === wish[i]))
    if (!before) return null
    const sent = await before.end().catch((failure: unknown) => {
      // It may have been handed over again just now.
      before.at = now()
      throw failure
    })
    this.#open = this.#open.filter((one) => one !== before)
    return sent
  }
}

interface Ways<Sent> {
  /** null when the network does not have it; fails when nobody can tell. */
  find(): Promise<Sent | null>
  /** Fails with the code "refused" when the network does not take it. */
  handOver(): Promise<Sent>
}

/** Looks for a payment begun at a time, and hands it over again where it is missing. */
export async function findOrHandOver<Sent extends object>(
  { find, handOver }: Ways<Sent>,
  at: number,
): Promise<(Sent & { before?: number }) | null> {
  const found = await find()
  if (found) return { ...found, before: at }
  return handOver().catch((failure: unknown) => {
    if (codeOf(failure) !== 'refused') throw failure
    // What went meanwhile is refused, too.
    return find()
  })
}
