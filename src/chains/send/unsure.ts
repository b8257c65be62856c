// Payments that may or may not have gone out. If the user asks for the same payment again, the wallet first looks for
// the earlier one. If the network does not have it, the wallet hands over the very same payment again. However often
// that happens, it pays only once.
import { now } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import { isPastWish, mayBeYounger, UNSAID_MS } from '#common/paying/same-wish.ts'

export interface Before {
  /** When the payment was first tried. */
  at: number
  /**
   * Whether the payer was told, long after the first try, that nobody knows whether the payment went out. If they then
   * ask again, they have decided to pay again.
   */
  isTold: boolean
}

interface Unsure<Sent> extends Before {
  /** What is asked for, in parts. Two payments count as the same if all their parts are equal. */
  wish: readonly unknown[]
  /** `isHeard` tells whether the payer can still see the outcome. */
  end: (before: Before, isHeard: () => boolean) => Promise<Sent | null>
}

export class UnsurePayments<Sent> {
  #open: readonly Unsure<Sent>[] = []

  /** Makes a payment. If the same one was tried before, and went out then or goes out now, returns that one instead. */
  async pay(wish: readonly unknown[], pay: () => Promise<Sent>, isHeard = hearing()): Promise<Sent> {
    const sent = (await this.#again(wish, isHeard)) ?? (await pay())
    this.#forget(wish)
    return sent
  }

  /** Whether the same payment may already have gone out. */
  has(wish: readonly unknown[]): boolean {
    return this.#find(wish) !== undefined
  }

  /**
   * Notes a payment that may have gone out. `end` finds it or hands it over again. `end` returns null if the payment
   * never went out, or if the payer has decided to pay again. `at` is when the payment was first tried.
   */
  note(wish: readonly unknown[], end: Unsure<Sent>['end'], at = now()): void {
    this.#forget(wish)
    this.#open = [...this.#open, { wish, at, isTold: false, end }]
  }

  async #again(wish: readonly unknown[], isHeard: () => boolean): Promise<Sent | null> {
    const before = this.#find(wish)
    if (!before) return null
    return before.end(before, isHeard).catch((failure: unknown) => {
      // If the first try was long ago, there may never be an answer. The payer hears this failure, and if they ask once
      // more, they have decided to pay again.
      before.isTold = !mayBeYounger(before.at, UNSAID_MS)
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
  /** Returns null when the network does not have the payment; fails when nobody can tell. */
  find(): Promise<Sent | null>
  /** Fails with the code "refused" when the network does not take the payment. */
  handOver(): Promise<Sent>
}

/**
 * Looks for a payment, and hands it over again if it is missing. If the payer has decided to pay again, returns null
 * instead of handing it over.
 */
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
    // A payment that has gone out in the meantime is refused, too. So look for it once more.
    return find()
  })
}
