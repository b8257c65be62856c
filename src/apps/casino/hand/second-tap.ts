// Keeps the second half of a double tap from pressing something that has only just appeared.

/** The longest time between the two taps of a double tap. */
export const SECOND_TAP_MS = 400
/** How long a price has to be visible before a press can pay it. */
export const READ_MS = 600

/** Decides whether the player meant a press. For example, "Double" may have just appeared where "Deal" was. */
export class SecondTap {
  /** The keys and places in sight at the last press that counted, and the time of the last press of any kind. */
  private last: { readonly there: readonly string[]; readonly at: number } | null = null

  /** `there` names all keys and places in sight now, including `what`. */
  isMeant(what: string, there: readonly string[], now: number): boolean {
    const { last } = this
    const isMeant = !last || now - last.at >= SECOND_TAP_MS || last.there.includes(what)
    this.last = { there: isMeant || !last ? there : last.there, at: now }
    return isMeant
  }
}
