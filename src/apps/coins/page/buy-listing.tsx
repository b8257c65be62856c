import { useState } from 'react'
import { borrowedNote, isBorrowedName } from '#chains/catalogue/borrowed-name.ts'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { formatPriceSats } from '#common/texts/money.ts'
import type { BookAsk } from '#pieces/coins/trade/market-page.ts'
import { priceText } from '#pieces/coins/trade/quote.ts'
import { noteTaken } from '#pieces/coins/trade/taken-orders.ts'
import { Button } from '#ui/controls/button.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { useAction } from '#ui/use-action.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import type { News } from '#ui/use-work.ts'
import type { CoinMarket } from '../reading/records.ts'
import { useAsked } from '../use-asked.ts'
import { amountText } from './coin-texts.ts'

const SHOWN_MAX = 40

interface BuyListingButtonProps {
  market: CoinMarket
  rate: number
  ask: BookAsk
  /** The locking script of the listing, in hex. */
  script: string
  onBought: () => void
  /** Shows a message at the window's foot. The row with this button disappears once the listing is sold. */
  tell: (news: News) => void
}

/** Buys one listing, after the user has agreed to its price. */
export function BuyListingButton({ market, rate, ask, script, onBought, tell }: BuyListingButtonProps) {
  const isShown = useIsShown()
  const { token, symbol } = market.coin
  // The listing as it was when the user pressed. If newer data comes in before they agree, they still pay the price
  // that they were shown.
  const [asked, setAsked] = useAsked<BookAsk>()
  const [message, setMessage] = useState('')
  const buy = useAction(async ({ outpoint, coins, sats }: BookAsk) => {
    setAsked(null)
    try {
      await window.quenrix.wallet.buyToken({ id: token, listing: { outpoint, amt: coins, script, price: sats } })
      noteTaken([outpoint])
      setMessage('Bought')
      tell({ tone: 'good', text: `Bought ${amountText(coins, market)} $${symbol} for ${priceText(sats, rate)}.` })
      onBought()
    } catch (error) {
      const text = plainErrorText(messageOf(error))
      setMessage(text)
      // The row cuts off long messages, and the end of this one may say that the money has left.
      if (!isShown() || text.length > SHOWN_MAX) tell({ tone: 'bad', text })
    }
  })
  return (
    <>
      <Button
        kind="quiet"
        aria-label={`Buy $${symbol}`}
        disabled={buy.busy}
        onClick={() => {
          setMessage('')
          setAsked(ask)
        }}
      >
        {buy.busy ? '…' : 'Buy'}
      </Button>
      {message && (
        <small role="status" title={message}>
          {message.length > SHOWN_MAX ? `${message.slice(0, SHOWN_MAX)}…` : message}
        </small>
      )}
      {asked && (
        <Ask
          question={`Buy ${amountText(asked.coins, market)} $${symbol}?`}
          line={isBorrowedName(symbol) && borrowedNote(symbol)}
          facts={{ 'You pay': priceText(asked.sats, rate), 'For one coin': formatPriceSats(asked.price, rate) }}
          yes="Buy"
          onYes={() => buy.run(asked)}
          onClose={() => setAsked(null)}
        />
      )}
    </>
  )
}
