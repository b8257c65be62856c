// Reads the error that says how many of the chosen parcels the user's coins can pay for.

const numberIn = (text: string | undefined): number => Number((text ?? '').replaceAll(',', ''))

/**
 * Returns as many of the first parcels as the coins can pay for, and what these cost together. Returns null for any
 * other error, and if the coins can pay for none or all of the parcels.
 */
export function parseCoinsCover(
  words: string,
  ids: readonly string[],
): { readonly ids: readonly string[]; readonly sats: number } | null {
  const covered = numberIn(/coins cover ([\d,]+) plots?\b/.exec(words)?.[1])
  const [, count, cost] = /([\d,]+) plots? cost ([\d,]+) sats/.exec(words) ?? []
  const each = numberIn(cost) / numberIn(count)
  if (!(covered > 0 && covered < ids.length && each > 0 && Number.isFinite(each))) return null
  return { ids: ids.slice(0, covered), sats: Math.round(each * covered) }
}
