import { stepsToHold } from '#chain/pools/shares.ts'
import { formatCompact } from '#common/texts/numbers.ts'
import { wholeCoins } from '#pieces/coins/trade/quote.ts'
import { Button } from '#ui/controls/button.tsx'
import { useRead } from '#ui/use-read.ts'
import { readLaunch } from '../reading/markets.ts'
import type { LaunchView } from '../reading/records.ts'
import { PoolPanel } from './pool-panel.tsx'
import type { PoolProps } from './start-pool.tsx'
import { useQuestion } from './use-question.ts'

/**
 * Returns how many steps of a coin's ladder the wallet would hold back for a pool, and how many coins those steps have,
 * in the smallest unit. Returns null if the wallet can't hold back any.
 */
export function planToHold({ desk, held, graduated, steps }: LaunchView): { count: number; amt: bigint } | null {
  if (!desk || held || graduated) return null
  const plan = stepsToHold(
    steps,
    steps.reduce((sum, { amt }) => sum + BigInt(amt), 0n),
  )
  return plan && { count: plan.steps.length, amt: plan.amt }
}

/** Lets a coin's maker hold back a part of the ladder for a pool, while the ladder is still selling. */
export function GivePoolPanel({ market, onDone, tell }: Pick<PoolProps, 'market' | 'onDone' | 'tell'>) {
  const { token, symbol } = market.coin
  const launch = useRead(token, readLaunch)
  const work = useQuestion({ onDone, tell })
  const plan = launch.data ? planToHold(launch.data) : null
  const isDone = work.task.done !== ''
  if (!plan && !isDone) return null

  const coins = `${formatCompact(wholeCoins(plan?.amt ?? 0n, market))} $${symbol}`
  const steps = plan?.count === 1 ? '1 most expensive step' : `${plan?.count} most expensive steps`
  const ask = () =>
    work.ask(() => ({
      question: `Hold ${coins} in its pot for its pool?`,
      line: `Its ${steps} come off the ladder. When the rest sells out, the pot and those coins become its pool, not yours: none of the pot goes to you. This cannot be undone.`,
      yes: 'Hold them',
      doing: 'Holding them back…',
      act: async () => {
        const { txid } = await window.quenrix.wallet.poolFromLadder({ launch: launch.data?.txid ?? '' })
        return `$${symbol} has a pool now: ${coins} held in its pot (${txid.slice(0, 8)}…). When the last step sells, its pool opens.`
      },
    }))
  return (
    <PoolPanel title="Give it a pool" hint={`you made $${symbol}`} work={work}>
      {!isDone && (
        <>
          <p>
            Take its {steps} off the ladder ({coins}, about a fifth) and hold them in its pot. When the rest sells out,
            the pot (less 1% each to #1 and #2) and those coins become its pool, so it keeps trading here, on Zorta and
            on any swap, and the pot does not go to you.
          </p>
          <Button kind="main" wide busy={work.task.busy} onClick={ask}>
            {work.task.busy ? 'Holding…' : `Give $${symbol} a pool`}
          </Button>
        </>
      )}
    </PoolPanel>
  )
}
