// The assistant's calculator: one line in, the same line with its result out.

import { invalid } from '#common/errors.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { evaluateMath } from './evaluate.ts'
import { formatAnswer } from './format.ts'
import { convert, splitAmountUnit, unitOf } from './units.ts'

const LONGEST = 500

const plain = (text: string): string =>
  text
    .trim()
    .replace(/\s*=\s*\??$/, '')
    .replace(/^(?:what is|what's|whats|calculate|compute|work out)\b\s*/i, '')
    .replace(/\?$/, '')
    .trim()

/** "5 km in miles", converted; null when the text is not a conversion. */
function converted(text: string, satsPerUsd: number | null): string | null {
  const [, amount = '', target = ''] = /^(.*)\s(?:in|to|into|as)\s+(.*)$/is.exec(text) ?? []
  const split = splitAmountUnit(amount)
  const from = split && unitOf(split.unit, satsPerUsd)
  const to = unitOf(target, satsPerUsd)
  if (!split || !from || !to) return null
  // If the units don't fit, say that before any mistake in the sum.
  const result = convert(
    from.kind === to.kind && from.size && to.size ? evaluateMath(split.expression) : NOTHING,
    from,
    to,
  )
  const price = [from, to].some(({ name }) => name === 'USD') && satsPerUsd
  return `${amount.trim()} = ${formatAnswer(result)} ${to.name}${price ? ` (at $${(SATS_PER_BSV / price).toFixed(2)} a BSV)` : ''}`
}

const NOTHING = evaluateMath('0')

/** "what is 0.1 + 0.2?" → "0.1 + 0.2 = 0.3". `satsPerUsd` is null when the day's price is not known. */
export function workOut(typed: string, satsPerUsd: number | null): string {
  const text = plain(typed)
  if (!text) throw invalid('There was nothing to work out.')
  if (text.length > LONGEST) throw invalid('That is too long to work out.')
  return converted(text, satsPerUsd) ?? `${text} = ${formatAnswer(evaluateMath(text))}`
}
