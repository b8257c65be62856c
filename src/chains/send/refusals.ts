// What a network's no means, by its own words.

/** A refusal of what spends something that is gone. It may have gone with this very payment, which was handed over before. */
export const SAYS_SPENT = /nonce too low|OldNonce|missing-?or-?spent|conflict/i

/** What nodes call it when two phones with the same phrase pay at the same time. Solana has a number for it, and words when all is gone. */
const SAYS_TAKEN =
  /nonce too low|OldNonce|replacement transaction underpriced|missing-?or-?spent|mempool-conflict|program error: 0x1$|no record of a prior credit/i

/** An Ethereum account that another app has made a smart one may have a single payment waiting. */
const SAYS_ONE_ONLY = /delegated accounts/i

/** What its payer is told of a refusal. */
export function refusalText(words: string): string {
  if (SAYS_ONE_ONLY.test(words))
    return 'your last payment must be in a block first. Nothing was sent now. Try again in a minute.'
  return SAYS_TAKEN.test(words)
    ? 'another payment from this wallet went out at the same time, perhaps from another phone. Nothing was sent now: check your balance, then send it again.'
    : words
}
