// Calculates what was typed. Endings such as "!" and "%" come first, then powers (2^3^2 is 2^9), signs, products, sums.

import { invalid } from '#common/errors.ts'
import { parseDecimal, type Token, tokenizeMath } from './tokens.ts'
import {
  add,
  divide,
  exact,
  factorial,
  inDegrees,
  inexact,
  MATH_CONSTANTS,
  MATH_FUNCTIONS,
  type MathValue,
  modulo,
  multiply,
  negate,
  percent,
  powerOf,
  subtract,
} from './values.ts'

type Joining = Readonly<Record<string, (a: MathValue, b: MathValue) => MathValue>>

const SUMS: Joining = { '+': add, '-': subtract }
/**
 * "of" is a plain product, so 20% of 50 is 1/5 times 50, which is 10. Both words rank with * and /
 * and are read from left to right with them.
 */
const PRODUCTS: Joining = { '*': multiply, '/': divide, of: multiply, mod: modulo }
/** Signs and words that change the value before them, as in 20%, 3! and 30 deg. */
const ENDINGS: Readonly<Record<string, (a: MathValue) => MathValue>> = {
  '%': percent,
  '!': factorial,
  deg: inDegrees,
  degrees: inDegrees,
  '°': inDegrees,
}

/**
 * Finds only the table's own entries. A typed word such as "constructor" would otherwise find what
 * every object inherits, instead of being refused as unknown.
 */
const own = <Value>(table: Readonly<Record<string, Value>>, name: string): Value | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined

class Reader {
  /**
   * Index of the next token. It only moves forward, and each reading method leaves it just after
   * what it has used.
   */
  private at = 0
  private readonly tokens: readonly Token[]

  constructor(tokens: readonly Token[]) {
    this.tokens = tokens
  }

  private get next(): Token | undefined {
    return this.tokens[this.at]
  }

  /** The next word or sign in lower case; "" for a number and at the end. */
  private get word(): string {
    return this.next && this.next.kind !== 'number' ? this.next.text.toLowerCase() : ''
  }

  /** Moves on if the next word or sign is this one. Returns whether it was. */
  private took(sign: string): boolean {
    if (this.word !== sign) return false
    this.at++
    return true
  }

  private takeFrom<Value>(table: Readonly<Record<string, Value>>): Value | undefined {
    const found = own(table, this.word)
    if (found !== undefined) this.at++
    return found
  }

  /**
   * The other methods stop at the first token they can't use, so a token left over here is a
   * mistake: "2 3)" is read as 2 times 3, then ")" is refused.
   */
  whole(): MathValue {
    const value = this.expression()
    if (this.next) throw invalid(`"${this.next.text}" is out of place.`)
    return value
  }

  private expression(): MathValue {
    let value = this.term()
    // Joining as it goes makes equal ranks run from the left: 10 - 3 - 2 is 7 - 2, not 10 - 1.
    for (let join = this.takeFrom(SUMS); join; join = this.takeFrom(SUMS)) value = join(value, this.term())
    return value
  }

  private term(): MathValue {
    let value = this.signed()
    for (;;) {
      const join = this.takeFrom(PRODUCTS)
      // A "-" or "+" doesn't begin a value here, so "5 -3" returns 5 to the sum, which subtracts.
      // In "5 % 3" the ending was already taken, so 0.05 is multiplied by 3.
      if (!join && !this.beginsValue()) return value
      value = (join ?? multiply)(value, this.signed())
    }
  }

  /** Whether another value follows without a sign in between. The two values are then multiplied: 2 pi, 3 (4 + 1). */
  private beginsValue(): boolean {
    return this.next?.kind === 'number' || this.next?.kind === 'name' || this.word === '('
  }

  /**
   * A sign takes in the whole power after it, so -2^2 is -(2^2) = -4. The exponent is read by this
   * same method, which allows 2^-1 and groups 2^3^2 from the right.
   */
  private signed(): MathValue {
    if (this.took('-')) return negate(this.signed())
    if (this.took('+')) return this.signed()
    const base = this.postfix()
    return this.took('^') ? powerOf(base, this.signed()) : base
  }

  private postfix(): MathValue {
    let value = this.primary()
    // Endings apply before a power sees the value, so 2^3! is 2^6 = 64.
    for (let end = this.takeFrom(ENDINGS); end; end = this.takeFrom(ENDINGS)) value = end(value)
    return value
  }

  private primary(): MathValue {
    const token = this.next
    if (!token) throw invalid('Something is missing at the end.')
    this.at++
    if (token.kind === 'number') return exact(parseDecimal(token.text))
    if (token.text === '(') return this.closed(this.expression())
    if (token.kind === 'sign') throw invalid(`"${token.text}" is out of place.`)
    const name = token.text.toLowerCase()
    const work = own(MATH_FUNCTIONS, name)
    // A function needs its "(". Without it the name is tried as a constant, so "sqrt 4" is
    // refused. Arguments are read from left to right, the first value before those after commas.
    if (work && this.took('(')) return this.closed(work(this.expression(), ...this.moreValues()))
    const constant = own(MATH_CONSTANTS, name) ?? own(MATH_CONSTANTS, token.text)
    if (constant === undefined) throw invalid(`"${token.text}" is not something math knows.`)
    // Constants are floats, so a sum or product with one is a float too, and its answer begins
    // with "about".
    return inexact(constant)
  }

  private moreValues(): MathValue[] {
    const values: MathValue[] = []
    while (this.took(',')) values.push(this.expression())
    return values
  }

  private closed(value: MathValue): MathValue {
    if (!this.took(')')) throw invalid('Expected ")".')
    return value
  }
}

export const evaluateMath = (text: string): MathValue => new Reader(tokenizeMath(text)).whole()
