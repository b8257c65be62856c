/*
 * Lets the user cover a payment's missing BSV with another coin. `PayWithAnotherCoin` first looks
 * for usable coins, then shows a dialog that goes from pick to review to going, and to failed on
 * an error. Prices are asked for only while picking; the chosen quote travels inside the phase, so
 * review shows the same quote that `getBsv` receives. An answer to the caller passes through
 * `done`, which lets only the first one out. Unmounting the dialog aborts the wait for the BSV,
 * but doesn't take back a coin that was already sent.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { chainById } from '#chains/catalogue/coins.ts'
import { type ZortaBsvQuote, zortaQuoteForBsv } from '#chains/swap/checkout.ts'
import { within } from '#common/clock.ts'
import { cleanErrorText } from '#common/errors.ts'
import { formatBsv, formatUsd } from '#common/texts/money.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Dialog } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import { COVER_STEPS, getBsv } from './get-bsv.ts'
import { type CoverCoin, type CoverOffer, canPay, coverTarget, dollarTarget, readOffer } from './offer.ts'
import styles from './pay-with-another-coin.module.css'

/**
 * The keys double as the dollar amounts. Object keys are strings at run time, so the chosen one
 * goes through `Number` before it reaches `dollarTarget`.
 */
const COVER_DOLLARS = { 1: '$1', 5: '$5', 10: '$10' } as const

interface CoverProps {
  /** How many satoshis the payment lacks; null if that is unknown. */
  need: number | null
  /** What the user is paying for, as text: "this payment". */
  what: string
  /** Called once at the end. `covered` says whether the missing BSV arrived. */
  onDone: (covered: boolean) => void
}

/** How long to look for coins that can help. The user sees nothing in the meantime, and their payment waits. */
const OFFER_MS = 15_000

/** Lets the user buy missing BSV with another coin. Shows nothing until such a coin is found. */
export function PayWithAnotherCoin({ need, what, onDone }: CoverProps) {
  const [offer, setOffer] = useState<CoverOffer>()
  // Close can answer false while a purchase is still running, and that purchase may then finish
  // and answer true. The ref drops the second answer, and needs no render to take effect.
  const answered = useRef(false)
  const done = (covered: boolean) => {
    if (!answered.current) onDone(covered)
    answered.current = true
  }
  // `done` is a new function on each render. As a dependency of the effect below, it would start
  // the search again each time.
  const refuse = useEffectEvent(() => done(false))

  useEffect(() => {
    let shown = true
    // Running out of time gives null, just like finding no coins, so both end in `refuse`.
    within(OFFER_MS, readOffer(need), null).then((read) => {
      if (!shown) return
      if (read) setOffer(read)
      else refuse()
    })
    return () => {
      shown = false
    }
  }, [need])

  return offer && <CoverDialog need={need} what={what} offer={offer} onDone={done} />
}

/** The price in one coin, or why there is none. */
type Priced = { quote: ZortaBsvQuote } | { why: string }

/**
 * `going` never leads back to `pick`: after an error the user can only close, and a new try starts
 * with a new offer.
 */
type Phase =
  | { at: 'pick' }
  | { at: 'review'; coin: CoverCoin; quote: ZortaBsvQuote }
  | { at: 'going'; step: number; text: string }
  | { at: 'failed'; why: string }

/**
 * Asks how much `target` satoshis cost in each coin. Asks again if the target changes, or if the user comes back to
 * choose another coin.
 */
