// Small words and numbers for news and reports.
import { groupDigits } from '#common/texts/numbers.ts'

/** Whether a name stands for more than one thing, as "sports fields" does. */
export const isMany = (word: string): boolean => /(grounds|fields|lanes)$/i.test(word)

/** "an oil power station", "a university", "sports fields". */
export const withArticle = (word: string): string =>
  isMany(word) ? word : `${/^(?!uni)[aeiou]/i.test(word) ? 'an' : 'a'} ${word}`

/** 1234.9 → "1,234". */
export const commaNumber = (n: number): string => groupDigits(Math.trunc(n) + 0)

/** -1234 → "-$1,234". */
export const moneyText = (n: number): string => `${n < 0 ? '-' : ''}$${commaNumber(Math.abs(n))}`

/** "homes, shops and factories". */
export const joinWithAnd = (texts: readonly string[]): string =>
  texts.length < 2 ? texts.join('') : `${texts.slice(0, -1).join(', ')} and ${texts.at(-1)}`

/** "s" unless there is exactly one. */
export const pluralS = (n: number): string => (n === 1 ? '' : 's')

/** Where in the city something is: "on the northwest side", "downtown". */
export function sideOfTown(x: number, y: number): string {
  const side = (y < 22 ? 'north' : y > 41 ? 'south' : '') + (x < 22 ? 'west' : x > 41 ? 'east' : '')
  return side ? `on the ${side} side` : 'downtown'
}
