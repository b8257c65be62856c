/**
 * The head of the vyk, the app's mascot, in nine rows of nine pixels. Each letter is a colour, and a space is
 * transparent.
 */
export const VYK_SPRITE = [
  '   a a   ',
  '  aa aa  ',
  ' bcb bcb ',
  ' bdddddb ',
  ' ddddddd ',
  ' deddedd ',
  ' fddddff ',
  ' ffaffff ',
  '  gggg   ',
] as const

/** The colour of each letter: d is the orange of the fur, e the eyes. */
export const VYK_PALETTE: Readonly<Record<string, string>> = {
  a: '#000000',
  b: '#020100',
  c: '#f5e5d8',
  d: '#d57016',
  e: '#00010c',
  f: '#f2e4d9',
  g: '#f3e5d8',
}
