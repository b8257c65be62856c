/** A complete .void address, with any text around it. */
const WHOLE =
  /(?<![0-9a-z])(?:[1-9A-HJ-NP-Z]{68}\.void(?![\w-])(?:#\S*)?|[0-9a-f]{64}i\d+\.void#[\w-]{20,50}(?![\w-]))/i
const DAMAGED = /\w{20}\.void(?![\w-])/i

/**
 * The .void site that a typed or pasted text means: "see tea…x.void" → "void:tea…x.void"; null if it names none. The
 * address of a .void site is its key, so a text with one, even a damaged one, must never go to another page or to a
 * search.
 */
export function voidAddressIn(text: string): string | null {
  const whole = WHOLE.exec(text)?.[0]
  if (whole) return `void:${whole}`
  return DAMAGED.test(text) ? `void:${text.trim()}` : null
}
