import { useState } from 'react'
import { pause } from '#common/clock.ts'
import { amountIn } from '#common/texts/typed-amount.ts'
import { satsOf } from '#common/texts/typed-money.ts'
import { useRead } from '#ui/use-read.ts'
import { readQuoteForCoins } from '../sell-back/quote.ts'
import { type CoinMarketPage, readLadder } from './market-page.ts'
import { type Quote, quoteBuy, quoteSell } from './quote.ts'
import { coinUnit, listingSats, type TypedMoney, textIn, unitOf } from './typed.ts'

/** How long to wait after the last typed letter before asking the pot for a price. */
const TYPING_MS = 300
/** How long to wait before reading the prices again, even after a failure. */
const REREAD_MS = 15_000
const FIRST_DOLLARS = '5'

/** Keeps what the user has typed and chosen in the trade panel, and works out the amounts. */
export function useTradeForm(m: CoinMarketPage, rate: number) {
  const [side, setSide] = useState<'buy' | 'sell'>('buy')
  const [mode, setMode] = useState<'market' | 'limit'>('market')
  const [spendTyped, setSpendTyped] = useState<TypedMoney | null>(null)
  const [priceTyped, setPriceTyped] = useState<TypedMoney | null>(null)
  const [coinsText, setCoinsText] = useState('')

  const unit = unitOf(rate)
  const coin = coinUnit(m)
  // Start with $5, but leave the field empty while the rate is unknown: the number would mean BSV.
  const spendText = spendTyped ? textIn(spendTyped, unit) : unit === 'usd' ? FIRST_DOLLARS : ''
  const priceText = textIn(priceTyped, unit)
  const coins = amountIn(coinsText, coin)

  return {
    side,
    mode,
    unit,
    spendText,
    priceText,
    coinsText,
    coins,
    /** Satoshis. */
    spend: satsOf(spendText, unit, rate),
    /** Satoshis asked for all coins; 0 without a price. */
    asking: listingSats(coins, coin, priceText, rate),
    setSide: (next: 'buy' | 'sell') => {
      setSide(next)
      // A limit order only sells.
      if (next === 'buy') setMode('market')
    },
    setMode: (next: 'market' | 'limit') => {
      setMode(next)
      if (next === 'limit') setSide('sell')
    },
    setSpend: (text: string) => setSpendTyped({ text, unit }),
    setPrice: (text: string) => setPriceTyped({ text, unit }),
    setCoins: setCoinsText,
  }
}

export type TradeForm = ReturnType<typeof useTradeForm>

interface QuoteOptions {
  held: bigint
  /** Whether something was bought in this panel before. */
  hasBought: boolean
}

/** What the order in the form would bring now, at the current prices. */
export function useQuote(m: CoinMarketPage, form: TradeForm, { held, hasBought }: QuoteOptions): Quote {
  const { side, mode, coins, spend } = form
  const { launchTxid } = m.coin
  const isLadder = m.route === 'ladder'
  const steps = useRead(isLadder ? { launchTxid, sold: m.ladder?.sold } : null, () => readLadder(launchTxid), {
    every: REREAD_MS,
  })
  const asksPot = isLadder && mode === 'market' && side === 'sell' && coins > 0n && coins <= held
  const sellBack = useRead(
    asksPot ? { launchTxid, coins: String(coins) } : null,
    async (_, signal) => {
      await pause(TYPING_MS, signal)
      return readQuoteForCoins(launchTxid, coins)
    },
    { every: REREAD_MS },
  )
  return side === 'buy'
    ? quoteBuy(m, { spend, steps: steps.data ?? null, stepsError: steps.error, hasBought })
    : quoteSell(m, { coins, held, sellBack: sellBack.data ?? null, sellBackError: sellBack.error })
}
