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

/** The most outputs that one payment spends: signing for thousands of them takes minutes. */
const INPUTS_MAX = 1_000

const largestFirst = (a: TokenOutput, b: TokenOutput): number => Number(BigInt(b.amt) - BigInt(a.amt))

/** The outputs that one payment can spend. Strangers may have sent thousands of tiny ones, which are left out. */
export const largestOf = (held: readonly TokenOutput[]): TokenOutput[] =>
  held.toSorted(largestFirst).slice(0, INPUTS_MAX)

/** Takes the largest outputs until they reach the amount. `hint` is added to the error message if they fall short. */
export function planTokenSend(held: readonly TokenOutput[], amount: string, hint = ''): TokenSendPlan {
  const wanted = BigInt(checkTokenAmount(amount))
  const use: string[] = []
  let sum = 0n
  for (const { outpoint, amt } of held.toSorted(largestFirst)) {
    use.push(outpoint)
    sum += BigInt(amt)
    if (sum >= wanted) return { use, change: String(sum - wanted) }
  }
  throw new Failure('refused', `Not enough of that token: you hold ${sum}, sending ${wanted}.${hint}`)
}

const ON_ITS_WAY =
  ' What your last payment of it left you is still on its way through the token index; try again in a few minutes.'

export const IN_CRUMBS =
  ' You may hold more, but in too many small amounts for one payment. Send less now, and the rest afterwards.'

/** Like `planTokenSend`, but if the user can do something about a shortage, the error message says so. */
export function planHeld({ held, pending, justSpent }: HeldTokens, amount: string): TokenSendPlan {
  const waiting = ` ${pending} more are still waiting for the token index to confirm them; try again in a few minutes.`
  return planTokenSend(
    held,
    amount,
    pending > 0n ? waiting : justSpent ? ON_ITS_WAY : held.length >= INPUTS_MAX ? IN_CRUMBS : '',
  )
}
