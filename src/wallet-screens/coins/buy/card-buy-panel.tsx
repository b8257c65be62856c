/*
 * Sells a coin for dollars through Stripe and follows the purchase until the coins arrive.
 * `CardBuyPanel` chooses what to show: a refusal without an address, a purchase under way, or the
 * form if buying is open. `BuyForm` starts a purchase and `PurchaseView` shows its stage; both
 * work on the one object from `usePurchase`, so starting or forgetting a purchase switches between
 * them. When BSV is wanted, SOL is bought and its amount is handed on to the swap form.
 */
import { useState } from 'react'
import { amountIn, plainAmount, USD } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { Spinner } from '#ui/spinner.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import { isDollarsToBuy, swapAmountAfterBuy } from './amounts.ts'
import styles from './buy.module.css'
import type { BuyableChain } from './buyable.ts'
import { onrampInfo } from './onramp.ts'
import { type Purchase, usePurchase } from './use-purchase.ts'

interface CardBuyPanelProps {
  /**
   * What Stripe sells and sends. It differs from `sym` when the user wants BSV: the coin is then
   * "sol".
   */
  coin: BuyableChain
  /** The name of what the user wants: "BSV" even if they buy SOL to swap it to BSV. */
  sym: string
  chainName: string
  /** This wallet's address for the coin; null if the wallet has none. */
  address: string | null
  /**
   * Changes the texts and adds the swap as a last step; the purchase itself is still one of
   * `coin`.
   */
  forBsv: boolean
  /** Returns the web page that shows a transaction. */
  explorer: (txid: string) => string
  onArrived: () => void
  /** Opens the form to swap the bought coins to BSV. */
  onSwap: (amount: string) => void
}

/** Buys a coin by card, straight to this wallet's address. */
export function CardBuyPanel(props: CardBuyPanelProps) {
  const { sym, address, forBsv, onArrived } = props
  const info = useRead('onramp', onrampInfo)
  // Called before the returns below, as hooks have to run on each render, even without an address.
  // The key is an empty string until the info has been read.
  const purchase = usePurchase(props, info.data?.publishable ?? '', onArrived)
  if (!address) {
    const subject = forBsv ? 'Buying BSV goes through SOL, and SOL is' : `${sym} is`
    return <p>{subject} on wallets made from a recovery phrase. This one is a single key.</p>
  }
  // Comes before the check whether buying is open, so a purchase already under way stays visible
  // while that answer is loading or if it is no.
  if (!purchase.isNone) return <PurchaseView {...props} purchase={purchase} />
  return (
    <div className={styles.panel}>
      <p>
        {forBsv
          ? "Stripe sells you SOL with dollars, straight to this wallet's Solana address. When it lands, one press swaps it to BSV through Zorta."
          : `Stripe sells you ${sym} with dollars, straight to this wallet's ${props.chainName} address. Stripe does the sign-up and the checks; Quenrix never holds your money.`}
      </p>
      {info.state === 'loading' ? (
        <Spinner label="Asking whether buying is open…" />
      ) : info.data?.ready ? (
        <BuyForm sym={sym} forBsv={forBsv} purchase={purchase} />
      ) : (
        <p>
          Buying with dollars opens once Stripe approves Quenrix. Stripe sells in the United States (not Hawaii) and the
          European Union.
        </p>
      )}
      <ErrorLine text={info.error} />
    </div>
  )
}

/**
 * Has its own text state, so what was typed is gone once a purchase replaces the form.
 */
function BuyForm({ sym, forBsv, purchase }: Pick<CardBuyPanelProps, 'sym' | 'forBsv'> & { purchase: Purchase }) {
  const [dollars, setDollars] = useState('')
  // An empty field passes an empty string on, which leaves the amount to Stripe's page. Otherwise
  // the text is read as an amount and written out again in plain form, so "50" is sent as "50".
  const buy = useAction(() => purchase.start(dollars.trim() && plainAmount(amountIn(dollars, USD), USD)))
  return (
    <>
      <AmountField
        label="Dollars (or choose on Stripe's page)"
        aria-label={`Dollars of ${forBsv ? 'BSV, bought as SOL' : sym} to buy`}
        placeholder="50"
        unit={USD}
        disabled={buy.busy}
        value={dollars}
        onChange={setDollars}
        error={isDollarsToBuy(dollars) ? null : 'From $1 to $99,999.99.'}
      />
      <ErrorLine text={buy.error} />
      {buy.busy ? (
        <StepLoader text="Opening Stripe…" />
      ) : (
        <Button kind="main" wide disabled={!isDollarsToBuy(dollars)} onClick={buy.run}>
          {forBsv ? 'Buy SOL for BSV with Stripe' : `Buy ${sym} with Stripe`}
        </Button>
      )}
      <p className="quiet">
        Stripe's page opens in your browser. Come back here after paying: this shows when it arrives.
      </p>
    </>
  )
}

/**
 * Handles the two final stages first; whatever else comes is shown as progress. `forget` leads
 * back to the form in each case.
 */
function PurchaseView({ sym, forBsv, explorer, onSwap, purchase }: CardBuyPanelProps & { purchase: Purchase }) {
  const { stage, status, forget } = purchase
  const bought = forBsv ? 'SOL' : sym
  // "0.5 SOL" once the status has an amount, and "your SOL" before that, so the sentences below
  // read well either way.
  const goods = status?.amount ? `${status.amount} ${bought}` : `your ${bought}`

  if (stage === 'rejected') {
    return (
      <div className={styles.panel}>
        <ErrorLine text="Stripe could not sell to you this time. Nothing was taken. Stripe's page says why." />
        <Button onClick={forget}>Start again</Button>
      </div>
    )
  }
  if (stage === 'done') {
    // Forgets the purchase first, so the form is back when the user returns from the swap. The
    // amount is still there to read, because this function keeps the `status` of the render it was
    // made in. "0.5" is passed on as "0.498"; a missing amount gives an empty string.
    const swap = () => {
      forget()
      onSwap(swapAmountAfterBuy(status?.amount ?? ''))
    }
    // The status or its transaction can be missing even at this stage; the button for the explorer
    // is then left out.
    const { transaction } = status ?? {}
    return (
      <div className={styles.panel}>
        <p role="status">
          {goods} arrived in this wallet.{forBsv && ' Swap it to BSV through Zorta with one press:'}
        </p>
        {forBsv && (
          <Button kind="main" wide onClick={swap}>
            Swap to BSV
          </Button>
        )}
        {transaction && <Button onClick={() => openExternalUrl(explorer(transaction))}>See it on an explorer</Button>}
        {forBsv ? (
          <p className="quiet">A little SOL stays behind for Solana's fees.</p>
        ) : (
          <Button onClick={forget}>Buy more</Button>
        )}
      </div>
    )
  }
  // The stage is "send" after the payment, which marks the second step; any other stage marks the
  // first. The third step is never the current one here, since "done" has its own view above.
  return (
    <div className={styles.panel}>
      <StepLoader
        text={
          stage === 'send'
            ? `Paid. Stripe is sending ${goods} to this wallet.`
            : "Finish on Stripe's page: sign in, then pay."
        }
        sub="You can close this: it picks up where it is when you come back."
        steps={['Paying Stripe', `Sending your ${bought}`, forBsv ? 'Swap to BSV' : 'In your wallet']}
        at={stage === 'send' ? 1 : 0}
      />
      {purchase.canOpenPage && <Button onClick={purchase.openPage}>Open Stripe's page again</Button>}
      <Button kind="quiet" onClick={forget}>
        Stop following it
      </Button>
    </div>
  )
}
