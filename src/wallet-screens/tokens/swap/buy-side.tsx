/*
 * Draws the buying half of the token swap: the BSV to pay, the token to get, and a note on the
 * market beneath it. planFor turns the token's offers and a budget into a ListingPlan; BuySide
 * gets such a plan as a prop and shows its amount, and Market puts it into words. The typed text
 * belongs to the parent, so typing and the "Pay that" button both go through onPay. While busy is
 * set, the fields are locked.
 */
import type { ReactNode } from 'react'
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { bsvDecimalText, formatBsv } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { BSV } from '#common/texts/typed-amount.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { SwapAmount } from '#ui/coins/swap-amount.tsx'
import boxes from '#ui/coins/swap-box.module.css'
import { SwapBox } from '#ui/coins/swap-box.tsx'
import { type ListingPlan, planListingBuy } from './listing-buy.ts'
import styles from './swap.module.css'
import { usdAboutText } from './texts.ts'
import { TokenMark } from './token-mark.tsx'
import type { SwapToken } from './use-swap-token.ts'

/**
 * What the buying and the selling form have in common.
 */
export interface SideProps {
  token: SwapToken
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  busy: boolean
  /**
   * Ready-made elements that each form puts in its own place. Here flip stands between the boxes
   * and picks after them; in SellSide picks comes first, as the token is chosen in the upper box
   * there.
   */
  picks: ReactNode
  flip: ReactNode
}

interface BuySideProps extends SideProps {
  /**
   * The text as typed, while paySats is the amount in satoshis that the notes work with.
   */
  pay: string
  /**
   * Also called with an amount that the user did not type, when the smallest listing's price is
   * taken over.
   */
  onPay: (text: string) => void
  paySats: number
  plan: ListingPlan
  /** Satoshis. */
  held: number
  /**
   * The buttons for other chains appear if this list has entries and onChain is set.
   */
  chains: readonly ChainCoin[]
  /** Opens the form to swap BSV with a coin of another chain. `amount` is the BSV that the user typed. */
  onChain?: (id: ChainId, amount: string) => void
}

/** The form to buy a token with BSV, from the cheapest offers on the market. */
export function BuySide(props: BuySideProps) {
  const { token, rate, busy, picks, flip, pay, onPay, paySats, plan, held, chains, onChain } = props
  // Is false without an amount or a price, and React shows nothing for false. Checking the rate
  // here avoids a sentence that ends before its dollar amount, since usdAboutText returns an empty
  // text for an unknown rate.
  const worth = paySats > 0 && rate > 0 && ` · you pay about ${usdAboutText(paySats, rate)}`
  return (
    <>
      <SwapAmount
        title="You pay"
        mark={
          <>
            <CoinMark src="./brand/bsv-icon.svg" letter="B" /> BSV
          </>
        }
        note={
          <>
            {formatBsv(held)} BSV ready to spend{worth}
          </>
        }
        label="BSV to pay"
        unit={BSV}
        placeholder="0.0"
        value={pay}
        disabled={busy}
        onChange={onPay}
      />
      {flip}
      <SwapBox
        title="You get"
        mark={token.typed === null && <TokenMark token={token} />}
        note={<Market token={token} rate={rate} plan={plan} paySats={paySats} onPay={onPay} />}
      >
        {token.typed !== null && (
          <input
            className={boxes.id}
            aria-label="The token's id"
            placeholder="the token's id: <txid>_<vout>"
            autoCapitalize="none"
            autoComplete="off"
            spellCheck={false}
            value={token.typed}
            disabled={busy}
            onChange={(event) => token.type(event.target.value)}
          />
        )}
        <output className={boxes.gets}>
          {plan.take.length > 0 ? `≈ ${formatTokenAmount(plan.amt, token.dec)}` : '0'}
        </output>
      </SwapBox>
      {picks}
      {chains.length > 0 && onChain && (
        <fieldset aria-label="Other chains, through Zorta" className={styles.picks} disabled={busy}>
          <p>Or another chain's coin, through Zorta:</p>
          {chains.map(({ id, sym, logo, letter }) => (
            <button key={id} type="button" onClick={() => onChain(id, pay)}>
              <CoinMark src={logo} letter={letter} size={20} />
              {sym}
            </button>
          ))}
        </fieldset>
      )}
    </>
  )
}

interface MarketProps extends Pick<BuySideProps, 'token' | 'rate' | 'plan' | 'paySats' | 'onPay'> {}

/**
 * Says what the user gets for the typed amount. If the amount buys nothing, names a listing that the user could buy, or
 * says why there is none.
 */
function Market({ token, rate, plan, paySats, onPay }: MarketProps) {
  // The order of the checks below matters: a valid id first, then offers that have arrived, then
  // at least one offer, and last what the budget can buy.
  const { isId, typed, offers, offersError, sym, dec } = token
  // A token picked from the list has typed null, and an empty field is falsy as well, so neither
  // is called a wrong id.
  if (!isId) return typed ? 'That is not a token id.' : null
  if (!offers) return 'Reading the market…'
  // The first offer is taken as the cheapest without sorting here, so this relies on the order in
  // which the offers arrive.
  const [cheapest] = offers
  // If the market could not be read, don't say that nobody is selling.
  if (!cheapest) return offersError ? null : `Nobody is selling ${sym ? `$${sym}` : 'that token'} right now.`
  if (plan.take.length > 0) {
    // The average price of a whole token over all chosen listings. For 3,000 sats and 150,000
    // units with dec 2, that is 1,500 tokens at 2 sats each. The conversion to Number may round
    // huge amounts, which is acceptable because the result is just displayed.
    const each = plan.sats / (Number(plan.amt) / 10 ** dec)
    // Empty while the rate is unknown, and then the brackets are left out too.
    const usd = usdAboutText(plan.sats, rate)
    return (
      `From ${plan.take.length} ${plan.take.length === 1 ? 'listing' : 'listings'} on the 1Sat market: ` +
      `${bsvDecimalText(plan.sats)} BSV${usd && ` (${usd})`}, about ` +
      `${each.toLocaleString('en-US', { maximumFractionDigits: 2 })} sats each, plus the network's fee.`
    )
  }
  // Here the typed amount is too small for any of the listings.
  if (paySats > 0) {
    // Looks for the lowest total price, which need not be the cheapest per token. Of 1,000 tokens
    // for 5,000 sats and 10 tokens for 100 sats, the first costs less per token, but the second is
    // what a small budget can reach.
    const least = bsvDecimalText(Math.min(...offers.map(({ price }) => price)))
    return (
      <>
        The smallest listing is {least} BSV.{' '}
        <button type="button" className={styles.link} onClick={() => onPay(least)}>
          Pay that
        </button>
      </>
    )
  }
  // Nothing has been typed yet, so the note names an offer as a guide. Its amount is formatted
  // with the listing's own decimals.
  const { amt, price } = cheapest
  return `The cheapest: ${formatTokenAmount(amt, cheapest.dec)} $${cheapest.sym || sym} for ${bsvDecimalText(price)} BSV.`
}

/**
 * Offers that have not arrived count as none, which gives an empty plan, and the form shows 0.
 */
export const planFor = ({ offers }: SwapToken, paySats: number): ListingPlan => planListingBuy(offers ?? [], paySats)
