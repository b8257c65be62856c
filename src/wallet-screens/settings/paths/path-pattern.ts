/** Whether a text names derivation paths: "m", then numbers, {c} for the branch and {i} for the index, ' for hardened. */
export const isPathPattern = (text: string): boolean => /^m(\/(\d+|\{c\}|\{i\})'?)*$/.test(text)
