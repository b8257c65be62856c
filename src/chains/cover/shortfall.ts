import { codeOf, messageOf } from '#common/errors.ts'
import { pick } from '#common/json.ts'

export interface Shortfall {
  /** Satoshis that are missing; null if the error does not say. */
  need: number | null
  /** Whether the error says that the wallet had no BSV to spend at all. */
  empty: boolean
}

/** Messages about other things that ran short. More BSV would not help there. */
const OTHER_COINS = /test BSV|test network|of that token|not enough MNEE|single coin from the pool/i

const missing = (need = '', held = ''): number | null => {
  const gap = Number(need.replaceAll(',', '')) - Number(held.replaceAll(',', ''))
  return gap > 0 ? gap : null
}

/** How the wallet says that BSV is missing, and how to read the figures from each message. */
const WORDINGS: readonly (readonly [words: RegExp, read: (found: RegExpExecArray) => Shortfall])[] = [
  [
    /You have ([\d,]+) satoshis available but need ([\d,]+)/i,
    ([, held, need]) => ({ need: missing(need, held), empty: Number(held?.replaceAll(',', '')) === 0 }),
  ],
  [
    /it needs about ([\d,]+) sats and the coin that would pay has ([\d,]+)/i,
    ([, need, held]) => ({ need: missing(need, held), empty: false }),
  ],
  [/No spendable coins/i, () => ({ need: null, empty: true })],
  [/not enough spendable balance|not enough BSV/i, () => ({ need: null, empty: false })],
]

/** How much BSV a failed payment lacked; null if it failed for another reason, or may have gone out. */
export function shortfallOf(error: unknown): Shortfall | null {
  const text = error instanceof Error ? error.message : messageOf(pick(error, 'message') ?? error)
  // A covered payment is made again, so never cover one that may have gone out.
  if (OTHER_COINS.test(text) || codeOf(error) === 'outcome-unknown') return null
  for (const [words, read] of WORDINGS) {
    const found = words.exec(text)
    if (found) return read(found)
  }
  return null
}
