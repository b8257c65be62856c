/**
 * The colour of whoever or whatever has no picture, in degrees: the same text has the same one everywhere, and "#100" and "#101"
 * are far apart.
 */
export const hueOf = (text: string): number =>
  ([...text].reduce((hue, letter) => (hue * 31 + (letter.codePointAt(0) ?? 0)) % 360, 7) * 137) % 360
