// What the forms of the token tools have in common.
import { Failure } from '#common/errors.ts'
import { type AmountUnit, amountIn, amountText, tokens } from '#common/texts/typed-amount.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import type { useTask } from '#ui/use-task.ts'

export type Task = ReturnType<typeof useTask>

export interface ToolFormProps {
  /** The BSV-21 tokens held, each once. */
  held: readonly TokenHolding[]
  chosen: string
  token: TokenHolding | undefined
  onChoose: (id: string) => void
  task: Task
  /** Runs a task that closes the form when it went well. */
  run: (text: string, work: Parameters<Task['run']>[1]) => Promise<void>
}

export const onlyDigits = (text: string): string => text.replace(/\D/g, '')

/** The chosen token; throws if there is none. */
export function picked(token: TokenHolding | undefined, refusal = 'Pick a token.'): TokenHolding {
  if (!token) throw new Failure('invalid', refusal)
  return token
}

/** The unit in which amounts of a token are typed; a general one until a token is chosen. */
export const unitOf = (token: TokenHolding | undefined): AmountUnit =>
  token ? tokens(token.symbol, token.decimals) : tokens('tokens', 18)

export const isMoreThanHeld = (text: string, token: TokenHolding | undefined): boolean =>
  token !== undefined && amountIn(text, unitOf(token)) > BigInt(token.amount)

/** How a typed amount is understood, for the button: "1,000.5 VYK"; null if it is not an amount yet. */
export function amountMeant(text: string, unit: AmountUnit): string | null {
  const amount = amountIn(text, unit)
  return amount > 0n ? amountText(amount, unit) : null
}
