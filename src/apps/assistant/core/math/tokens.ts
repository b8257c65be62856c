// Cuts a sum, as it was typed, into numbers, names and signs.

import { invalid } from '#common/errors.ts'
import { type Rational, rational } from './rational.ts'

export interface Token {
  kind: 'number' | 'name' | 'sign'
  text: string
}

const EXPONENT_MAX = 400
const DECIMAL = /^(\d*)(?:\.(\d*))?(?:[eE]([+-]?\d+))?$/

/** "1.5e3" as an exact value. */
export function parseDecimal(text: string): Rational {
  // "1.5e3" gives 15 over 10, times 1000, so 1500 exactly. A text that doesn't match leaves both
  // parts empty and is refused below, as is a lone ".".
  const [, whole = '', fraction = '', exponent = '0'] = DECIMAL.exec(text.replaceAll(',', '')) ?? []
  if (whole + fraction === '') throw invalid(`"${text}" is not a number.`)
  const power = Number(exponent)
  if (Math.abs(power) > EXPONENT_MAX) throw invalid('That number is too big to work with.')
  const scale = 10n ** BigInt(Math.abs(power))
  const n = BigInt(whole + fraction)
  const d = 10n ** BigInt(fraction.length)
  return power < 0 ? rational(n, d * scale) : rational(n * scale, d)
}

/** Functions of several values, which are separated by commas. */
const OF_SEVERAL = /(?:^|[^\w])(?:min|max|log|round)\s*$/i

/**
 * The commas that separate values: max(100,200) has one, 12,345 has none. If some have a blank after them, only
 * those count: max(1,500, 2,300).
 */
function partingCommas(text: string): ReadonlySet<number> {
  const parting = new Set<number>()
  // One entry for each bracket still open, the innermost last. In max((1,500), 2) the first comma
  // belongs to the inner bracket, which is no function of several values, so it only groups
  // digits.
  const open: { ofSeveral: boolean; commas: number[] }[] = []
  const close = () => {
    const { ofSeveral, commas } = open.pop() ?? { ofSeveral: false, commas: [] }
    if (!ofSeveral) return
    const spaced = commas.filter((at) => /\s/.test(text[at + 1] ?? ''))
    for (const at of spaced.length > 0 ? spaced : commas) parting.add(at)
  }
  for (const [at, sign] of [...text].entries()) {
    if (sign === '(') open.push({ ofSeveral: OF_SEVERAL.test(text.slice(0, at)), commas: [] })
    if (sign === ')') close()
    // A comma outside all brackets is not noted, so it can't separate values.
    if (sign === ',') open.at(-1)?.commas.push(at)
  }
  // Brackets never closed are settled as well, so their commas are judged by the same rule.
  while (open.length > 0) close()
  return parting
}

/** Removes the commas that only group digits. */
function withoutGrouping(text: string): string {
  const parting = partingCommas(text)
  // Looking ahead and behind uses up no digits, so both commas of 1,000,000 can go. The pattern
  // has no capturing group, which is why the second argument is the position; a group would shift
  // it.
  return text.replace(/(?<=\d),(?=\d{3}(?!\d))/g, (comma, at: number) => (parting.has(at) ? comma : ''))
}

const SIGNS: Readonly<Record<string, string>> = { '×': '*', '·': '*', '÷': '/', '−': '-', '–': '-', '**': '^' }
/**
 * The y flag makes a match begin exactly at lastIndex, so nothing unreadable is skipped. The
 * exponent needs digits: "2e3" is one number, but "2e" is 2 and then the name e.
 */
const TOKEN = /\s*(?:((?:\d+(?:\.\d*)?|\.\d+)(?:[eE][+-]?\d+)?)|([A-Za-zπ°µ][\wπ°µ]*)|([-+*/^()%!,]))/y

export function tokenizeMath(typed: string): Token[] {
  // Blanks are matched only before a token, so blanks at the end would be refused as unreadable if
  // they stayed.
  const text = withoutGrouping(typed.replace(/[×·÷−–]|\*\*/g, (sign) => SIGNS[sign] ?? sign)).trimEnd()
  const tokens: Token[] = []
  let at = 0
  while (at < text.length) {
    TOKEN.lastIndex = at
    const [whole, number, name, sign] = TOKEN.exec(text) ?? []
    // Spreading the text takes its first whole character, not half of a surrogate pair.
    if (whole === undefined) throw invalid(`"${[...text.slice(at).trimStart()][0]}" is not something math reads.`)
    if (number !== undefined) tokens.push({ kind: 'number', text: number })
    else if (name !== undefined) tokens.push({ kind: 'name', text: name })
    else if (sign !== undefined) tokens.push({ kind: 'sign', text: sign })
    at += whole.length
  }
  return tokens
}
