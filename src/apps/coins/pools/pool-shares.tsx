/*
 * Shows a coin's pool and lets the user put money in or take shares out. `PoolSharePanel` reads
 * the pool for the active signer and owns the one `work` that both halves share, so a question, a
 * running action and its result appear in one place, and the buttons of both halves wait while it
 * is busy. `Holdings` takes out the user's own shares or those of a seat, and `AddToPool` turns
 * typed money into a quote and then an order. After an action the parent is told at once, and the
 * shares are read again a little later.
 */
import { pause } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { TypedSats } from '#common/paying/moved-price.ts'
import { formatBsvOrUsd } from '#common/texts/money.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { AssetsOfWallet } from '#common/types/facade-assets.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { coinsText, priceText, wholeCoins } from '#pieces/coins/trade/quote.ts'
import { Button } from '#ui/controls/button.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useSigner } from '#ui/people/use-people.ts'
import { useRead } from '#ui/use-read.ts'
import { readAddQuote, readPool } from '../reading/markets.ts'
import type { PoolSeat, PoolView } from '../reading/records.ts'
import { useLater } from '../use-later.ts'
import { PoolPanel } from './pool-panel.tsx'
import type { PoolProps } from './start-pool.tsx'
import { LEAST_SATS, useTypedMoney } from './typed-money.ts'
import { useQuestion } from './use-question.ts'

/**
 * An amount must stand this long before a quote is read for it, so that typing does not send a
 * request per key.
 */
const TYPING_MS = 350
const AGAIN_MS = 5_000
/** The least that must come back when shares are taken out, in percent of what the user was shown. */
const LEAST_PERCENT = 99

/**
 * Parts under 1% get three decimals, since one would round the smallest to nothing: 0.0004 gives
 * 0.040%, while 0.25 gives 25.0%.
 */
const partText = (part: number): string => `${(part * 100).toFixed(part < 0.01 ? 3 : 1)}%`

// While an order runs, a second one for the same coin and about the same BSV counts as the same purchase. The number of
// coins is not compared, because it follows the pool's price and may change between two presses.
const addToPool = onePurchase(
  (order: Parameters<AssetsOfWallet['addToPool']>[0]) => window.quenrix.wallet.addToPool(order),
  ([{ token, bsvSats }]) => [token, new TypedSats(bsvSats)],
)
/**
 * Here the number of shares is compared exactly, and so is the seat: taking out the user's own
 * shares and taking out those of #1 are two different orders.
 */
const takeFromPool = onePurchase(
  (order: Parameters<AssetsOfWallet['takeFromPool']>[0]) => window.quenrix.wallet.takeFromPool(order),
  ([order]) => [order.token, order.as, order.shares],
)

/**
 * Without `as`, the user's own position and a seat have the same shape, so `told`, `worth` and
 * `take` serve both.
 */
type Holding = Omit<PoolSeat, 'as'>

/** Shows what is in a coin's pool and how much of it is the user's. Lets them add money or take it out. */
export function PoolSharePanel({ market, rate, held, onDone, tell }: PoolProps) {
  const { token, symbol } = market.coin
  // A market without a pool counts as zeros, so the conversions to `Number` and `BigInt` below
  // have something to parse.
  const { bsv = '0', coins = '0' } = market.pool ?? {}
  const runLater = useLater()
  const holder = useSigner()?.address ?? ''
  // The contents of the pool are the version of this read: a swap or a deposit that changes them
  // also changes what the user's shares are worth.
  const pool = useRead({ token, holder }, (asked) => readPool(asked.token, asked.holder), {
    version: `${bsv} ${coins}`,
  })
  const work = useQuestion({
    tell,
    // The wait applies only to the second read of the shares; `onDone` does not wait for it.
    onDone: () => {
      runLater(AGAIN_MS, pool.again)
      onDone()
    },
  })

  // The form for adding is keyed by the coin, so a change of coin mounts a new one and an amount
  // typed for the last coin is not carried over.
  return (
    <PoolPanel title="Its pool" hint="anyone can add to it" work={work}>
      <p>
        {formatBsvOrUsd(Number(bsv), rate)} and {coinsText(BigInt(coins), market)}
        {pool.data && BigInt(pool.data.shares.total) > 0n && sharesLine(pool.data)}. Every swap pays 2.3%: 0.3% stays in
        the pool, so its shares grow, and 1% each goes to #1 and #2 as shares.
      </p>
      <Holdings market={market} rate={rate} work={work} pool={pool.data} />
      <AddToPool key={`${symbol} ${token}`} market={market} rate={rate} held={held} work={work} />
    </PoolPanel>
  )
}

const sharesLine = ({ shares }: PoolView): string =>
  ` · ${formatTokenAmount(shares.total)} shares, ${formatTokenAmount(shares.locked)} locked for good`

interface PartProps extends Pick<PoolProps, 'market' | 'rate'> {
  work: ReturnType<typeof useQuestion>
}

