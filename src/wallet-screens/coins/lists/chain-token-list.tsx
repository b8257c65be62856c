/*
 * Shows the tokens of one chain inside the dialog of its main coin, as a summary that folds out.
 * `chainTokenRows` supplies the rows, which are split into known tokens and the rest, and each
 * group has its own button to show more. Pressing a token that has a coin dialog passes that
 * coin's id to `onOpen`. If there are no rows, a line tells a failed, partial, finished or running
 * reading apart.
 */
import { useState } from 'react'
import type { ChainToken } from '#chains/catalogue/chain-token.ts'
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { formatUsd } from '#common/texts/money.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { formatChainAmount, tokenCount } from '#ui/coins/coins-hub.ts'
import type { ChainHoldings } from '#ui/coins/use-chain-balances.ts'
import { Button } from '#ui/controls/button.tsx'
import { chainTokenRows, isPartlyRead, worthOf, worthOfTokens } from './chain-tokens.ts'
import styles from './lists.module.css'

/**
 * With seven known tokens, five are listed and a button offers "All 7". With five or fewer there
 * is no button.
 */
const SHOWN_FIRST = 5

interface ChainTokenListProps {
  data: ChainHoldings
  /**
   * The key of the token list in `data.tokens`. It is not always the id of the main coin, which is
   * why `coin` is passed as well.
   */
  chain: ChainToken['chain']
  /** The chain's main coin, whose dialog shows this list. */
  coin: ChainCoin
  onOpen: (coin: ChainId) => void
}

/**
 * Lists the tokens that the wallet holds on another chain. Tokens that the wallet can send have a dialog of their own.
 */
export function ChainTokenList({ data, chain, coin, onOpen }: ChainTokenListProps) {
  const [all, setAll] = useState(false)
  const [others, setOthers] = useState(false)
  // These rows already hold the corrected amount of USDC, so the list from `data.tokens` must not
  // be used directly.
  const rows = chainTokenRows(data, chain)
  const known = rows.filter((row) => row.known)
  // These stay out of the total and behind a button of their own, so a token sent by a stranger
  // cannot raise the sum.
  const unknown = rows.filter((row) => !row.known)
  const place = chain === 'hype' ? 'Hyperliquid' : coin.on

  // While there are no tokens, show a line of text in their place, so that nothing moves when they arrive.
  if (rows.length === 0) {
    // Before the first reading has ended, a missing list does not mean a failure. Without
    // `tokensRead`, the line could report an error while the tokens are still being read.
    const failed = data.tokensRead && data.tokens[chain] === null
    const isPart = data.tokens.partly?.includes(chain)
    return (
      <p className={styles.line}>
        {failed
          ? 'Its tokens could not be read just now.'
          : isPart
            ? 'Some of its tokens could not be read just now.'
            : data.tokensRead || data.accounts?.why
              ? `No other tokens on ${place}.`
              : 'Reading its tokens…'}
      </p>
    )
  }
  // The sum includes the main coin, not just its tokens: 2.5 USDC at 0.999 and one coin at $150
  // make $152.4975 before formatting. An unknown balance or price counts as 0, so the real worth
  // can be higher.
  const worth = worthOfTokens(known) + (worthOf(data, coin.id) ?? 0)
  return (
    <details className={styles.tokens}>
      <summary className={styles.line}>
        {known.length > 0 ? (
          <>
            <b>{formatUsd(worth)}</b> on {place} with {tokenCount(known.length)}
          </>
        ) : (
          `No priced tokens on ${place}`
        )}
        {isPartlyRead(data, chain, coin.id) && ' · not all could be read'}
      </summary>
      <TokenRows rows={all ? known : known.slice(0, SHOWN_FIRST)} onOpen={onOpen} />
      {known.length > SHOWN_FIRST && (
        <Button kind="quiet" aria-expanded={all} onClick={() => setAll(!all)}>
          {all ? 'Fewer' : `All ${known.length}`}
        </Button>
      )}
      {unknown.length > 0 && (
        <Button kind="quiet" aria-expanded={others} onClick={() => setOthers(!others)}>
          {others ? 'Hide' : `${unknown.length} ${unknown.length === 1 ? 'other' : 'others'} without a price`}
        </Button>
      )}
      {others && <TokenRows rows={unknown} onOpen={onOpen} />}
      {rows.some(({ exchange, open }) => exchange && !open) && (
        <p className="quiet">
          Tokens on Hyperliquid's exchange other than USDC are moved to HyperEVM in Hyperliquid's own app before they
          can be sent from here.
        </p>
      )}
      {known.some(({ exchange, open }) => !exchange && !open) && (
        <p className="quiet">
          You can only send USDC from here. {chain === 'sol' ? 'Phantom' : 'MetaMask'} sends the others: it opens the
          same address from the same recovery phrase.
        </p>
      )}
    </details>
  )
}

/**
 * Draws the rows for both groups. A token without `open` has no dialog, so its button is disabled
 * and shows the token's name as its title. The dollars are left out if `usd` is null, so that an
 * unknown price does not look like zero.
 */
function TokenRows({ rows, onOpen }: { rows: readonly ChainToken[]; onOpen: (coin: ChainId) => void }) {
  return (
    <ul className={styles.rows}>
      {rows.map(({ id, icon, known, sym, name, amount, usd, open, exchange }) => (
        <li key={id}>
          <button
            type="button"
            title={open ? `${sym}: receive, send` : name}
            disabled={!open}
            onClick={() => open && onOpen(open)}
          >
            {/* Only show pictures of known tokens. Anybody can send the wallet a token whose picture is on their own
                server, and would learn who looks at it. */}
            <CoinMark src={known ? icon : null} letter={sym} size={22} />
            <span>
              <b>{sym}</b>
              <small>{exchange ? "on Hyperliquid's exchange" : name}</small>
            </span>
            <span>
              {formatChainAmount(amount)}
              {usd !== null && <small>{formatUsd(usd)}</small>}
            </span>
          </button>
        </li>
      ))}
    </ul>
  )
}
