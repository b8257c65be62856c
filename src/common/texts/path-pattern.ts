/**
 * Whether a text is a pattern for derivation paths, such as "m/44'/{c}/{i}". {c} stands for the branch, {i} for the
 * index, and each may be there once.
 */
export const isPathPattern = (text: string): boolean =>
  /^m(\/(\d+|\{c\}|\{i\})'?)*$/.test(text) && !/\{c\}.*\{c\}|\{i\}.*\{i\}/.test(text)