/** Shows the user's pool shares. If the user holds the number #1 or #2, shows the shares of that number, too. */
function Holdings({ market, rate, work, pool }: PartProps & { pool: PoolView | undefined }) {
  const { token } = market.coin
  const own = pool?.position
  const worth = ({ bsv, coins }: Holding) => `${formatBsvOrUsd(bsv, rate)} and ${coinsText(BigInt(coins), market)}`
  const told = (holding: Holding) =>
    `${formatTokenAmount(holding.shares)} shares (${partText(holding.part)} of the pool), worth about ${worth(holding)}.`

  // `seat` decides both the wording and whose shares are spent. Without it, the order has no `as`
  // field at all.
  const take = (holding: Holding, seat?: PoolSeat['as']) =>
    work.ask(() => ({
      question: `Take ${seat ? `${seat}'s` : 'your'} share out of the pool?`,
      line: seat
        ? `About ${worth(holding)} come to this wallet, and ${seat}'s ${formatTokenAmount(holding.shares)} shares are spent.`
        : `About ${worth(holding)} come back to this wallet, and your ${formatTokenAmount(holding.shares)} shares are spent.`,
      yes: 'Take it out',
      doing: `Taking ${seat ? `${seat}'s` : 'your'} share out…`,
      // The limits come from the same `holding` the question was built from, so they hold the
      // order to what the user agreed to. Both are rounded down: 10,001 sats give at least 9,900,
      // and 150 of the smallest coin unit give at least 148.
      act: async () => {
        const taken = await takeFromPool({
          token,
          ...(seat && { as: seat }),
          shares: holding.shares,
          minSats: Math.floor((holding.bsv * LEAST_PERCENT) / 100),
          minCoins: String((BigInt(holding.coins) * BigInt(LEAST_PERCENT)) / 100n),
        })
        const got = `${formatBsvOrUsd(Number(taken.sats), rate)} and ${coinsText(BigInt(taken.coins), market)}`
        return `Taken out (${taken.txid.slice(0, 8)}…): ${got}.`
      },
    }))

  // Seats without shares are left out, so no button offers to take out nothing. Until the pool has
  // been read, the list is empty.
  const seats = own?.seats.filter(({ shares }) => BigInt(shares) > 0n) ?? []
  return (
    <>
      {own && BigInt(own.shares) > 0n ? (
        <>
          <p>Your share: {told(own)}</p>
          <Button disabled={work.task.busy} onClick={() => take(own)}>
            Take my share out
          </Button>
        </>
      ) : (
        <p>You hold no share of this pool yet.</p>
      )}
      {seats.map((seat) => (
        <div key={seat.as}>
          <p>
            {seat.as}'s share: {told(seat)}
          </p>
          <Button disabled={work.task.busy} onClick={() => take(seat, seat.as)}>
            Take {seat.as}'s share out
          </Button>
        </div>
      ))}
    </>
  )
}

function AddToPool({ market, rate, held, work }: PartProps & { held: bigint }) {
  const { token } = market.coin
  const { sats, text, type, unit } = useTypedMoney(rate)
  // The pause stands before the request and gets the signal, so an amount that is replaced in time
  // costs no request. Only a failed quote becomes null, which brings the general help text back.
  const quoteFor = async (asked: { token: string; sats: number }, signal: AbortSignal) => {
    await pause(TYPING_MS, signal)
    return readAddQuote(asked.token, asked.sats).catch(() => null)
  }
  // The pool's contents decide its price. When they change, read a new quote.
  const version = `${market.pool?.bsv} ${market.pool?.coins}`
  // An amount below the least asks for nothing: 999 sats pass null, 1,000 pass the coin and the
  // amount.
  const read = useRead(sats >= LEAST_SATS ? { token, sats } : null, quoteFor, { version })
  // An answer holds either a quote or an error text. Only a quote enables the button; the error
  // text goes into the help line.
  const quote = read.data && 'coins' in read.data ? read.data : null
  const help = quote
    ? `It takes ${coinsText(BigInt(quote.coins), market)} with it, at the pool's price (you hold ${formatCompact(wholeCoins(held, market))}), for ${formatTokenAmount(quote.shares)} shares.`
    : read.data && 'error' in read.data
      ? read.data.error
      : "Add both sides at the pool's price: say the BSV, and it works out the coins."

  const ask = () =>
    work.ask(() => {
      // Both checks come before the question is returned, so the user is not asked to confirm an
      // order that can't be filled. The comparison with `held` is in the smallest unit, free of
      // rounding.
      if (!quote) throw new Failure('invalid', 'Say how much BSV to add: at least 1,000 sats.')
      const coins = coinsText(BigInt(quote.coins), market)
      if (BigInt(quote.coins) > held)
        throw new Failure('invalid', `That takes ${coins} and you hold ${formatCompact(wholeCoins(held, market))}.`)
      return {
        question: `Add ${priceText(sats, rate)} and ${coins} to the pool?`,
        line: `You get ${formatTokenAmount(quote.shares)} shares. They earn their part of the 0.3% every swap leaves in the pool, and you can take them out any time.`,
        yes: 'Add them',
        doing: 'Adding to the pool…',
        act: async () => {
          // The quoted coins go along as the upper limit, the same number the question named. The
          // field is cleared only once the order has succeeded, so a failed one leaves the amount
          // in place for another try.
          const added = await addToPool({ token, bsvSats: sats, maxCoins: quote.coins })
          type('')
          return `Added (${added.txid.slice(0, 8)}…): ${formatTokenAmount(added.shares)} shares are yours.`
        },
      }
    })

  return (
    <>
      <AmountField
        label="BSV to add"
        aria-label="How much BSV to add"
        unit={unit}
        placeholder="0"
        value={text}
        disabled={work.task.busy}
        onChange={type}
        hint={help}
        means={() => help}
      />
      <Button kind="main" wide busy={work.task.busy} disabled={!quote} onClick={ask}>
        {work.task.busy ? '…' : 'Add to the pool'}
      </Button>
    </>
  )
}
