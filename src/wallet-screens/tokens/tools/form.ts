// Props and helpers for the forms that launch, send and trade tokens.
import { Failure } from '#common/errors.ts'
import { type AmountUnit, amountIn, amountText, tokens } from '#common/texts/typed-amount.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import type { useTask } from '#ui/use-task.ts'

export type Task = ReturnType<typeof useTask>

export interface ToolFormProps {
  /** The BSV-21 tokens that the wallet holds, with one entry for each token. */
  held: readonly TokenHolding[]
  chosen: string
  token: TokenHolding | undefined
  onChoose: (id: string) => void
  task: Task
  /** Runs a task, and closes the form if the task succeeds. */
  run: (text: string, work: Parameters<Task['run']>[1]) => Promise<void>
}

export const onlyDigits = (text: string): string => text.replace(/\D/g, '')

/** Returns the token that the user chose. Throws if they chose none. */
export function picked(token: TokenHolding | undefined, refusal = 'Pick a token.'): TokenHolding {
  if (!token) throw new Failure('invalid', refusal)
  return token
}

/**
 * The unit for amounts of a token, with its name and decimal places. If no token is chosen yet, the unit is "tokens".
 */
export const unitOf = (token: TokenHolding | undefined): AmountUnit =>
  token ? tokens(token.symbol, token.decimals) : tokens('tokens', 18)

export const isMoreThanHeld = (text: string, token: TokenHolding | undefined): boolean =>
  token !== undefined && amountIn(text, unitOf(token)) > BigInt(token.amount)

/** The typed amount as the app understands it: "1,000.5 VYK". null if it is not a valid amount. */
export function amountMeant(text: string, unit: AmountUnit): string | null {
  const amount = amountIn(text, unit)
  return amount > 0n ? amountText(amount, unit) : null
}
