// Payments of which nobody could say whether they went. Whoever asks for the same again means that payment: the very same one is
// looked for and handed over once more, which pays once, however often it is done.
import { now, timeSince } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { isPastWish, UNSAID_MS } from '#common/paying/same-wish.ts'

export interface Before {
  /** Its first try. */
  at: number
  /** Whoever asks for it now has decided. */
  isTold: boolean
}

interface Unsure<Sent> extends Before {
  /** What makes two askings the same, part by part. */
  wish: readonly unknown[]
  end: (before: Before) => Promise<Sent | null>
}

export class UnsurePayments<Sent> {
  #open: readonly Unsure<Sent>[] = []

  /** Pays, unless the same payment of before went, or goes now. */
  async pay(wish: readonly unknown[], pay: () => Promise<Sent>): Promise<Sent> {
    const sent = (await this.#again(wish)) ?? (await pay())
    this.#forget(wish)
    return sent
  }

  /** Whether the same payment of before may have gone: asked for again, it is that one. */
  has(wish: readonly unknown[]): boolean {
    return this.#find(wish) !== undefined
  }

  /** `end` settles it; null when it never went, or its payer has decided. `at`: when it was first tried. */
  note(wish: readonly unknown[], end: Unsure<Sent>['end'], at = now()): void {
    this.#forget(wish)
    this.#open = [...this.#open, { wish, at, isTold: false, end }]
  }

  async #again(wish: readonly unknown[]): Promise<Sent | null> {
    const before = this.#find(wish)
    if (!before) return null
    return before.end(before).catch((failure: unknown) => {
      // From then on its payer has heard it, and decides.
      before.isTold = timeSince(before.at) > UNSAID_MS
      throw failure
    })
  }

  #find(wish: readonly unknown[]): Unsure<Sent> | undefined {
    return this.#open.find((one) => isSame(one.wish, wish) && !isPastWish(one.at))
  }

  #forget(wish: readonly unknown[]): void {
    this.#open = this.#open.filter((one) => !isSame(one.wish, wish))
  }
}

const isSame = (one: readonly unknown[], other: readonly unknown[]): boolean =>
  one.every((part, i) => part === other[i])

interface Ways<Sent> {
  /** null when the network does not have it; fails when nobody can tell. */
  find(): Promise<Sent | null>
  /** Fails with the code "refused" when the network does not take it. */
  handOver(): Promise<Sent>
}

/** Looks for a payment, and hands it over again where it is missing, until its payer has decided. */
export async function findOrHandOver<Sent extends object>(
  { find, handOver }: Ways<Sent>,
  { at, isTold }: Before,
): Promise<(Sent & { before?: number }) | null> {
  const found = await find().catch((failure: unknown) => {
    if (isTold) return null
    throw failure
  })
  if (found) return { ...found, before: at }
  if (isTold) return null
  return handOver().catch((failure: unknown) => {
    if (codeOf(failure) !== 'refused') throw failure
    // What went meanwhile is refused, too.
    return find()
  })
}
