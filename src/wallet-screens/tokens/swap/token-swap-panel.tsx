/*
 * Swaps BSV with a token, by buying listings that others offer or by listing the user's own tokens
 * for sale. `TokenSwapPanel` owns the chosen token, the direction, the typed texts and the one
 * running task, and hands them to `Buying` or `Selling`, so they outlast a change of direction.
 * For a token with a market page, a `CoinTradePanel` takes the place of both. `Buying` turns the
 * typed BSV into a plan of listings and buys them after a question, while `Selling` turns its
 * texts into whole units and satoshis. Both report through the task, which `Outcome` shows, and
 * tell the parent through `onDone`.
 */
import { type ReactNode, useEffect, useEffectEvent, useState } from 'react'
import { borrowedNote, isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import { messageOf } from '#common/errors.ts'
import { bsvDecimalText } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { amountIn, BSV, tokens } from '#common/texts/typed-amount.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { HeldToken } from '#common/types/coins.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { listForSale } from '#pieces/coins/list-for-sale.ts'
import { CoinTradePanel } from '#pieces/coins/trade/coin-trade-panel.tsx'
import { buyOffersOnce } from '#pieces/coins/trade/offers-once.ts'
import boxes from '#ui/coins/swap-box.module.css'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useTask } from '#ui/use-task.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import { BuySide, planFor } from './buy-side.tsx'
import { buyFailure, buyListings } from './listing-buy.ts'
import { SellSide } from './sell-side.tsx'
import { TokenPicks } from './token-picks.tsx'
import { type SwapToken, useSwapToken } from './use-swap-token.ts'

interface TokenSwapPanelProps {
  /** The tokens that the user holds. */
  tokens: readonly HeldToken[]
  /** The id of the token that is chosen at first. */
  startId?: string
  /** The satoshis that the wallet can spend. */
  bsvSats: number
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** Called after something was bought, sold or listed, even if only a part of it. */
  onDone?: () => void
  /** The coins of other chains that can be swapped with BSV. */
  chains?: readonly ChainCoin[]
  /**
   * Reaches only the form for buying, together with `chains`; the form for selling ignores both.
   */
  onChain?: (id: ChainId, amount: string) => void
  /** Whether the panel is only for the token `startId`. */
  fixed?: boolean
  /** Called whenever a purchase or a listing begins or ends, except in the `CoinTradePanel`. */
  onBusy?: (busy: boolean) => void
}

/** Swaps BSV with a token. Shows a `CoinTradePanel` instead if the token was launched on Quenrix's network. */
export function TokenSwapPanel(props: TokenSwapPanelProps) {
  const { tokens, startId = '', rate, onDone, fixed = false, onBusy } = props
  const token = useSwapToken(tokens, startId)
  const [side, setSide] = useState<'buy' | 'sell'>('buy')
  const [typed, setTyped] = useState<Typed>({ pay: '', sell: '', ask: '' })
  // Merges into the latest texts. A purchase that ends long after it began can thus clear its own
  // field without bringing back old texts in the others.
  const type = (change: Partial<Typed>) => setTyped((last) => ({ ...last, ...change }))
  const task = useTask()
  // Calls the latest `onBusy` without making it a dependency, so a parent that passes a new
  // function on each render isn't told again. The effect also runs once on mount, with the initial
  // state.
  const tellBusy = useEffectEvent((busy: boolean) => onBusy?.(busy))
  useEffect(() => tellBusy(task.busy), [task.busy])

  const turn = () => {
    const { listed, id, pick } = token
    setSide(side === 'buy' ? 'sell' : 'buy')
    // Only a held token can be sold, so a token that the user typed but doesn't hold gives way to
    // the first one they do hold, or to none. Picking the same id again is not idle either: it
    // ends the typing of an id. A fixed panel keeps its token.
    if (!fixed) pick(listed.some((one) => one.id === id) ? id : (listed[0]?.id ?? ''))
    task.clear()
  }
  /** Chooses another token. Clears the amount and the price that the user typed to sell the old one. */
  const change = (choose: () => void) => {
    choose()
    // `pay` stays, because it is an amount of BSV and doesn't depend on the token.
    type({ sell: '', ask: '' })
    task.clear()
  }
  // While the user types an id, no token counts as picked. "Other" is not offered in the form for
  // selling, where a token that isn't held is of no use.
  const picks = !fixed && (
    <TokenPicks
      tokens={token.listed}
      picked={token.typed === null ? token.id : null}
      onPick={(id) => change(() => token.pick(id))}
      onOther={side === 'buy' || token.market ? () => change(() => token.type('')) : undefined}
      isOther={token.typed !== null}
      disabled={task.busy}
    />
  )

  // Until the page is read, it is open which panel the token needs. Without this step, the form
  // for listings would appear first and then be replaced.
  if (token.awaitsMarket)
    return (
      <div className={boxes.panel}>
        {picks}
        <Spinner label="Reading its market…" />
      </div>
    )
  if (token.market) {
    const { market, readMarket, held } = token
    // A trade changes the market itself, so its page is read again for the next one.
    const done = () => {
      onDone?.()
      readMarket()
    }
    return (
      <div className={boxes.panel}>
        {picks}
        <CoinTradePanel m={market} rate={rate} held={BigInt(held?.confirmed ?? 0)} onDone={done} compactHead />
        <p className="quiet">
          ${market.coin.symbol} is a Quenrix coin: it swaps with its pool, off its ladder or back to its pot, as Sundrel
          does. Uses the wallet sites see.
        </p>
      </div>
    )
  }
  const flip = (
    <IconButton label="Swap the other way" className={boxes.flip} disabled={task.busy} onClick={turn}>
      <Icon name="turn" size={18} />
    </IconButton>
  )
  // These are two different components, so React drops the state of the one that goes, such as the
  // note on a partial purchase. Whatever has to survive is held in `TokenSwapPanel`.
  const Side = side === 'buy' ? Buying : Selling
  return <Side {...props} token={token} task={task} picks={picks} flip={flip} typed={typed} type={type} />
}

