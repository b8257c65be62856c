// The second half of a double tap was meant for what stood there at the first: nothing that came since takes it.

/** It comes within so long. */
export const SECOND_TAP_MS = 400
/** What costs something for good has to be in sight for so long before it takes a press. */
export const READ_MS = 600

/** Where "Deal" stood comes "Double": tells whether that was meant. */
export class SecondTap {
  /** What could be pressed at the last press that counted, and when anything was pressed last. */
  private last: { readonly there: readonly string[]; readonly at: number } | null = null

  /** `there`: all that can be pressed now, `what` among it. */
  isMeant(what: string, there: readonly string[], now: number): boolean {
    const { last } = this
    const isMeant = !last || now - last.at >= SECOND_TAP_MS || last.there.includes(what)
    this.last = { there: isMeant || !last ? there : last.there, at: now }
    return isMeant
  }
}
