// One click of the word race: a record with the word and the number of the click.
import { recordScript } from '#chain/scripts/records/write.ts'
import { Failure } from '#common/errors.ts'
import type { ScriptOutput } from '#common/types/payments.ts'

const CLICK_WORD_MAX = 40

/** Control characters, marks of writing direction, and characters without width: a word must be what it looks like. */
const INVISIBLE = /[\p{Cc}\u200b-\u200f\u2028-\u202e\u2060-\u206f\ufeff]/gu

export const clickWord = (text: string): string =>
  [...text.replace(INVISIBLE, ' ').replace(/\s+/g, ' ').trim()].slice(0, CLICK_WORD_MAX).join('').trim()

/** The output that records a click; `time` in unix seconds. */
export function clickOutput(text: string, number: number, time: number): ScriptOutput {
  const m = clickWord(text)
  if (!m) throw new Failure('invalid', 'Pick a word first.')
  const record = { p: 'morvik-blast', m, i: Math.max(1, Math.floor(number)), t: Math.floor(time), app: 'clicker' }
  return { lockingScript: recordScript('morvik-blast', record), satoshis: 0 }
}
