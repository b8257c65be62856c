// The heading of an asset's dialog: what the asset is called, and how much of it the wallet holds.
import { borrowedLine } from '#chains/catalogue/borrowed-name.ts'
import { chainAccountAddress, chainById } from '#chains/catalogue/coins.ts'
import { MNEE_ICON_OUTPOINT } from '#chains/catalogue/mnee-amounts.ts'
import { explorerAddressUrl } from '#common/addresses/explorer-pages.ts'
import { timeOrDay } from '#common/texts/ages.ts'
import { formatBsv, formatUsd } from '#common/texts/money.ts'
import type { AssetRef } from '#common/types/coins.ts'
import { picUrl, quietPicture } from '#people/pictures/references.ts'
import { formatChainAmount, type Holdings, tokenAmountText } from '#ui/coins/coins-hub.ts'
import { useRead } from '#ui/use-read.ts'
import { worthOf } from '../lists/chain-tokens.ts'

interface AssetHeading {
  picture: string | null
  letter: string
  name: string
  sub: string
  amount: string
  /** What the user's holding is worth in dollars; null while that is unknown. */
  worth: string | null
}

const mneeAmount = new Intl.NumberFormat('en-US', { maximumFractionDigits: 5 })

/**
 * Computes the heading from what has been read so far, without reading anything itself. In the
 * amount, "…" means not known yet, and "—" means that a chain's balance was read as null.
 */
export function assetHeading(holdings: Holdings, asset: AssetRef): AssetHeading {
  const { state, total, rate, mnee, rows, rowsError, chains } = holdings
  // The rate is in satoshis per dollar, so 5,000,000 satoshis at 2,217,294 are about 2.255
  // dollars. A rate of 0 means that it is unknown, and the check also prevents a division by zero.
  const inDollars = (satoshis: number) => (rate > 0 ? formatUsd(satoshis / rate) : null)
  switch (asset.kind) {
    case 'bsv':
      // Before the first refresh the total says nothing yet, so neither it nor its worth is shown
      // as a real zero.
      return {
        picture: './brand/bsv-icon.svg',
        letter: 'B',
        name: 'Bitcoin SV',
        sub: 'BSV',
        amount: state.lastRefresh ? `${formatBsv(total)} BSV` : '…',
        worth: state.lastRefresh ? inDollars(total) : null,
      }
    case 'mnee':
      // One MNEE counts as one dollar, so the worth needs no rate and shows even when the rate is
      // unknown.
      return {
        picture: picUrl(MNEE_ICON_OUTPOINT),
        letter: '$',
        name: 'MNEE',
        sub: 'dollars on BSV',
        amount: mnee ? `${mneeAmount.format(mnee.dollars)} MNEE` : '…',
        worth: mnee && formatUsd(mnee.dollars),
      }
    case 'token': {
      // Without a row, because the list is unread or the token isn't held, control passes on to
      // the heading made from `asset` below.
      const row = rows?.find(({ id }) => id === asset.id)
      if (row) {
        const borrowed = borrowedLine(row)
        // `from` marks a row of an earlier reading, and its age is then more important than its
        // name. It is in milliseconds, and `timeOrDay` gets seconds. A current row without a name
        // shows its protocol: "bsv-21" becomes "BSV-21".
        const about =
          row.from === undefined ? row.name || row.protocol.toUpperCase() : `as of ${timeOrDay(row.from / 1_000)}`
        // A borrowed name costs the token its picture and letter, so that it can't pass for the
        // asset whose name it uses. The warning replaces the usual line below the name.
        return {
          picture: borrowed ? null : quietPicture(picUrl(row.icon)),
          letter: borrowed ? '?' : row.sym || '?',
          name: `$${row.sym}`,
          sub: borrowed ?? about,
          amount: `${tokenAmountText(row)} ${row.sym}`,
          worth: typeof row.valueSats === 'number' ? inDollars(row.valueSats) : null,
        }
      }
      const { sym, icon } = asset
      // Zero is claimed only if the list was read without an error. Otherwise the token may be
      // held after all, and "…" is shown. The symbol comes from whoever opened the dialog, and can
      // be missing.
      return {
        picture: quietPicture(picUrl(icon)),
        letter: sym || '?',
        name: sym ? `$${sym}` : 'A token',
        sub: 'BSV-21',
        amount: rows && !rowsError ? (sym ? `0 ${sym}` : '0') : '…',
        worth: null,
      }
    }
    case 'chain': {
      // The defaults also cover an id that the catalogue doesn't know: its heading then shows the
      // id as the name and "?" as the letter. As `on` falls back to `name`, such a coin gets no
      // "on …" in its line.
      const { logo = null, letter = '?', name = asset.chain, sym = '', on = name } = chainById(asset.chain) ?? {}
      const balance = chains.balances?.[asset.chain]
      const worth = worthOf(chains, asset.chain)
      // The balance is text, so "0" is truthy and shows as a zero amount. Null gives "—", and
      // undefined gives "…".
      return {
        picture: logo,
        letter,
        name,
        sub: on === name ? sym : `${sym} on ${on}`,
        amount: balance ? `${formatChainAmount(balance)} ${sym}` : balance === null ? '—' : '…',
        worth: worth === null ? null : formatUsd(worth),
      }
    }
  }
}

/** Returns the explorer's page for the address at which the wallet receives the asset; null if that is not known. */
export function useActivityUrl({ active, chains }: Holdings, asset: AssetRef): string | null {
  // Called before the returns below, because React needs the same hooks in the same order on each
  // render. For other assets the key is null.
  const bsv = useRead(asset.kind === 'bsv' ? 'address' : null, () => window.quenrix.wallet.receiveAddress())
  if (asset.kind === 'bsv') return bsv.data ? explorerAddressUrl(bsv.data.address) : null
  // Tokens and MNEE are received at the active identity's address, unlike BSV, which has a receive
  // address of its own.
  if (asset.kind !== 'chain') return active ? explorerAddressUrl(active.identityAddress) : null
  const address = chainAccountAddress(chains.accounts, asset.chain)
  return (address && chainById(asset.chain)?.address(address)) || null
}

/**
 * Returns the name of an explorer's site: "https://www.solscan.io/account/…" → "solscan.io". For a text that is not a
 * URL, returns "an explorer".
 */
export function explorerHostOf(url: string): string {
  // `new URL` throws for a text that isn't a URL, and this name ends up in a button's title, where
  // an error would break the dialog.
  try {
    return new URL(url).hostname.replace(/^www\./, '')
  } catch {
    return 'an explorer'
  }
}
