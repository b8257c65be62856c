/*
 * Quotes what a coin's pot would pay for the latest lots and sells them back at that quote. The
 * chosen coin and the lot count form a question that is read again every 20 seconds while no task
 * runs. Pressing the button hands the current quote to `sellBack`, which reports progress through
 * `say` while `sellBackOnce` does the work. The result is either a payment or a sale that stays
 * open until the index catches up.
 */
import { useState } from 'react'
import { Failure, txidOfBefore } from '#common/errors.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { TokenHolding } from '#common/types/wallet.ts'
import { sellBackOnce } from '#pieces/coins/sell-back/desk-sales.ts'
import { isOpen, readSellBackQuote, type SellBackQuote } from '#pieces/coins/sell-back/quote.ts'
import { Button } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { type Read, useRead } from '#ui/use-read.ts'
import type { Say } from '#ui/use-task.ts'
import { onlyDigits, picked, type ToolFormProps } from './form.ts'
import { TokenSelect } from './token-select.tsx'
import styles from './tools.module.css'

/**
 * The text in `onSent` tells the user how long the wait may take, so keep the two in step.
 */
const PATIENCE = { tries: 4, between: 20_000 }
/** How often to read the price again. */
const REREAD_MS = 20_000

/**
 * All eight places are shown, since one sat is 0.00000001 BSV: 150,000 sats gives "0.00150000".
 */
const bsv = (sats: number): string => (sats / SATS_PER_BSV).toFixed(8)

function sellBack({ id, symbol, decimals }: TokenHolding, quote: SellBackQuote, say: Say): Promise<string> {
  say(`Sending ${formatTokenAmount(quote.amt, decimals)} ${symbol} to the house desk…`)
  return sellBackOnce(
    { launch: id, token: id, sym: symbol, dec: decimals, quote },
    {
      patience: PATIENCE,
      onSent: () =>
        say('Sent. Waiting for the token index to confirm them, then the pot pays you (up to a minute and a half)…'),
      paidText: (paid) =>
        `Sold back ${quote.covered} slice(s) of ${symbol} for ${bsv(paid)} BSV. It is in your wallet.`,
      openText: ({ transfer }) =>
        `Your ${symbol} reached the desk (transfer ${transfer.slice(0, 12)}…) but the token index has not confirmed it yet. The sale finishes by itself when it does; nothing is lost.`,
    },
  )
}

/** Sells coins back to their launch. The user is paid from its pot, which holds what the buyers paid. */
export function SellBackForm({ held, chosen, token, onChoose, task, run }: ToolFormProps) {
  const [lots, setLots] = useState('1')
  // null while no coin is chosen or a task is busy, which also hides the quote text. An empty or
  // zero lot count is read as 1, and the field's three digits cap it at 999.
  const question = chosen && !task.busy ? { id: chosen, slices: Math.max(1, Number(lots)) } : null
  const read = useRead(question, ({ id, slices }) => readSellBackQuote(id, slices), { every: REREAD_MS })
  const quote = read.data
  // Uses the quote from the render in which the button was pressed, so a later reading does not
  // change the terms of a running sale.
  const sell = () =>
    run('selling back…', async (say) => {
      const coin = picked(token)
      // The button looks only at `sellBack`, so `isOpen` is asked again here. `||` also replaces
      // an empty reason with the general text.
      if (!quote || !isOpen(quote)) throw new Failure('refused', quote?.why || 'Get a quote first.')
      return sellBack(coin, quote, say).catch((error) => {
        // These coins have already left the wallet. Clear the choice, so that the next press does not sell more.
        if (txidOfBefore(error)) onChoose('')
        // Thrown again so that the task still counts as failed and its error is shown.
        throw error
      })
    })
  return (
    <div className={styles.form}>
      <TokenSelect label="Coin" held={held} chosen={chosen} onChoose={onChoose} disabled={task.busy} />
      <Field
        label="Lots to sell back (1 = the most recent buy)"
        inputMode="numeric"
        autoComplete="off"
        value={lots}
        disabled={task.busy}
        onChange={(value) => setLots(onlyDigits(value).slice(0, 3))}
      />
      <div className="quiet">{question && <QuoteText read={read} token={token} />}</div>
      <Button kind="main" wide disabled={task.busy || !quote?.sellBack} onClick={sell}>
        Sell back
      </Button>
    </div>
  )
}

function QuoteText({ read, token }: { read: Read<SellBackQuote>; token: TokenHolding | undefined }) {
  // Tested before the data, so a failed reading shows this line even if an earlier quote is at
  // hand.
  if (read.state === 'failed') return 'The quote could not be read just now. Asking again…'
  if (!read.data) return <Spinner label="Asking what its pot pays…" />
  const { sellBack, why, amt, payout, canSell } = read.data
  if (!sellBack) return why
  return `That is ${formatTokenAmount(amt, token?.decimals)} ${token?.symbol ?? ''} back to the pot, for about ${bsv(payout)} BSV (the slices' prices less 2%, which stays in the pot). ${canSell} slice(s) can be sold back now.`
}
