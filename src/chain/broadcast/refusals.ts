// What the error messages of the miners' services mean for a payment.
import { messageOf } from '#common/errors.ts'

type RefusalKind =
  /** Another payment spends one of the same coins. */
  | 'double-spend'
  /** The network already has this very transaction, so the payment has gone out. */
  | 'known'
  /**
   * The message only says "already" or "duplicate": either the transaction has arrived, or one of its coins is spent.
   * Only the network can say.
   */
  | 'perhaps-known'
  /** The miners can't find one of the payment's coins: it is not on the chain yet, or was already spent. */
  | 'missing-inputs'
  /** A temporary problem: worth another try, after asking whether the transaction arrived. */
  | 'busy'
  | 'other'

const MEANINGS: readonly [RefusalKind, RegExp][] = [
  ['double-spend', /double.?spen[dt]|conflict|already.?(?:been.?)?spent/i],
  ['known', /already[\s-](?:been[\s-])?(?:known|mined|in[\s-](?:(?:the|a)[\s-])?(?:mempool|block|chain))/i],
  ['missing-inputs', /missing.?inputs|missingorspent|inputs.?missing|input is not on the chain|orphan/i],
  ['perhaps-known', /\balready\b|(?<!inputs.)duplicate/i],
  [
    'busy',
    /\b(?:429|50[234]|rate)\b|too many|time.?out|timed out|fetch|load failed|network|socket|ECONN|busy|not sent|no answer/i,
  ],
]

/** What a refusal (an error, or the text of one) means for the payment. */
export function refusalKind(refusal: unknown): RefusalKind {
  const words = messageOf(refusal)
  return MEANINGS.find(([, pattern]) => pattern.test(words))?.[0] ?? 'other'
}
