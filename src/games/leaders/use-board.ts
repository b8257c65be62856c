import { type Read, useRead } from '#ui/use-read.ts'
import { answered } from './records.ts'

const AGAIN_MS = 30_000

/**
 * Reads numbers from the reader, again and again while they are shown. If a later read fails, the old numbers stay, and
 * no error is shown.
 */
export function useBoard<Question, Answer>(
  question: Question,
  ask: (question: NonNullable<Question>) => Promise<Answer | null>,
  version = '',
): Read<Answer> {
  const read = useRead(question, (asked) => answered(ask(asked)), { version, every: AGAIN_MS })
  return read.state === 'there' || read.state === 'empty' ? { ...read, error: null } : read
}
