/*
 * Draws the selling half of the token swap: how many tokens to list and the BSV to ask for them.
 * From the first offer on the market it works out a price for the same number of tokens, which one
 * click puts into the price field. It lists nothing itself: both texts belong to the parent and
 * change through onSell and onAsk. The notes warn about a low price or too large an amount, but do
 * not block either.
 */
import { bsvDecimalText } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { amountIn, BSV, tokens } from '#common/texts/typed-amount.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { SwapAmount } from '#ui/coins/swap-amount.tsx'
import type { SideProps } from './buy-side.tsx'
import { pricePerToken } from './listing-buy.ts'
import styles from './swap.module.css'
import { usdAboutText } from './texts.ts'
import { TokenMark } from './token-mark.tsx'

interface SellSideProps extends SideProps {
  sell: string
  onSell: (text: string) => void
  /** The amount to sell, in the token's smallest unit. 0 if the user has not typed a valid amount. */
  amount: bigint
  /**
   * The price for the whole amount in BSV, as typed, not a price for each token.
   */
  ask: string
  onAsk: (text: string) => void
}

/** The form to sell a token. The user sets a price, and the token is listed on the market until somebody buys it. */
export function SellSide({ token, rate, busy, picks, flip, sell, onSell, amount, ask, onAsk }: SellSideProps) {
  // Without a held token both fields are disabled, and the amount field falls back to a plain unit
  // with no decimals.
  const { held, offers, dec } = token
  // Offers that are missing or empty leave this undefined, and then no price is suggested.
  const [cheapest] = offers ?? []
  // Scales the offer's price per whole token to the amount for sale. An offer of 10 tokens for
  // 5,000 sats makes 500 each, so 250 units with dec 2 are 2.5 tokens and give 1,250 sats. The
  // warning then appears for an ask below 625. A tiny amount can round to 0, which is why the note
  // also checks for more than 0.
  const suggested = cheapest && amount > 0n ? Math.round(pricePerToken(cheapest) * (Number(amount) / 10 ** dec)) : null
  // An empty price must not set off the warning about a low one, so the notes check that this is
  // above 0 first.
  const askSats = Number(amountIn(ask, BSV))
  return (
    <>
      <SwapAmount
        title="You pay"
        mark={held ? <TokenMark token={token} /> : 'Pick a token'}
        note={held && <Held held={held} amount={amount} />}
        label="How many to sell"
        unit={held ? tokens(`$${held.sym}`, held.dec) : tokens('tokens', 0)}
        placeholder="0"
        value={sell}
        disabled={busy || !held}
        onChange={onSell}
      />
      {picks}
      {flip}
      <SwapAmount
        title="You get"
        mark={
          <>
            <CoinMark src="./brand/bsv-icon.svg" letter="B" /> BSV
          </>
        }
        note={
          <>
            {askSats > 0 && rate > 0 && `About ${usdAboutText(askSats, rate)}. `}
            Nobody buys tokens on BSV at once: this lists them for the price you ask, and they sell when someone buys
            them.
            {suggested !== null && suggested > 0 && (
              <>
                {` The cheapest listing asks ${bsvDecimalText(suggested)} BSV for as many. `}
                <button type="button" className={styles.link} onClick={() => onAsk(bsvDecimalText(suggested))}>
                  Ask that
                </button>
                {askSats > 0 && askSats < suggested / 2 && (
                  <b className={styles.warn}>
                    {' '}
                    You are asking less than half of that: the first person to see it takes them.
                  </b>
                )}
              </>
            )}
            {held?.quenrix && ' A Quenrix coin also sells back to its pot at once: in Manage tokens.'}
          </>
        }
        label="BSV to ask for them"
        unit={BSV}
        placeholder="your price"
        value={ask}
        disabled={busy || !held}
        onChange={onAsk}
      />
    </>
  )
}

/**
 * Compares in the smallest unit and counts just the confirmed amount, so pending tokens do not
 * help. With 1000 confirmed, 1000 gives no warning and 1001 does.
 */
const Held = ({ held, amount }: { held: NonNullable<SideProps['token']['held']>; amount: bigint }) => (
  <>
    You hold {formatTokenAmount(held.confirmed, held.dec)} ${held.sym}
    {amount > BigInt(held.confirmed) && <b className={styles.warn}> · more than you hold</b>}
  </>
)
