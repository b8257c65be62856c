import { useState } from 'react'
import type { LaunchPool } from '#chains/swap/offers.ts'
import { type ZortaSwapQuote, zortaSwapQuote } from '#chains/swap/swap.ts'
import { ZORTA_ASSET_OF_CHAIN, ZORTA_DECIMALS, type ZortaAsset } from '#chains/swap/zorta.ts'
import { pause } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { wholeUnits } from '#common/texts/token-amount.ts'
import { amountIn, amountText, plainAmount, tokens } from '#common/texts/typed-amount.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { exactChainAmount, formatChainAmount } from '#ui/coins/coins-hub.ts'
import { SwapAmount } from '#ui/coins/swap-amount.tsx'
import boxes from '#ui/coins/swap-box.module.css'
import { SwapBox } from '#ui/coins/swap-box.tsx'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Icon } from '#ui/icon.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import styles from './swap.module.css'
import { ZORTA_SWAP_STEPS } from './swap-under-way.tsx'
import type { ZortaSwapPanelProps } from './zorta-swap-panel.tsx'

/** How long to wait after the last typed letter before asking for a price, and how often to ask again. */
const TYPING_MS = 450
const PRICE_MS = 30_000
/** The user can type at most this many decimal places, even if the coin has more. */
const PLACES_MAX = 9

export interface TypedSwap {
  /** true for a swap from the coin to BSV, false for one from BSV to the coin. */
  toBsv: boolean
  amount: string
}

interface SwapFormProps extends ZortaSwapPanelProps {
  typed: TypedSwap
  onTyped: (typed: TypedSwap) => void
  error: string | null
  pools: readonly LaunchPool[]
  onSwap: (choice: { quote: ZortaSwapQuote; accepted: boolean }) => void
}

/** The form for a new swap, with its price and terms. */
export function SwapForm(props: SwapFormProps) {
  const { coin, balance, bsvSats, rate, usd, typed, busy, error, pools, onTyped, onSwap } = props
  const { toBsv } = typed
  /** The price impact in percent that the user has accepted: "2.31". */
  const [agreed, setAgreed] = useState<string | null>(null)
  const asset = ZORTA_ASSET_OF_CHAIN[coin.id]
  const [paid, got]: [ZortaAsset, ZortaAsset] = toBsv ? [asset, 'BSV'] : ['BSV', asset]
  const unit = tokens(paid, Math.min(ZORTA_DECIMALS[paid], PLACES_MAX))
  const units = amountIn(typed.amount, unit)
  const amount = plainAmount(units, unit)
  const isValid = units > 0n

  const asked = useRead(
    isValid ? { paid, got, amount } : null,
    async (wanted, signal) => {
      await pause(TYPING_MS, signal)
      return zortaSwapQuote(wanted.paid, wanted.got, wanted.amount)
    },
    // After a swap has failed, ask for a new price: the old one may have been the reason.
    { every: PRICE_MS, version: error ?? '' },
  )
  const quote = asked.data
  const isAsking = isValid && asked.state === 'loading'
  const needsAcceptance = quote?.needsAcceptance === true
  const impact = quote?.impactPct?.toFixed(2) ?? '?'
  const accepted = needsAcceptance && agreed === impact

  const { look, asking } = useSecondLook()
  const short = isValid ? shortfall(props, amount) : null

  const edit = (change: TypedSwap) => {
    onTyped(change)
    setAgreed(null)
  }

  const held = () => {
    if (toBsv) return balance === null ? '' : `You hold ${exactChainAmount(balance)} ${coin.sym}.`
    return `${formatBsv(bsvSats)} BSV ready to spend.`
  }
  /** What an amount is worth: "About $10.00." */
  const worthOf = (side: ZortaAsset, amount: string) => {
    const one = side !== 'BSV' ? usd : rate > 0 ? SATS_PER_BSV / rate : undefined
    return one && `About ${formatUsd(Number(amount) * one)}.`
  }
  const dealOf = ({ guaranteed, receive }: ZortaSwapQuote) =>
    `Swap ${amountText(units, unit)} for ${guaranteed ? 'at least' : 'about'} ${formatChainAmount(receive)} ${got}`
  const mark = (side: ZortaAsset) => (
    <>
      {side === 'BSV' ? (
        <CoinMark src="./brand/bsv-icon.svg" letter="B" />
      ) : (
        <CoinMark src={coin.logo} letter={coin.letter} />
      )}
      {side}
    </>
  )

  return (
    <div className={boxes.panel}>
      <SwapAmount
        title="You pay"
        mark={mark(paid)}
        note={[isValid && worthOf(paid, amount), held()].filter(Boolean).join(' ')}
        label={`${paid} to pay`}
        unit={unit}
        placeholder="0.0"
        disabled={busy}
        value={typed.amount}
        onChange={(text) => edit({ toBsv, amount: text })}
      />
      <IconButton
        label="Swap the other way"
        className={boxes.flip}
        disabled={busy}
        onClick={() => edit({ toBsv: !toBsv, amount: '' })}
      >
        <Icon name="turn" size={18} />
      </IconButton>
      <SwapBox title="You get" mark={mark(got)} note={quote && worthOf(got, quote.receive)}>
        <output aria-label={`${got} to get`} className={boxes.gets}>
          {isAsking ? '…' : quote ? gotText(quote) : '0'}
        </output>
      </SwapBox>
      <p role="status" className={styles.terms}>
        {isAsking
          ? 'Asking Zorta for a price…'
          : quote
            ? termsOf(quote, coin)
            : 'Zorta swaps it through its pool. One side is always BSV.'}
      </p>
      <ErrorLine text={error ?? short ?? (isValid ? asked.error : null)} />
      {busy ? (
        <StepLoader text="Starting the swap with Zorta…" steps={ZORTA_SWAP_STEPS} at={0} />
      ) : (
        <Button
          kind="main"
          wide
          disabled={!quote || short !== null || (needsAcceptance && !accepted)}
          onClick={() =>
            quote &&
            look({
              satoshis: worthInSats(props, quote),
              question: `${dealOf(quote)}?`,
              yes: 'Swap now',
              go: () => onSwap({ quote, accepted }),
            })
          }
        >
          {quote ? dealOf(quote) : isAsking ? 'Getting a price…' : 'Swap'}
        </Button>
      )}
      {/* Keep this box below the button. It appears together with the price, and must not appear where the user is
          about to press. */}
      {needsAcceptance && (
        <Check
          label={`I accept a price impact of ${impact}%`}
          checked={accepted}
          disabled={busy}
          onChange={(on) => setAgreed(on ? impact : null)}
        />
      )}
      {asking}
      <p className="quiet">
        {toBsv &&
          pools.length > 0 &&
          `Into a Quenrix coin (${pools.map(({ symbol }) => `$${symbol}`).join(', ')})? Swap into BSV here, then buy it with the BSV. `}
        Run by our partner Zorta ({new URL(hosts.swapPartner).host}). Your wallet pays {toBsv ? coin.on : 'BSV'}'s fee;
        Zorta's price is in the quote.
      </p>
    </div>
  )
}

