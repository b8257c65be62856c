// Turns BSV, MNEE, other coins and tokens into rows for the list on the home screen.

import { borrowedLine } from '#chains/catalogue/borrowed-name.ts'
import { CHAIN_COINS, type ChainCoin } from '#chains/catalogue/coins.ts'
import { MNEE_ICON_OUTPOINT, MNEE_TOKEN_ID } from '#chains/catalogue/mnee-amounts.ts'
import { timeOrDay } from '#common/texts/ages.ts'
import { formatBsv, formatUsd } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { AssetRef, HeldToken } from '#common/types/coins.ts'
import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { formatChainAmount, heldUnits, tokenCount, tokenListKeyOf } from '#ui/coins/coins-hub.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'
import { isPartlyRead, knownTokens, worthOf, worthOfTokens } from '../coins/lists/chain-tokens.ts'

export interface Holding {
  key: string
  asset: AssetRef
  /** What the user can do after a press: "BSV: receive, send, swap". */
  tip: string
  src: string | null | undefined
  letter: string
  name: string
  line: string
  /** The row's large text: what the holding is worth, or the amount if that is unknown. */
  large: string
  small: string
  /** What the holding is worth in dollars; null if unknown. */
  usd: number | null
  /** Whether the wallet holds any of it; null if unknown. Always true for BSV, which is never folded away. */
  isHeld: boolean | null
  /** Set if the wallet may hold more, because a part was not read yet ("waiting") or could not be read ("failed"). */
  unread?: 'waiting' | 'failed' | undefined
}

/** The texts of a row: the worth with the amount below it, or only the amount if the worth is unknown. */
const sum = (amount: string, usd: number | null, unit = '') =>
  usd === null ? { usd, large: amount, small: unit } : { usd, large: formatUsd(usd), small: amount }

/** What satoshis are worth in dollars; null if unknown. `rate`: satoshis for a dollar, 0 if unknown. */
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

/**
 * The coins of other chains, and how much the active identity holds of each. Empty if its wallet is not shown or has no
 * addresses there, and while those addresses are being read.
 */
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
      // The tokens on this chain count, too.
      worth === null ? null : worth + worthOfTokens(known),
      sym,
    ),
    // If something was not read, the wallet may hold this coin after all.
    isHeld: tokens > 0 || Number(balance) > 0 || (unread ? null : false),
    unread,
  }
}

/** The tokens on BSV, the most valuable first. Leaves out MNEE, which has a row of its own. */
export const tokenHoldings = (rows: readonly HeldToken[], rate: number): Holding[] =>
  rows
    .filter(({ id }) => id !== MNEE_TOKEN_ID)
    .sort((a, b) => (b.valueSats ?? -1) - (a.valueSats ?? -1))
    .map((row) => {
      const { id, sym, icon, protocol, dec, valueSats, from } = row
      const borrowed = borrowedLine(row)
      return {
        key: id,
        asset: { kind: 'token', id },
        tip: `$${sym}: receive, send, swap`,
        src: borrowed ? null : quietPicture(picUrl(icon)),
        letter: borrowed ? '?' : sym,
        name: `$${sym}`,
        line: borrowed ?? (from === undefined ? protocol.toUpperCase() : `as of ${timeOrDay(from / 1_000)}`),
        ...sum(formatTokenAmount(heldUnits(row), dec), valueSats ? worthIn(valueSats, rate) : null),
        isHeld: heldUnits(row) > 0n,
      }
    })
