import { useState } from 'react'
import { borrowedNote, isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import { pause } from '#common/clock.ts'
import { Failure, txidOfBefore } from '#common/errors.ts'
import { formatBsvOrUsd } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useTask } from '#ui/use-task.ts'
import type { News } from '#ui/use-work.ts'
import { StepLoader } from '#ui/vyk/step-loader.tsx'
import { CoinsField, PriceField, SpendField } from './fields.tsx'
import type { CoinMarketPage } from './market-page.ts'
import { buy, buyingText, listAtPrice, sellToPool, sellToPot } from './orders.ts'
import { coinsText, type Deal, isDeal, priceText, wholeCoins } from './quote.ts'
import { HIGH_IMPACT, LimitLine, QuoteLine } from './quote-line.tsx'
import styles from './trade.module.css'
import { useQuote, useTradeForm } from './use-trade-form.ts'

interface CoinTradePanelProps {
  /** The coin's market page. */
  m: CoinMarketPage
  /** Satoshis for a dollar; 0 while unknown. */
  rate: number
  /** How many coins the user holds, in the token's smallest unit. */
  held: bigint
  /** Called after each purchase, sale or listing that succeeded. */
  onDone?: () => void
  /** Called with how an order ended if the panel is gone by then. */
  tell?: (news: News) => void
  /** Leaves the heading out. */
  compactHead?: boolean
}

/** How long the Buy button stays disabled after a purchase, so that the user sees what they have bought. */
const LOOK_MS = 1_500

const ROUTES = new Map<string, string>([
  ['pool', 'with its pool'],
  ['ladder', 'on its ladder'],
])

/**
 * Buys and sells one of the network's own coins. Depending on how the coin trades now, this uses its pool, its ladder
 * (the steps in which its launch sells it) or listings.
 */
export const CoinTradePanel = (props: CoinTradePanelProps) => <TradePanel key={props.m.coin.token} {...props} />

function TradePanel({ m, rate, held, onDone, tell, compactHead }: CoinTradePanelProps) {
  const { symbol } = m.coin
  const form = useTradeForm(m, rate)
  const task = useTask(tell)
  const [hasBought, setHasBought] = useState(false)
  const [isResting, setIsResting] = useState(false)
  /**
   * A deal that costs more than the user typed, or moves the price a lot. It is set while the user is asked whether
   * they want it.
   */
  const [asked, setAsked] = useState<Deal | null>(null)
  const { side, mode, spend } = form
  const quote = useQuote(m, form, { held, hasBought })
  const deal = isDeal(quote) ? quote : null
  const isBuying = mode === 'market' && side === 'buy'

  /** Clears the number of coins after a sale or listing: another press would sell or list as many again. */
  const clearCoinsField = () => {
    if (!isBuying) form.setCoins('')
  }

  const run: typeof task.run = async (text, work) => {
    setAsked(null)
    const isDone = await task.run(text, (say) =>
      work(say).catch((error) => {
        if (txidOfBefore(error)) clearCoinsField()
        throw error
      }),
    )
    if (isDone) {
      clearCoinsField()
      onDone?.()
    }
    return isDone
  }

  const buyNow = async (wanted: Deal) => {
    const isDone = await run(buyingText(wanted), () => buy(m, wanted, { spend, rate }))
    if (!isDone) return
    setHasBought(true)
    // Disable the button for a moment. It has just reappeared under the user's thumb, and another tap would pay again.
    setIsResting(true)
    await pause(LOOK_MS)
    setIsResting(false)
  }

  const list = () =>
    run('Listing…', async () => {
      if (form.coins < 1n) throw new Failure('invalid', 'Type how many to list.')
      if (form.coins > held) throw new Failure('invalid', `You hold ${coinsText(held, m)}.`)
      if (form.asking === 0) throw new Failure('invalid', 'Type your price for one coin.')
      return listAtPrice(m, { coins: form.coins, sats: form.asking }, rate)
    })

  const press = () => {
    if (mode === 'limit') return list()
    if (!deal) return undefined
    const isDear = side === 'buy' && deal.sats > spend
    return isDear || (deal.impact ?? 0) > HIGH_IMPACT ? setAsked(deal) : trade(deal)
  }
  const trade = (wanted: Deal) => {
    if (side === 'buy') return buyNow(wanted)
    const { sellBack, coins } = wanted
    return sellBack
      ? run(`Selling back ${coinsText(coins, m)}…`, (say) => sellToPot(m, sellBack, rate, say))
      : run('Asking the pool…', () => sellToPool(m, wanted, rate))
  }

  const turn = <Way,>(set: (way: Way) => void) => {
    return (way: Way) => {
      set(way)
      setAsked(null)
      task.clear()
    }
  }

  return (
    <section aria-label={`Buy and sell $${symbol}`} className={styles.panel}>
      {!compactHead && (
        <h2>
          Swap <small>{ROUTES.get(m.route) ?? 'by listing'}</small>
        </h2>
      )}
      <div className={styles.ways}>
        <Choices
          label="Buy or sell"
          options={{ buy: 'Buy', sell: 'Sell' }}
          value={side}
          onChange={turn(form.setSide)}
          disabled={task.busy}
        />
        <Choices
          label="Kind of order"
          options={{ market: 'Market', limit: 'Limit' }}
          value={mode}
          onChange={turn(form.setMode)}
          disabled={task.busy}
        />
      </div>
      {isBuying ? (
        <SpendField form={form} disabled={task.busy || asked !== null} />
      ) : (
        <CoinsField m={m} form={form} held={held} disabled={task.busy} />
      )}
      {mode === 'limit' ? (
        <>
          <PriceField m={m} form={form} rate={rate} disabled={task.busy} />
          <LimitLine m={m} form={form} rate={rate} />
        </>
      ) : (
        <>
          <p className={styles.gets}>
            <span>You get</span>
            <b>
              {deal ? (isBuying ? formatCompact(wholeCoins(deal.coins, m)) : formatBsvOrUsd(deal.sats, rate)) : '—'}
            </b>
            {isBuying && <span>${symbol}</span>}
          </p>
          <QuoteLine m={m} form={form} rate={rate} quote={quote} />
        </>
      )}
      {side === 'buy' && isBorrowedName(symbol) && <Notice tone="warn">{borrowedNote(symbol)}</Notice>}
      {task.busy ? (
        <StepLoader text={task.working} />
      ) : asked ? (
        <AskFirst
          m={m}
          rate={rate}
          asked={asked}
          spend={spend}
          side={side}
          onYes={() => trade(asked)}
          onNo={() => setAsked(null)}
        />
      ) : (
        <Button kind="main" wide disabled={isResting || (mode === 'market' && !deal)} onClick={press}>
          {mode === 'limit' ? 'List' : side === 'buy' ? 'Buy' : 'Sell'} ${symbol}
        </Button>
      )}
      {task.done && <Notice tone="good">{task.done}</Notice>}
      <ErrorLine text={task.error} />
    </section>
  )
}

