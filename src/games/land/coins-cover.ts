// Reads what a payment for many parcels says when the coins are enough for only some of them.

const numberIn = (text: string | undefined): number => Number((text ?? '').replaceAll(',', ''))

/** The first parcels that the coins cover, and their price; null if the words say nothing of the kind. */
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
