// Roads, ground and zones seldom change: what follows from them is worked out once and kept.

function same(one: Uint8Array, other: Uint8Array): boolean {
  for (let at = 0; at < one.length; at++) if (one[at] !== other[at]) return false
  return true
}

/** The work's last result, as long as the cells hold what they held then. */
export function whileSame<Result>(work: (cells: Uint8Array) => Result): (cells: Uint8Array) => Result {
  let kept: { cells: Uint8Array; result: Result } | undefined
  return (cells) => {
    if (!kept || !same(kept.cells, cells)) kept = { cells: cells.slice(), result: work(cells) }
    return kept.result
  }
}