interface AskFirstProps {
  m: CoinMarketPage
  rate: number
  asked: Deal
  spend: number
  side: 'buy' | 'sell'
  onYes: () => void
  onNo: () => void
}

const takeFocus = (element: HTMLElement | null) => element?.focus()

/**
 * Returns the question for a deal that is worse than the user may expect. It may cost more than they typed, because a
 * step or listing can only be bought as a whole. Or the pool is so small that the deal itself changes the price a lot.
 */
function askedFor({ m, rate, asked, spend, side }: AskFirstProps): { title: string; text: string } {
  const { sats, coins, impact = 0 } = asked
  if (side === 'buy' && sats > spend)
    return {
      title: `This costs ${priceText(sats, rate)}.`,
      text: `You typed ${formatBsvOrUsd(spend, rate)}, but the cheapest offer only sells as a whole: ${coinsText(coins, m)}.`,
    }
  const worth = formatBsvOrUsd(Math.round(side === 'buy' ? sats / (1 + impact) : sats / (1 - impact)), rate)
  const price = formatBsvOrUsd(sats, rate)
  const percent = `The pool is small: this moves its price by ${Math.round(impact * 100)}%.`
  return side === 'buy'
    ? { title: `You pay ${price} for what is worth about ${worth}.`, text: percent }
    : { title: `You get ${price} for what is worth about ${worth}.`, text: percent }
}

function AskFirst(props: AskFirstProps) {
  const { m, rate, asked, side, onYes, onNo } = props
  const price = formatBsvOrUsd(asked.sats, rate)
  const { title, text } = askedFor(props)
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is not made to take over the focus of the pressed button.
    <div ref={takeFocus} role="group" tabIndex={-1} aria-label={title} className={styles.ask}>
      <Notice tone="warn" title={title}>
        {text}
      </Notice>
      <div className={styles.answers}>
        <Button onClick={onNo}>Back</Button>
        <Button kind="main" onClick={onYes}>
          {side === 'buy' ? `Buy for ${price}` : `Sell ${coinsText(asked.coins, m)}`}
        </Button>
      </div>
    </div>
  )
}