function usePrices(
  target: number | null,
  coins: readonly CoverCoin[],
  asking: boolean,
): Partial<Record<string, Priced>> {
  const [prices, setPrices] = useState<Partial<Record<string, Priced>>>({})
  useEffect(() => {
    // While the user reviews, the old prices stay but nothing new is asked. Coming back to `pick`
    // turns `asking` on again and fetches fresh ones.
    if (!target || !asking) return
    let wanted = true
    // Without this, a row could still be pressed with the quote for the previous target, say $1
    // after switching to $5.
    setPrices({})
    for (const { chain, asset } of coins) {
      const keep = (priced: Priced) => {
        // Quotes arrive in any order, so each is merged into the latest state. Spreading `prices`
        // from this render instead would erase the other coins' answers.
        if (wanted) setPrices((known) => ({ ...known, [chain]: priced }))
      }
      zortaQuoteForBsv(target, asset).then(
        (quote) => keep({ quote }),
        (error) => keep({ why: cleanErrorText(error) }),
      )
    }
    // Drops late answers for an old target, which would otherwise overwrite the newer quotes.
    return () => {
      wanted = false
    }
  }, [target, coins, asking])
  return prices
}

function CoverDialog({ need, what, offer, onDone }: CoverProps & { offer: CoverOffer }) {
  const [phase, setPhase] = useState<Phase>({ at: 'pick' })
  const [dollars, setDollars] = useState<keyof typeof COVER_DOLLARS>(1)
  const [moveAccepted, setMoveAccepted] = useState(false)
  // With `need` 5,000 and a least of 2,000, this is 5,000 + 1,000 = 6,000 satoshis. With `need`
  // null, $5 at 2,000,000 satoshis per dollar gives 10,001,000. `readOffer` makes no offer when
  // both `need` and the rate are unknown.
  const target = need === null ? dollarTarget(dollars, offer) : coverTarget(need, offer.least)
  const prices = usePrices(target, offer.coins, phase.at === 'pick')
  const run = useRef(new AbortController())
  useEffect(() => {
    // React may run an effect, clean it up and run it again on the same component, as Strict Mode
    // does. An aborted controller cannot be reused, so each run makes its own.
    run.current = new AbortController()
    return () => run.current.abort()
  }, [])

  const pay = async (coin: CoverCoin, quote: ZortaBsvQuote) => {
    const { signal } = run.current
    const tell = (step: number, text: string) => {
      if (!signal.aborted) setPhase({ at: 'going', step, text })
    }
    try {
      await getBsv({ coin, quote, sourceId: offer.sourceId, moveAccepted, inDollars: need === null }, tell, signal)
      // Steps 0 to 2 are told by `getBsv`; 3 is the last entry of `COVER_STEPS`. At this point the
      // BSV is on the chain, but the wallet may not have counted it yet.
      tell(3, `Paying ${what}…`)
      onDone(true)
    } catch (error) {
      // An abort makes `getBsv` throw as well, but by then the dialog is gone and has nothing to
      // show.
      if (!signal.aborted) setPhase({ at: 'failed', why: cleanErrorText(error) })
    }
  }

  const close = () => onDone(false)
  const frame = { title: 'Pay with another coin' }
  const subtitle = <p className={styles.subtitle}>through Zorta, into BSV</p>
  const closeButton = <Button onClick={close}>Close</Button>
  const worth = (usd: number | null) => (usd ? ` (about ${formatUsd(usd)})` : '')
  // A rate of 0 means unknown: `&&` then passes on 0 instead of dividing by it, and `worth` leaves
  // the dollars out.
  const bsvText = (sats: number) => `${formatBsv(sats)} BSV${worth(offer.rate && sats / offer.rate)}`
  const priceText = ({ asset, price }: CoverCoin, { amount }: ZortaBsvQuote) =>
    `${amount} ${asset}${worth(price && Number(amount) * price)}`

  // `getBsv` tells step 1 only after its paying stage has returned, so the hint about closing is
  // held back during step 0.
  if (phase.at === 'going') {
    // Don't set `onClose`: only the button may close this dialog, not a tap outside.
    return (
      <Dialog {...frame} actions={closeButton}>
        {subtitle}
        <StepLoader
          text={phase.text}
          steps={COVER_STEPS}
          at={phase.step}
          sub={
            phase.step > 0
              ? 'You can close this: the BSV still comes to this wallet, and you can pay again then.'
              : undefined
          }
        />
      </Dialog>
    )
  }
  if (phase.at === 'failed') {
    return (
      <Dialog {...frame} onClose={close} actions={closeButton}>
        {subtitle}
        <ErrorLine text={phase.why} />
      </Dialog>
    )
  }
  if (phase.at === 'review') {
    const { coin, quote } = phase
    const actions = (
      <>
        <Button onClick={() => setPhase({ at: 'pick' })}>Back</Button>
        <Button kind="main" disabled={quote.needsAcceptance && !moveAccepted} onClick={() => pay(coin, quote)}>
          Pay with {coin.asset}
        </Button>
      </>
    )
    return (
      <Dialog {...frame} onClose={close} actions={actions}>
        {subtitle}
        <p>
          Pay {priceText(coin, quote)} for {bsvText(quote.toSat)}? It goes from this wallet's{' '}
          {chainById(coin.chain)?.name} address to Zorta, and cannot be taken back.
        </p>
        {quote.needsAcceptance && (
          <Check
            label={`The price moves ${quote.impactPct ?? '?'}% for an amount this size. Pay anyway.`}
            checked={moveAccepted}
            onChange={setMoveAccepted}
          />
        )}
      </Dialog>
    )
  }

  const choose = (coin: CoverCoin, quote: ZortaBsvQuote) => {
    // A tick accepts the price impact of one quote only. `getBsv` turns it into a limit, 2.3%
    // becoming 3, so it must not carry over to another quote.
    setMoveAccepted(false)
    setPhase({ at: 'review', coin, quote })
  }
  return (
    <Dialog {...frame} onClose={close}>
      {subtitle}
      <p>
        {need === null
          ? `The wallet you're on has too little BSV for ${what}. Get some with a coin you hold: Zorta turns it into BSV in this wallet, then ${what} goes through.`
          : `The wallet you're on is ${formatBsv(need)} BSV short for ${what}. Pay the rest with a coin you hold: Zorta turns it into BSV in this wallet, then ${what} goes through.`}
      </p>
      {need === null && (
        <div className={styles.amounts}>
          <Choices
            label="How much BSV to get"
            options={COVER_DOLLARS}
            value={`${dollars}`}
            onChange={(chosen) => setDollars(Number(chosen) as typeof dollars)}
          />
        </div>
      )}
      <ul className={styles.coins}>
        {offer.coins.map((coin) => (
          <li key={coin.chain}>
            <CoinRow coin={coin} priced={prices[coin.chain]} priceText={priceText} onChoose={choose} />
          </li>
        ))}
      </ul>
      {target !== null && (
        <p className="quiet">
          For {bsvText(target)}. Zorta's least is {formatBsv(offer.least)} BSV; what is left over stays in your wallet.
        </p>
      )}
    </Dialog>
  )
}

interface CoinRowProps {
  coin: CoverCoin
  priced: Priced | undefined
  priceText: (coin: CoverCoin, quote: ZortaBsvQuote) => string
  onChoose: (coin: CoverCoin, quote: ZortaBsvQuote) => void
}

function CoinRow({ coin, priced, priceText, onChoose }: CoinRowProps) {
  const { logo, letter = '', name = coin.asset } = chainById(coin.chain) ?? {}
  const quote = priced && 'quote' in priced ? priced.quote : null
  const why = priced && 'why' in priced ? priced.why : null
  // The reserve counts too: holding 0.05 SOL is not enough for a quote of 0.0495, because 0.0009
  // must stay behind.
  const enough = quote !== null && canPay(coin, quote)
  const holding = `You hold ${coin.holds} ${coin.asset}`
  return (
    <button type="button" className={styles.coin} disabled={!enough} onClick={() => quote && onChoose(coin, quote)}>
      <CoinMark src={logo} letter={letter} size={30} />
      <span>
        <b>{quote ? priceText(coin, quote) : why ? name : `${name}…`}</b>
        <small>{why ?? (quote && !enough ? `${holding}: not enough` : holding)}</small>
      </span>
    </button>
  )
}