/**
 * What a swap is worth in satoshis. For a swap to BSV, takes the dearer side: a partner who gives too little for the
 * coin must not make the swap look small. Returns null for such a swap if the price of the coin or of BSV is unknown.
 */
function worthInSats({ rate, usd = 0 }: SwapFormProps, { from, amount, receive }: ZortaSwapQuote): number | null {
  if (from === 'BSV') return Number(wholeUnits(amount, 8))
  const paid = Number(amount) * usd * rate
  return paid > 0 ? Math.max(paid, Number(wholeUnits(receive, 8))) : null
}

/** Why the wallet can't pay this amount; null if it can, or if the balance is unknown. */
function shortfall({ coin, balance, bsvSats, typed: { toBsv } }: SwapFormProps, amount: string): string | null {
  if (!toBsv) {
    const left = bsvSats - Number(wholeUnits(amount, 8))
    if (left < 0) return `That is more than the ${formatBsv(bsvSats)} BSV you have ready to spend.`
    return left === 0 ? "Swap a little less: the network's fee comes out of your BSV, too." : null
  }
  if (balance === null || Number(amount) < Number(balance)) return null
  if (Number(amount) === Number(balance))
    return `Swap a little less: ${coin.on}'s fee comes out of your ${coin.sym}, too.`
  return Number(balance) > 0
    ? `That is more than the ${exactChainAmount(balance)} ${coin.sym} you hold.`
    : `You hold no ${coin.sym} to swap. Receive some first, or swap the other way.`
}

const gotText = ({ guaranteed, receive }: ZortaSwapQuote): string =>
  `${guaranteed ? '≥' : '≈'} ${formatChainAmount(receive)}`

/** The terms of a quote, for the user. Says "at least" only if the price is guaranteed. */
function termsOf(quote: ZortaSwapQuote, { on }: { on: string }): string {
  const { from, to, receive, guaranteed, impactPct, needsAcceptance } = quote
  const where = to === 'BSV' ? "an address of this wallet's own" : `this wallet's ${on} address`
  const comes = guaranteed
    ? `At least ${receive} ${to}, guaranteed by Zorta, to ${where}.`
    : `About ${receive} ${to}, priced when your ${from} reaches Zorta, to ${where}.`
  const impact =
    impactPct === null ? '' : ` Price impact ${impactPct.toFixed(2)}%${needsAcceptance ? ': accept it below' : ''}.`
  return `${comes}${impact} If the price moves too far first, Zorta sends your ${from} back.`
}
