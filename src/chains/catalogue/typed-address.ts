// Reads an address as people copy it, or type it while somebody reads it out.
import type { ChainCoin } from './coins.ts'

type Coin = Pick<ChainCoin, 'code' | 'inside' | 'sym' | 'on'>

/**
 * An address in groups of four characters. Only the last group may be shorter. Without this rule, a memo behind an
 * address could be read as a part of it.
 */
const IN_FOURS = /^\S{4}(\s+\S{4})*\s+\S{1,4}$/

/** Fields of a payment code that change nothing about the payment. */
const WORDS = ['label', 'message']
/**
 * Fields that name an amount of the network's own coin. A payment of that coin ignores them: the user types the amount.
 * If the user pays a token instead, a code with such a field is refused.
 */
const AMOUNTS = ['amount', 'value']

/**
 * Returns the address in a text, without gaps between groups of four and without the payment code around it. If the
 * code asks for another network, another coin or anything else, returns the whole code, which is then refused as an
 * address.
 */
export function typedAddress({ code, inside }: Coin, text: string): string {
  const typed = text.trim()
  if (IN_FOURS.test(typed)) return typed.replace(/\s/g, '')
  const [place = '', query] = typed.split(/\?(.*)/s)
  const mayAsk = inside ? WORDS : [...WORDS, ...AMOUNTS]
  const isPlain = [...new URLSearchParams(query).keys()].every((name) => mayAsk.includes(name))
  return (isPlain && code?.exec(place)?.[1]) || typed
}

/**
 * Returns a warning if `to` is still a payment code after `typedAddress`: then the code asks for something other than a
 * plain payment of this coin. Returns null for any other text.
 */
export const codeWarning = ({ sym, on }: Coin, to: string): string | null =>
  /^[a-z][a-z0-9]+:/i.test(to)
    ? `This code asks for something other than a plain payment in ${sym} on ${on}. Ask for an address on ${on}.`
    : null
