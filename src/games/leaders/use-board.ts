import { type Read, useRead } from '#ui/use-read.ts'
import { answered } from './records.ts'

const AGAIN_MS = 30_000

/** What the reader counts, kept up to date while it is shown. Old numbers need no word about a reading that failed. */
export function useBoard<Question, Answer>(
  question: Question,
  ask: (question: NonNullable<Question>) => Promise<Answer | null>,
  version = '',
): Read<Answer> {
  const read = useRead(question, (asked) => answered(ask(asked)), { version, every: AGAIN_MS })
  return read.state === 'there' || read.state === 'empty' ? { ...read, error: null } : read
}
