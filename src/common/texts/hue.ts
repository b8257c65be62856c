/**
 * The colour, in degrees, of anybody or anything without a picture. The same text has the same colour everywhere, and
 * "#100" and "#101" are far apart.
 */
export const hueOf = (text: string): number =>
  ([...text].reduce((hue, letter) => (hue * 31 + (letter.codePointAt(0) ?? 0)) % 360, 7) * 137) % 360
