// Which chips a table works with, and how dollars become chips.
const VALUES = [1, 5, 25, 100, 500, 1000]
const MOST_KINDS = 5

export type Limits = readonly [least: number, most: number]

/**
 * Returns the values of the chips for a table: the five largest that are at least a fifth of the lowest bet, and at
 * most the highest bet. $1 to $500 gives 1, 5, 25, 100 and 500.
 */
export const tableChipValues = ([least, most]: Limits): readonly number[] =>
  VALUES.filter((value) => value >= Math.max(1, least / 5) && value <= most).slice(-MOST_KINDS)

/** Returns how many chips of each value these dollars are enough for. */
export const chipsTakeable = (values: readonly number[], dollars: number): ReadonlyMap<number, number> =>
  new Map(values.map((value) => [value, Math.max(0, Math.floor(dollars / value + 1e-9))]))

/** Splits an amount into chips, the largest first: 130 gives 100, 25 and 5. */
export function splitIntoChips(dollars: number): readonly number[] {
  let left = Math.floor(dollars + 1e-9)
  const chips: number[] = []
  for (const value of VALUES.toReversed()) for (; left >= value; left -= value) chips.push(value)
  return chips
}
