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

/**
 * Joins the pages to what is known of the whole land. This only looks at districts with founded plots, because going
 * through a million districts would keep the map from drawing.
 */
export function foundedFrom(pages: readonly FoundedPage[], before: FoundedCounts): FoundedCounts {
  const rows = pages.flatMap(({ from, count, rows }) =>
    rows ? rows.filter(([height]) => height >= from && height < from + count) : rowsOf(before, from, from + count),
  )
  const end = rows.reduce((most, [height]) => Math.max(most, height + 1), 0)
  const founded = new Uint32Array(end)
  const mine = new Uint32Array(end)
  for (const [height, all, own] of rows) {
    founded[height] = all
    mine[height] = own
  }
  const own = rows.map(([height]) => height).filter((height) => mine[height])
  return { founded, mine, own: [...new Set(own)].sort((a, b) => a - b), end }
}

function rowsOf({ founded, mine }: FoundedCounts, from: number, end: number): FoundedRow[] {
  const rows: FoundedRow[] = []
  for (let height = from; height < Math.min(end, founded.length); height++)
    if (founded[height]) rows.push([height, founded[height] ?? 0, mine[height] ?? 0])
  return rows
}
