// Finds card and bank account numbers. Their check digits tell them from other long numbers.

/** Whether the check digit of a card number is correct. Counted from the end, every second digit is doubled. */
function isCard(digits: string): boolean {
  const sum = [...digits].reverse().reduce((sum, digit, at) => {
    const counted = Number(digit) * (at % 2 === 0 ? 1 : 2)
    return sum + (counted > 9 ? counted - 9 : counted)
  }, 0)
  return sum % 10 === 0 && Number(digits) > 0
}

/** Whether the check digits of an account number are correct. Letters count as 10 (A) to 35 (Z). */
function isAccount(iban: string): boolean {
  const signs = [...(iban.slice(4) + iban.slice(0, 4))]
  return signs.reduce((rest, sign) => Number(`${rest}${Number.parseInt(sign, 36)}`) % 97, 0) === 1
}

const CARD = /(?<![\p{L}\d])\d(?:[ -]?\d){12,18}(?!\d)/gu
const ACCOUNT = /(?<![\p{L}\d])[A-Z]{2}\d{2}(?: ?[A-Z\d]){11,30}/giu
const SHORTEST_ACCOUNT = 15

/**
 * The longest beginning of the text that is a valid account number; null if there is none. A word may follow the
 * number.
 */
function accountIn(found: string): string | null {
  for (let end = found.length; end >= SHORTEST_ACCOUNT; end--) {
    const text = found.slice(0, end)
    const signs = text.replaceAll(' ', '').toUpperCase()
    if (!text.endsWith(' ') && signs.length >= SHORTEST_ACCOUNT && isAccount(signs)) return text
  }
  return null
}

export function* bankNumbersIn(text: string): Generator<{ at: number; end: number; text: string }> {
  for (const { 0: found, index: at } of text.matchAll(CARD))
    if (isCard(found.replace(/\D/g, ''))) yield { at, end: at + found.length, text: found }
  for (const { 0: found, index: at } of text.matchAll(ACCOUNT)) {
    const account = accountIn(found)
    if (account) yield { at, end: at + account.length, text: account }
  }
}
