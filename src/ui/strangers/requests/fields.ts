// Reads the fields of a stranger's message.
import { Failure } from '#common/errors.ts'
import type { Fields } from './request.ts'

/** A text without the blanks around it; "" for anything else. */
export const textIn = (fields: Fields, name: string): string => {
  const value = fields[name]
  return typeof value === 'string' ? value.trim() : ''
}

/** A text of 1 to `most` letters; throws for any other. */
export function wordsIn(fields: Fields, name: string, most: number): string {
  const words = textIn(fields, name)
  if (!words) throw new Failure('invalid', 'Say something first.')
  if (words.length > most) throw new Failure('invalid', `That is more than ${most.toLocaleString('en')} letters.`)
  return words
}

/** A txid in lower case; throws the sentence `otherwise` for anything else. */
export function txidIn(fields: Fields, name: string, otherwise: string): string {
  const txid = textIn(fields, name).toLowerCase()
  if (!/^[0-9a-f]{64}$/.test(txid)) throw new Failure('invalid', otherwise)
  return txid
}
