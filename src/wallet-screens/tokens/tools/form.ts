// What the forms of the token tools have in common.
import { Failure } from '#common/errors.ts'
import { formatTokenAmount, parseTokenAmount } from '#common/texts/token-amount.ts'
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

/** The chosen token; refuses when none is. */
export function picked(token: TokenHolding | undefined, refusal = 'Pick a token.'): TokenHolding {
  if (!token) throw new Failure('invalid', refusal)
  return token
}

/** "1,000.5" as it is read, for the button; what is no amount yet stays out of it. */
export function amountMeant(text: string, decimals: number, symbol: string): string | null {
  try {
    return `${formatTokenAmount(parseTokenAmount(text, decimals), decimals)} ${symbol}`
  } catch {
    return null
  }
}

/** How a comma was read: it means different things to different people. */
export function commaNote(text: string, decimals: number, symbol: string): string | undefined {
  const meant = text.includes(',') ? amountMeant(text, decimals, symbol) : null
  return meant ? `This is ${meant}.` : undefined
}
