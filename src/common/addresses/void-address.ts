/** Finds a complete .void address in a text. */
const WHOLE =
  /(?<![0-9a-z])(?:[1-9A-HJ-NP-Z]{68}\.void(?![\w-])(?:#\S*)?|[0-9a-f]{64}i\d+\.void#[\w-]{20,50}(?![\w-]))/i
const DAMAGED = /\w{20}\.void(?![\w-])/i

/**
 * Returns the .void site that a typed or pasted text names: "see tea…x.void" → "void:tea…x.void"; null if it names
 * none. A damaged address counts, too: a .void address is the key to its site, so it must never be sent to a search or
 * to another page.
 */
export function voidAddressIn(text: string): string | null {
  const whole = WHOLE.exec(text)?.[0]
  if (whole) return `void:${whole}`
  return DAMAGED.test(text) ? `void:${text.trim()}` : null
}
