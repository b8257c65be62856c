// Carries out the orders of the trade panel. Each order returns a sentence that tells the user how it went.
import { TypedSats } from '#common/paying/moved-price.ts'
import { formatBsvOrUsd } from '#common/texts/money.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { jsonPost } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import type { Say } from '#ui/use-task.ts'
import { listForSale } from '../list-for-sale.ts'
import { sellBackOnce } from '../sell-back/desk-sales.ts'
import type { SellBackQuote } from '../sell-back/quote.ts'
import type { CoinMarketPage } from './market-page.ts'
import { buyOffersOnce } from './offers-once.ts'
import { coinsText, type Deal } from './quote.ts'
import { noteTaken } from './taken-orders.ts'

/** How long to wait for the desk to pay: about a minute. */
const DESK_PATIENCE = { tries: 12, between: 5_000 }
/** A trade with a pool fails if it brings less than this part of what the user was shown, in percent. */
const LEAST_PERCENT = 99

const bought = (m: CoinMarketPage, coins: bigint, sats: number, rate: number): string =>
  `Bought ${coinsText(coins, m)} for ${formatBsvOrUsd(sats, rate)}. They are in your wallet.`

/** What the panel says while it buys. */
export const buyingText = ({ take, ask }: Deal): string =>
  take ? 'Buying off the ladder…' : ask ? 'Buying the listing…' : 'Asking the pool…'

interface Budget {
  /** The most satoshis to pay to a pool. Steps and listings cost what the deal says. */
  spend: number
  rate: number
}

export const buy = onePurchase(
  (m: CoinMarketPage, deal: Deal, budget: Budget) =>
    buyOffersOnce(m.coin.token, deal.take ?? (deal.ask ? [deal.ask] : []), () => buyDeal(m, deal, budget)),
  ([{ coin }, , { spend }]) => [coin.token, new TypedSats(spend)],
)

async function buyDeal(m: CoinMarketPage, deal: Deal, { spend, rate }: Budget): Promise<string> {
  const { wallet } = window.quenrix
  const { token } = m.coin
  const { take, ask, coins, sats } = deal
  if (take) {
    const steps = take.map(({ outpoint, amt, price, script = '' }) => ({ outpoint, amt, price, script }))
    await wallet.buyLaunch({ id: token, steps })
    noteTaken(take.map(({ outpoint }) => outpoint))
    return bought(m, coins, sats, rate)
  }
  if (ask) {
    const { outpoint, script = '' } = ask
    await wallet.buyToken({ id: token, listing: { outpoint, amt: ask.coins, script, price: ask.sats } })
    noteTaken([outpoint])
    return bought(m, coins, sats, rate)
  }
  const limits = { maxSats: spend, minCoins: String((coins * BigInt(LEAST_PERCENT)) / 100n) }
  const swapped = await wallet.poolSwap({ token, side: 'buy', spendSats: spend, ...limits })
  return bought(m, BigInt(swapped.coins), swapped.sats, rate)
}

export const sellToPool = onePurchase(sellOnce, ([{ coin }, { coins }]) => [coin.token, coins])

async function sellOnce(m: CoinMarketPage, { coins, sats }: Deal, rate: number): Promise<string> {
  const swapped = await window.quenrix.wallet.poolSwap({
    token: m.coin.token,
    side: 'sell',
    coins: String(coins),
    minSats: Math.floor((sats * LEAST_PERCENT) / 100),
  })
  return `Sold ${coinsText(BigInt(swapped.coins), m)} for ${formatBsvOrUsd(swapped.sats, rate)}. It is in your wallet.`
}

export const sellToPot = (m: CoinMarketPage, quote: SellBackQuote, rate: number, say: Say): Promise<string> => {
  const { token, symbol, decimals = 0, launchTxid } = m.coin
  return sellBackOnce(
    { launch: launchTxid, token, sym: symbol, dec: decimals, quote },
    {
      patience: DESK_PATIENCE,
      onSent: () => say('Your coins reached the pot; the sale is being checked…'),
      paidText: (paid) =>
        `Sold back ${coinsText(BigInt(quote.amt), m)} for ${formatBsvOrUsd(paid, rate)}. It is in your wallet.`,
      openText: () => 'Your coins reached the pot; the sale finishes by itself once the token index confirms them.',
    },
  )
}

interface LimitOrder {
  /** How many coins to list, in the token's smallest unit. */
  coins: bigint
  /** The price of all the coins together, in satoshis. */
  sats: number
}

export async function listAtPrice(m: CoinMarketPage, { coins, sats }: LimitOrder, rate: number): Promise<string> {
  const { token, symbol, decimals = 0 } = m.coin
  const amt = String(coins)
  const { txid } = await listForSale({ id: token, sym: symbol, amt, dec: decimals, price: sats })
  // Tell the reader, so that the order book shows the listing sooner. The listing stands even if this fails.
  await readerFetchOnce('/api/market/ask', jsonPost({ txid })).catch(() => null)
  return `Listed ${coinsText(coins, m)} for ${formatBsvOrUsd(sats, rate)}. It is in the order book; take it back from Wallet → Manage tokens.`
}
