// Keeps what was worked out from one layer of the city's map, such as the roads, until that layer changes.

/** The same cells, four in each number, which makes them quicker to compare. */
const inWords = (cells: Uint8Array) => new Uint32Array(cells.buffer, cells.byteOffset, cells.length / 4)

function same(one: Uint32Array, other: Uint32Array): boolean {
  for (let at = 0; at < one.length; at++) if (one[at] !== other[at]) return false
  return true
}

/** Wraps work on cells, so that its last result is used again as long as the cells have not changed. */
export function whileSame<Result>(work: (cells: Uint8Array) => Result): (cells: Uint8Array) => Result {
  let kept: { words: Uint32Array; result: Result } | undefined
  return (cells) => {
    const words = inWords(cells)
    if (!kept || !same(kept.words, words)) kept = { words: words.slice(), result: work(cells) }
    return kept.result
  }
}
