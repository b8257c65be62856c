import { bsvDecimalText } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { keepAmount } from '#ui/coins/amount-text.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { SwapBox } from '#ui/coins/swap-box.tsx'
import type { SideProps } from './buy-side.tsx'
import { pricePerToken } from './listing-buy.ts'
import styles from './swap.module.css'
import { TokenMark } from './token-mark.tsx'

interface SellSideProps extends SideProps {
  sell: string
  onSell: (text: string) => void
  /** In the smallest unit; null when the text is no amount of the token. */
  amount: bigint | null
  ask: string
  onAsk: (text: string) => void
}

/** The token above, the price asked for it below: it waits on the market for a buyer. */
export function SellSide({ token, busy, picks, flip, sell, onSell, amount, ask, onAsk }: SellSideProps) {
  const { held, offers, dec } = token
  const [cheapest] = offers ?? []
  const suggested =
    cheapest && amount !== null ? Math.round(pricePerToken(cheapest) * (Number(amount) / 10 ** dec)) : null
  return (
    <>
      <SwapBox
        title="You pay"
        mark={held ? <TokenMark token={token} /> : 'Pick a token'}
        note={held && <Held {...{ held, sell, amount }} />}
      >
        <input
          aria-label="How many to sell"
          inputMode="decimal"
          autoComplete="off"
          placeholder="0"
          value={sell}
          disabled={busy || !held}
          onChange={(event) => onSell(event.target.value.replace(/[^\d.,]/g, ''))}
        />
      </SwapBox>
      {picks}
      {flip}
      <SwapBox
        title="You get"
        mark={
          <>
            <CoinMark src="./brand/bsv-icon.svg" letter="B" /> BSV
          </>
        }
        note={
          <>
            Nobody buys tokens on BSV at once: this lists them for the price you ask, and they sell when someone buys
            them.
            {suggested !== null && suggested > 0 && (
              <>
                {` The cheapest listing asks ${bsvDecimalText(suggested)} BSV for as many. `}
                <button type="button" className={styles.link} onClick={() => onAsk(bsvDecimalText(suggested))}>
                  Ask that
                </button>
              </>
            )}
            {held?.quenrix && ' A Quenrix coin also sells back to its pot at once: in Manage tokens.'}
          </>
        }
      >
        <input
          aria-label="BSV to ask for them"
          inputMode="decimal"
          autoComplete="off"
          placeholder="your price"
          value={ask}
          disabled={busy || !held}
          onChange={(event) => onAsk(keepAmount(event.target.value))}
        />
      </SwapBox>
    </>
  )
}

interface HeldProps {
  held: NonNullable<SideProps['token']['held']>
  sell: string
  amount: bigint | null
}

function Held({ held: { confirmed, dec, sym }, sell, amount }: HeldProps) {
  const places = dec > 0 ? `up to ${dec} decimal places` : 'whole tokens only'
  return (
    <>
      You hold {formatTokenAmount(confirmed, dec)} ${sym}
      {sell && amount === null && <b className={styles.warn}> · {places}</b>}
      {sell.includes(',') && amount !== null && <b> · selling {formatTokenAmount(amount, dec)}</b>}
      {amount !== null && amount > BigInt(confirmed) && <b className={styles.warn}> · more than you hold</b>}
    </>
  )
}
