// Turns what the wallet holds, from BSV to tokens, into rows of one shape.
import { CHAIN_COINS, type ChainCoin } from '#chains/catalogue/coins.ts'
import { MNEE_ICON_OUTPOINT, MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { timeOrDay } from '#common/texts/ages.ts'
import { formatBsv, formatUsd } from '#common/texts/money.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { AssetRef, HeldToken } from '#common/types/coins.ts'
import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { isBorrowedName } from '#pieces/coins/borrowed-name.ts'
import { formatChainAmount, heldUnits, tokenCount, tokenListKeyOf } from '#ui/coins/coins-hub.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'
import { isPartlyRead, knownTokens, worthOf, worthOfTokens } from '../coins/lists/chain-tokens.ts'

export interface Holding {
  key: string
  asset: AssetRef
  /** What the user can do with it: "BSV: receive, send, swap". */
  tip: string
  src: string | null | undefined
  letter: string
  name: string
  line: string
  /** The large text: what the holding is worth, or its amount while nobody knows its worth. */
  large: string
  small: string
  /** What the holding is worth in dollars; null while nobody knows. */
  usd: number | null
  /** Whether the wallet holds any of it; null while that is not known. */
  isHeld: boolean | null
  /** Set if there may be more, because part of it has not been read yet or could not be. */
  unread?: 'waiting' | 'failed' | undefined
}

/** The texts of a row: the worth with the amount below it, or only the amount if the worth is unknown. */
const sum = (amount: string, usd: number | null, unit = '') =>
  usd === null ? { usd, large: amount, small: unit } : { usd, large: formatUsd(usd), small: amount }

/** `rate`: satoshis for a dollar; 0 while unknown. */
const worthIn = (satoshis: number, rate: number): number | null => (rate > 0 ? satoshis / rate : null)

export const bsvHolding = (total: number | null, rate: number): Holding => ({
  key: 'bsv',
  asset: { kind: 'bsv' },
  tip: 'BSV: receive, send, swap',
  src: './brand/bsv-icon.svg',
  letter: 'B',
  name: 'Bitcoin SV',
  line: 'BSV',
  ...(total === null ? { usd: null, large: '…', small: '' } : sum(formatBsv(total), worthIn(total, rate))),
  isHeld: true,
})

export const mneeHolding = (mnee: { dollars: number } | null, error?: string | null): Holding => ({
  key: 'mnee',
  asset: { kind: 'mnee' },
  tip: 'MNEE: receive, send',
  src: picUrl(MNEE_ICON_OUTPOINT),
  letter: '$',
  name: 'MNEE',
  line: 'dollars on BSV',
  large: mnee ? formatUsd(mnee.dollars) : '…',
  small: 'MNEE',
  usd: mnee?.dollars ?? null,
  isHeld: mnee && mnee.dollars > 0,
  unread: mnee ? undefined : error ? 'failed' : 'waiting',
})

const OWN_COINS = CHAIN_COINS.filter(({ inside }) => !inside)

/** The coins of the other chains; none if the shown wallets have no addresses there. */
export const chainHoldings = (data: ChainHoldings): Holding[] =>
  data.accounts?.sol && !data.areElsewhere ? OWN_COINS.map((coin) => chainHolding(coin, data)) : []

function chainHolding({ id, logo, letter, name, sym, on }: ChainCoin, data: ChainHoldings): Holding {
  const balance = data.balances?.[id]
  const list = tokenListKeyOf(id)
  const known = knownTokens(data, list)
  const tokens = known.length
  const isPart = isPartlyRead(data, list, id)
  const line = `${sym}${on === name ? '' : ` on ${on}`}${tokens > 0 ? ` · ${tokenCount(tokens)}` : ''}`
  const worth = worthOf(data, id)
  const isWaiting = balance === undefined || (list !== null && !data.tokensRead)
  const unread = isPart ? 'failed' : isWaiting ? 'waiting' : undefined
  return {
    key: id,
    asset: { kind: 'chain', chain: id },
    tip: `${name}: receive, send, swap${tokens > 0 ? ', and its tokens' : ''}`,
    src: logo,
    letter,
    name,
    line: isPart && balance !== null ? `${sym} · not all tokens read` : line,
    ...sum(
      balance === null ? '—' : formatChainAmount(balance),
      // The worth includes the tokens that the row mentions.
      worth === null ? null : worth + worthOfTokens(known),
      sym,
    ),
    // Don't call a holding empty if it was not read.
    isHeld: tokens > 0 || Number(balance) > 0 || (unread ? null : false),
    unread,
  }
}

/**
 * The rows of the tokens, by their worth; tokens of unknown worth come last. MNEE is left out, since it has a row of
 * its own.
 */
export const tokenHoldings = (rows: readonly HeldToken[], rate: number): Holding[] =>
  rows
    .filter(({ id }) => id !== MNEE_TOKEN_ID)
    .sort((a, b) => (b.valueSats ?? -1) - (a.valueSats ?? -1))
    .map((row) => {
      const { id, sym, icon, protocol, dec, valueSats, from } = row
      const borrowed = isBorrowedName(sym)
      return {
        key: id,
        asset: { kind: 'token', id },
        tip: `$${sym}: receive, send, swap`,
        src: borrowed ? null : quietPicture(picUrl(icon)),
        letter: borrowed ? '?' : sym,
        name: `$${sym}`,
        line: borrowed
          ? `Somebody's token, ${shortMiddle(id, 6, 4)}`
          : from === undefined
            ? protocol.toUpperCase()
            : `as of ${timeOrDay(from / 1_000)}`,
        ...sum(formatTokenAmount(heldUnits(row), dec), valueSats ? worthIn(valueSats, rate) : null),
        isHeld: heldUnits(row) > 0n,
      }
    })
