// What changed between two texts, word by word.

interface Change {
  t: 'same' | 'del' | 'add'
  w: string
}

/** How many pairs of words may be compared. More would take too long, so such texts are shown without marks. */
const PAIRS_MAX = 400_000

const wordsOf = (text: string): string[] => text.split(/(\s+)/)

export const canCompare = (before: string, after: string): boolean =>
  wordsOf(before).length * wordsOf(after).length <= PAIRS_MAX

/**
 * Compares two texts word by word. At each change, the removed words come before the added ones. If the texts are too
 * long to compare, returns `after` as unchanged.
 */
export function wordDiff(before: string, after: string): Change[] {
  const old = wordsOf(before)
  const now = wordsOf(after)
  if (old.length * now.length > PAIRS_MAX) return [{ t: 'same', w: after }]
  // For each place in the old text and each place in the new one: how many words the rest of both texts has in common,
  // in the same order. All in one flat table.
  const width = now.length + 1
  const rest = new Uint32Array((old.length + 1) * width)
  const at = (i: number, j: number) => rest[i * width + j] ?? 0
  for (let i = old.length - 1; i >= 0; i--) {
    for (let j = now.length - 1; j >= 0; j--)
      rest[i * width + j] = old[i] === now[j] ? at(i + 1, j + 1) + 1 : Math.max(at(i + 1, j), at(i, j + 1))
  }
  const changes: Change[] = []
  let i = 0
  let j = 0
  while (i < old.length && j < now.length) {
    if (old[i] === now[j]) {
      changes.push({ t: 'same', w: now[j] ?? '' })
      i++
      j++
    } else if (at(i + 1, j) >= at(i, j + 1)) changes.push({ t: 'del', w: old[i++] ?? '' })
    else changes.push({ t: 'add', w: now[j++] ?? '' })
  }
  return [
    ...changes,
    ...old.slice(i).map((w): Change => ({ t: 'del', w })),
    ...now.slice(j).map((w): Change => ({ t: 'add', w })),
  ]
}