/** The texts in the fields. They stay when the user changes between buying and selling. */
interface Typed {
  pay: string
  sell: string
  /**
   * The BSV for the whole amount, not for each token.
   */
  ask: string
}

interface FormProps extends TokenSwapPanelProps {
  token: SwapToken
  /**
   * Made once in the panel, so that `picks` and `flip`, which are built there, are disabled while
   * a purchase or a listing runs.
   */
  task: ReturnType<typeof useTask>
  picks: ReactNode
  flip: ReactNode
  typed: Typed
  type: (change: Partial<Typed>) => void
}

/**
 * Buys listings for at most the typed BSV. Listings are taken whole, so the button and the
 * question name the price of the plan, which can be lower than what was typed.
 */
function Buying(props: FormProps) {
  const { token, task, picks, flip, bsvSats, rate, onDone, chains = [], onChain, type } = props
  const { pay } = props.typed
  /** Tells the user what was bought before a purchase failed. */
  const [partly, setPartly] = useState('')
  // A number is exact enough for satoshis: all 21 million BSV are 2.1e15 of them, below the limit
  // of about 9e15 for exact integers.
  const paySats = Number(amountIn(pay, BSV))
  const { look, asking } = useSecondLook()
  const plan = planFor(token, paySats)
  const { id, sym, dec } = token
  const amount = `${formatTokenAmount(plan.amt, dec)} $${sym}`
  const price = `${bsvDecimalText(plan.sats)} BSV`

  // Works with the plan, amount and price of the render that it was made in, so its messages name
  // what the user agreed to even if the offers are read again meanwhile.
  const swap = async () => {
    const txids: string[] = []
    let bought = 0
    setPartly('')
    await task.run(`Buying ${amount}…`, async () => {
      try {
        await buyOffersOnce(id, plan.take, () =>
          buyListings(id, plan.take, (txid, count) => {
            // Counts as the purchase goes on, so the numbers are right if a later listing fails.
            // Transactions and listings are counted apart, because each call brings its own
            // `count`.
            txids.push(txid)
            bought += count
          }),
        )
      } catch (error) {
        // For example "Bought 1 of the 2 listings; then: That coin was spent."
        if (bought > 0) setPartly(`Bought ${bought} of the ${plan.take.length} listings; then: ${messageOf(error)}`)
        // Has to throw again, so that the task ends with an error. Otherwise the code below would
        // clear the field and report a success.
        throw buyFailure(error)
      } finally {
        // Runs after success and failure alike, since the listings shown may be gone in both
        // cases. The parent is told only if something was really bought.
        token.readOffers()
        if (bought > 0) onDone?.()
      }
      // Reached only if everything was bought; after a failure the amount stays for another try.
      type({ pay: '' })
      const where = txids.length === 1 ? `Transaction ${txids[0]?.slice(0, 16)}…` : `${txids.length} transactions.`
      return `Swapped ${price} for ${amount}. ${where} They show in your list once the token index counts them.`
    })
  }

  return (
    <div className={boxes.panel}>
      <BuySide
        token={token}
        rate={rate}
        picks={picks}
        flip={flip}
        pay={pay}
        paySats={paySats}
        plan={plan}
        chains={chains}
        onChain={onChain}
        held={bsvSats}
        busy={task.busy}
        onPay={(text) => type({ pay: text })}
      />
      {isBorrowedName(sym) && <Notice tone="warn">{borrowedNote(sym)}</Notice>}
      <Outcome task={task} partly={partly || null} error={token.offersError}>
        <Button
          kind="main"
          wide
          disabled={plan.take.length === 0 || plan.sats > bsvSats}
          onClick={() =>
            look({ satoshis: plan.sats, question: `Swap ${price} for ${amount}?`, yes: 'Swap now', go: swap })
          }
        >
          {plan.take.length > 0 ? `Swap ${price} for ${amount}` : 'Swap'}
        </Button>
        {asking}
      </Outcome>
    </div>
  )
}

