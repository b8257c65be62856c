// Limits how much the wallet keeps of what strangers wrote into pieces and tokens. It all goes into the wallet's file,
// which must still be saved if somebody sends a piece with a whole book for a name.

const LONGEST = 2_000
const DETAILS_LONGEST = 20_000

/** The text, cut off if it is too long. */
export const keptText = <Text extends string | null>(text: Text): Text => (text?.slice(0, LONGEST) ?? null) as Text

/** The list, or an empty one when it is far longer than any maker needs. */
export function keptList<Item>(list: readonly Item[], longest = DETAILS_LONGEST): Item[] {
  try {
    return JSON.stringify(list).length <= longest ? [...list] : []
  } catch {
    // Somebody nested lists thousands deep: the wallet's file could never be written with them.
    return []
  }
}
