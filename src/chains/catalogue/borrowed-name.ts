// Recognises tokens that have the name of a well-known coin. Anyone can give their own token such a name.
import { shortMiddle } from '#common/texts/short-text.ts'
import { CHAIN_COINS } from './coins.ts'

const KNOWN_NAMES: ReadonlySet<string> = new Set(
  ['BSV', 'BITCOIN', 'BITCOINSV', 'BTC', 'MNEE', 'USD', 'USDC', 'USDT'].concat(
    CHAIN_COINS.flatMap(({ sym, name }) => [sym.toUpperCase(), name.toUpperCase()]),
  ),
)

/** Greek and Cyrillic capitals and digits, each with the Latin letter that it looks like. */
const LOOKS_LIKE = new Map(
  [
    ['ΑΒΕΖΗΙΚΜΝΟΡΤΥΧ', 'ABEZHIKMNOPTYX'],
    ['АВЕЅІЈКМНОРСТУХԌ015', 'ABESIJKMHOPCTYXGOIS'],
  ].flatMap(([signs = '', letters = '']) => [...signs].map((sign, at) => [sign, letters.charAt(at)] as const)),
)

/** Whether a token's symbol reads like the name of a coin that everybody knows. */
export const isBorrowedName = (sym: string): boolean =>
  KNOWN_NAMES.has(
    sym
      .normalize('NFKC')
      .toUpperCase()
      .replace(/[^\p{L}\p{N}]/gu, '')
      .replace(/./gu, (sign) => LOOKS_LIKE.get(sign) ?? sign),
  )

/** What to say beside a token with the name of a well-known coin; null for any other token. */
export const borrowedLine = ({ id, sym }: { id: string; sym: string }): string | null =>
  isBorrowedName(sym) ? `Somebody's token, ${shortMiddle(id, 6, 4)}` : null

/** The warning for somebody who is about to pay for a token with the name of a well-known coin. */
export const borrowedNote = (sym: string): string =>
  `Somebody made this coin and called it $${sym}. It is not the one that everybody knows by that name.`
