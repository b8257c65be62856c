/** The colour of whoever or whatever has no picture, in degrees: the same text has the same one everywhere. */
export const hueOf = (text: string): number =>
  [...text].reduce((hue, letter) => (hue * 31 + (letter.codePointAt(0) ?? 0)) % 360, 7)
