// Limits how much text the wallet keeps from each piece and collection. The text goes into the wallet's file, which
// must not grow too large to save when somebody sends a piece with a whole book for a name.

const LONGEST = 2_000
const DETAILS_LONGEST = 20_000

/** The text, cut off if it is too long. */
export const keptText = <Text extends string | null>(text: Text): Text => (text?.slice(0, LONGEST) ?? null) as Text

/** The list, or an empty one if its JSON has more than `longest` characters. */
export function keptList<Item>(list: readonly Item[], longest = DETAILS_LONGEST): Item[] {
  try {
    return JSON.stringify(list).length <= longest ? [...list] : []
  } catch {
    // A list that is nested thousands deep can't be written as JSON.
    return []
  }
}