/**
 * Lists an amount of a held token at a price for all of it. Without a held token the amount is 0,
 * and the button stays disabled.
 */
function Selling({ token, task, picks, flip, rate, onDone, typed, type }: FormProps) {
  const { sell, ask } = typed
  const { held } = token
  // Counted in the smallest units, as a bigint, since token amounts can exceed what a number holds
  // exactly. "1,5" of a token with one decimal place gives 15n.
  const amount = held ? amountIn(sell, tokens(held.sym, held.dec)) : 0n
  const askSats = Number(amountIn(ask, BSV))
  // TypeScript also narrows `held` through this constant, so `list` and the button can use it
  // without another check.
  const isReady = held !== undefined && amount > 0n && askSats > 0

  const list = async () => {
    if (!isReady) return
    const { id, sym, dec } = held
    const amt = String(amount)
    const shown = `${formatTokenAmount(amt, dec)} ${sym}`
    await task.run(`Listing ${shown}…`, async () => {
      await listForSale({ id, sym, amt, dec, price: askSats })
      // If the listing fails, this is skipped: the texts stay and the parent isn't told.
      type({ sell: '', ask: '' })
      onDone?.()
      return `Listed ${shown} for ${bsvDecimalText(askSats)} BSV. It sells when someone buys it, and it is in Manage tokens to take back until then.`
    })
  }

  return (
    <div className={boxes.panel}>
      <SellSide
        token={token}
        rate={rate}
        picks={picks}
        flip={flip}
        sell={sell}
        amount={amount}
        ask={ask}
        busy={task.busy}
        onSell={(text) => type({ sell: text })}
        onAsk={(text) => type({ ask: text })}
      />
      <p className="quiet">You get 100% of the price.</p>
      <Outcome task={task} partly={null} error={token.offersError}>
        <Button kind="main" wide disabled={!isReady || amount > BigInt(held.confirmed)} onClick={list}>
          {isReady
            ? `List ${formatTokenAmount(amount, held.dec)} $${held.sym} for ${bsvDecimalText(askSats)} BSV`
            : 'List for sale'}
        </Button>
      </Outcome>
    </div>
  )
}

interface OutcomeProps {
  task: ReturnType<typeof useTask>
  /**
   * What was bought before a purchase failed; null if there is nothing to tell, as when selling.
   */
  partly: string | null
  /** Why the market could not be read; otherwise null. */
  error: string | null
  /** The button to buy or sell. */
  children: ReactNode
}

/**
 * Shows how the last task ended, above the button. An error of the task hides the one of the
 * market, as it concerns what the user just did.
 */
function Outcome({ task, partly, error, children }: OutcomeProps) {
  // Replaces the button and its question as well, so nothing can be started twice while a task
  // runs.
  if (task.busy) return <StepLoader text={task.working} />
  return (
    <>
      {partly && <Notice tone="warn">{partly}</Notice>}
      <ErrorLine text={task.error ?? (error && `The market could not be read just now (${withoutStop(error)}).`)} />
      {task.done && <Notice tone="good">{task.done}</Notice>}
      {children}
      <p className="quiet">
        Uses the wallet sites see. MNEE moves with MNEE's own co-signature, so it is sent from its card, not swapped
        here.
      </p>
    </>
  )
}
