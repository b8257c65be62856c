// What a network's refusal means, judging by its words.

/**
 * What a network says when a payment's coins or nonce are already spent. If this payment was sent before, it may be the
 * one that spent them.
 */
export const SAYS_SPENT = /nonce too low|OldNonce|missing-?or-?spent|conflict/i

/**
 * A network's words if two phones with the same phrase pay at the same time. Solana names an error number, or says that
 * the account has no credit if the other payment emptied it.
 */
const SAYS_TAKEN =
  /nonce too low|OldNonce|replacement transaction underpriced|missing-?or-?spent|mempool-conflict|program error: 0x1$|no record of a prior credit/i

/**
 * A node's words if it lets only one payment of an Ethereum account wait at a time, because another app has turned the
 * account into a smart account.
 */
const SAYS_ONE_ONLY = /delegated accounts/i

/** What the payer is told about a refusal. */
export function refusalText(words: string): string {
  if (SAYS_ONE_ONLY.test(words))
    return 'your last payment must be in a block first. Nothing was sent now. Try again in a minute.'
  return SAYS_TAKEN.test(words)
    ? 'another payment from this wallet went out at the same time, perhaps from another phone. Nothing was sent now: check your balance, then send it again.'
    : words
}
