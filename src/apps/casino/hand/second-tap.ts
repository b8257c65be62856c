// The second half of a double tap was meant for what was there at the first half, so nothing that has appeared since may take it.

/** The second half of a double tap comes within this time. */
export const SECOND_TAP_MS = 400
/** Anything that costs something for good must be in sight for this long before it takes a press. */
export const READ_MS = 600

/** Tells whether a press was meant: "Double" may have just appeared where "Deal" was. */
export class SecondTap {
  /** What could be pressed at the last press that counted, and when anything was pressed last. */
  private last: { readonly there: readonly string[]; readonly at: number } | null = null

  /** `there` is everything that can be pressed now, including `what`. */
  isMeant(what: string, there: readonly string[], now: number): boolean {
    const { last } = this
    const isMeant = !last || now - last.at >= SECOND_TAP_MS || last.there.includes(what)
    this.last = { there: isMeant || !last ? there : last.there, at: now }
    return isMeant
  }
}
