// Which outputs of a token a payment spends.
import { Failure } from '#common/errors.ts'
import { checkTokenAmount } from './write-token.ts'

export interface TokenOutput {
  readonly outpoint: string
  readonly amt: string
}

export interface HeldTokens {
  readonly held: readonly TokenOutput[]
  /** How much the indexer has seen but not confirmed. */
  readonly pending: bigint
  /** How many outputs were left out because the wallet has just spent them. */
  readonly justSpent?: number
}

export interface TokenSendPlan {
  /** Outpoints to spend. */
  readonly use: string[]
  /** The amount that comes back to the wallet; "0" for nothing. */
  readonly change: string
}

/** Takes the largest outputs until they reach the amount. `hint` is added to the error message if they fall short. */
export function planTokenSend(held: readonly TokenOutput[], amount: string, hint = ''): TokenSendPlan {
  const wanted = BigInt(checkTokenAmount(amount))
  const sorted = held
    .map(({ outpoint, amt }) => ({ outpoint, amt: BigInt(amt) }))
    .sort((a, b) => (a.amt < b.amt ? 1 : a.amt > b.amt ? -1 : 0))
  const use: string[] = []
  let sum = 0n
  for (const { outpoint, amt } of sorted) {
    use.push(outpoint)
    sum += amt
    if (sum >= wanted) return { use, change: String(sum - wanted) }
  }
  throw new Failure('refused', `Not enough of that token: you hold ${sum}, sending ${wanted}.${hint}`)
}

const ON_ITS_WAY =
  ' What your last payment of it left you is still on its way through the token index; try again in a few minutes.'

/** Like `planTokenSend`, but if a shortage may soon be over, the error message says so. */
export function planHeld({ held, pending, justSpent }: HeldTokens, amount: string): TokenSendPlan {
  const waiting = ` ${pending} more are still waiting for the token index to confirm them; try again in a few minutes.`
  return planTokenSend(held, amount, pending > 0n ? waiting : justSpent ? ON_ITS_WAY : '')
}
