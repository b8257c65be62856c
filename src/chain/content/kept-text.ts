// What strangers write into pieces and tokens, as far as the wallet keeps it: all of it goes into the wallet's file, which
// must still be saved when somebody sends a piece with a book for a name.

const LONGEST = 2_000
const DETAILS_LONGEST = 20_000

/** The text, cut when it is long. */
export const keptText = <Text extends string | null>(text: Text): Text => (text?.slice(0, LONGEST) ?? null) as Text

/** The list, or an empty one when it is far longer than any maker needs. */
export function keptList<Item>(list: readonly Item[], longest = DETAILS_LONGEST): Item[] {
  try {
    return JSON.stringify(list).length <= longest ? [...list] : []
  } catch {
    // Lists in lists, thousands deep: the file could never be written with them.
    return []
  }
}
