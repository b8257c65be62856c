// How many plots of each district are founded, and how many of those by the user.

export type FoundedRow = readonly [height: number, founded: number, mine: number]

export interface FoundedCounts {
  /** How many plots are founded in each district. Districts beyond the end of the array have none. */
  readonly founded: Uint32Array
  readonly mine: Uint32Array
  /** The districts where the user has founded plots, in order. */
  readonly own: readonly number[]
  /** Nothing is founded from this district on. */
  readonly end: number
}

export const NOTHING_FOUNDED: FoundedCounts = { founded: new Uint32Array(), mine: new Uint32Array(), own: [], end: 0 }

export interface FoundedPage {
  readonly from: number
  readonly count: number
  /** null if the page could not be read. What was known about its districts is then kept. */
  readonly rows: readonly FoundedRow[] | null
}

export function foundedFrom(pages: readonly FoundedPage[], before: FoundedCounts): FoundedCounts {
  const asked = pages.reduce((most, { from, count }) => Math.max(most, from + count), 0)
  const founded = new Uint32Array(asked)
  const mine = new Uint32Array(asked)
  for (const { from, count, rows } of pages) {
    if (!rows) {
      founded.set(before.founded.subarray(from, from + count), from)
      mine.set(before.mine.subarray(from, from + count), from)
      continue
    }
    for (const [height, all, own] of rows) {
      if (height < from || height >= from + count) continue
      founded[height] = all
      mine[height] = own
    }
  }
  const own: number[] = []
  let end = 0
  for (let height = 0; height < asked; height++) {
    if (founded[height]) end = height + 1
    if (mine[height]) own.push(height)
  }
  return { founded, mine, own, end }
}
