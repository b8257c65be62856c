/** The private keys in a typed text, without repeats. Spaces, line breaks, commas or semicolons separate them. */
export const keysIn = (text: string): string[] => [
  ...new Set(text.split(/[\s,;]+/).filter((piece) => /^[5KL9c][1-9A-HJ-NP-Za-km-z]{49,52}$/.test(piece))),
]
