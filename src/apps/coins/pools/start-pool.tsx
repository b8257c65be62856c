import { useState } from 'react'
import { Failure } from '#common/errors.ts'
import { formatPriceSats, SATS_PER_BSV } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { amountIn } from '#common/texts/typed-amount.ts'
import { coinsText, priceText, wholeCoins } from '#pieces/coins/trade/quote.ts'
import { coinUnit, partText } from '#pieces/coins/trade/typed.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import type { News } from '#ui/use-work.ts'
import type { CoinMarket } from '../reading/records.ts'
import { PoolPanel } from './pool-panel.tsx'
import { LEAST_SATS, useTypedMoney } from './typed-money.ts'
import { useQuestion } from './use-question.ts'

export interface PoolProps {
  market: CoinMarket
  rate: number
  /** How much of the coin the wallet can spend, in the smallest unit. */
  held: bigint
  onDone: () => void
  /** Shows how an action ended if its panel was closed in the meantime. */
  tell: (news: News) => void
}

/** What the held coins are worth, as text for the money field. */
function worthText(market: CoinMarket, held: bigint, rate: number): string {
  const worth = (wholeCoins(held, market) * (market.price ?? 0)) / (rate || SATS_PER_BSV)
  return worth > 0 ? String(Number(worth.toFixed(2)) || '') : ''
}

/** Lets anybody start the pool of a coin that has sold out, but whose pool does not open by itself. */
export function StartPoolPanel({ market, rate, held, isMaker, ...ends }: PoolProps & { isMaker: boolean }) {
  const { token, symbol } = market.coin
  const unit = coinUnit(market)
  const money = useTypedMoney(rate, worthText(market, held, rate))
  const [typedCoins, setTypedCoins] = useState<string | null>(null)
  // The box that locks the pool is ticked at first if the active wallet made the coin. A switch to or from that wallet
  // resets the box.
  const [choice, setChoice] = useState({ isMaker, locked: isMaker })
  if (choice.isMaker !== isMaker) setChoice({ isMaker, locked: isMaker })
  const work = useQuestion(ends)

  const { sats } = money
  const { locked } = choice
  const coinsTyped = typedCoins ?? (held > 0n ? partText(held, 100, unit) : '')
  const coins = amountIn(coinsTyped, unit)
  const startPrice = coins > 0n && sats > 0 ? sats / wholeCoins(coins, market) : 0

  const ask = () =>
    work.ask(() => {
      if (coins < 1n || sats < LEAST_SATS)
        throw new Failure('invalid', 'Put in some of each: at least 1,000 sats and one coin.')
      if (coins > held) throw new Failure('invalid', `You hold ${coinsText(held, market)}.`)
      const both = `${priceText(sats, rate)} and ${coinsText(coins, market)}`
      const starts = `It starts at ${formatPriceSats(startPrice, rate)} a coin.`
      return {
        question: `Start $${symbol}'s pool with ${both}${locked ? ', locked for good' : ''}?`,
        line: locked
          ? `${starts} Like a new coin's pool, what goes in stays in for good: nobody can pull it out, you included. #1 and #2 hold 1% of its shares each. Anyone can add to it.`
          : `${starts} You hold the pool's shares, all but a thousand kept in it for good, so it is never emptied: they earn their part of the 0.3% every swap leaves in the pool, and you can take them out any time. Anyone can add to it.`,
        yes: 'Start the pool',
        doing: 'Opening the pool…',
        act: async () => {
          const order = { token, bsvSats: sats, coins: String(coins), lockShares: locked }
          const { txid } = await window.quenrix.wallet.openPool(order)
          return `$${symbol}'s pool is open (${txid.slice(0, 8)}…). It shows here in a moment, any swap can trade it, and ${locked ? 'what you put in stays in for good' : 'its shares are yours'}.`
        },
      }
    })

  return (
    <PoolPanel title="Start its pool" hint="anyone can" work={work}>
      <p>
        ${symbol} sold every step of its ladder before pools began, so nothing trades it yet. Put in BSV and ${symbol}{' '}
        from your wallet and it trades here, on Zorta and on any swap, by the pool's rule.
        {!locked && ' You hold its shares and can take them out any time.'}
      </p>
      <AmountField
        label="BSV to put in"
        aria-label="How much BSV"
        unit={money.unit}
        placeholder="0"
        value={money.text}
        disabled={work.task.busy}
        onChange={(value) => money.type(value)}
      />
      <AmountField
        label={`$${symbol} to put in`}
        aria-label="How many coins"
        unit={unit}
        means={() => `you hold ${formatCompact(wholeCoins(held, market))}`}
        hint={`you hold ${formatCompact(wholeCoins(held, market))}`}
        placeholder="0"
        value={coinsTyped}
        disabled={work.task.busy}
        onChange={setTypedCoins}
      />
      <Check
        label="Lock it like a new coin's pool:"
        hint={`what goes in stays in for good, so nobody can pull it out, you included. #1 and #2 hold 1% of its shares each.${isMaker ? ' You made this coin, so this is what makes it safe to buy.' : ''}`}
        checked={locked}
        disabled={work.task.busy}
        onChange={(next) => setChoice({ isMaker, locked: next })}
      />
      <p>
        {startPrice > 0
          ? `It starts at ${formatPriceSats(startPrice, rate)} a coin${market.price ? `; it last traded at ${formatPriceSats(market.price, rate)}` : ''}.`
          : 'The starting price is the BSV over the coins.'}
      </p>
      {/* Hide the button once the pool has started: the market shows it only later, and money in a second pool would be
          lost. */}
      {!work.task.done && (
        <Button kind="main" wide busy={work.task.busy} onClick={ask}>
          {work.task.busy ? 'Starting…' : `Start $${symbol}'s pool${locked ? ', locked' : ''}`}
        </Button>
      )}
    </PoolPanel>
  )
}
