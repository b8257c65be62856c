/**
 * Whether a text is a pattern for derivation paths, such as "m/44'/{c}/{i}". {c} stands for the branch, {i} for the
 * index, and each may be there once. Numbers must be below 2³¹, because there are no keys at others.
 */
export const isPathPattern = (text: string): boolean =>
  /^m(\/(\d+|\{c\}|\{i\})'?)*$/.test(text) &&
  !/\{c\}.*\{c\}|\{i\}.*\{i\}/.test(text) &&
  !text.match(/\d+/g)?.some((step) => Number(step) >= 2 ** 31)
