import type { ChainCoin } from '#chains/catalogue/coins.ts'
import type { KeptZortaSwap } from '#chains/swap/kept-swaps.ts'
import type { LaunchPool } from '#chains/swap/offers.ts'
import { paidTo } from '#chains/swap/payout.ts'
import { zortaStatusText } from '#chains/swap/status.ts'
import type { ZortaAsset } from '#chains/swap/zorta.ts'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { pause } from '#common/clock.ts'
import { formatBsv } from '#common/texts/money.ts'
import { wholeUnits } from '#common/texts/token-amount.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useRead } from '#ui/use-read.ts'
import { StepList, StepLoader } from '#ui/vyk/step-loader.tsx'
import styles from './swap.module.css'

export const ZORTA_SWAP_STEPS = ['Starting', 'Paying Zorta', 'Swapping', 'Done'] as const

const LOOK_MS = 10_000
/** What comes may be so much less than the price that was seen: the order is made a moment later. */
const SHORT_BY = 0.02

interface SwapUnderWayProps {
  swap: KeptZortaSwap
  coin: ChainCoin
  /** This wallet is making its payment. */
  isPaying: boolean
  error: string | null
  pools: readonly LaunchPool[]
  onLaunched: (pool: LaunchPool) => void
  onAnother: () => void
}

/** Where a swap stands, and what came of it. */
export function SwapUnderWay({ swap, coin, isPaying, error, pools, onLaunched, onAnother }: SwapUnderWayProps) {
  const { id, from, to, amount, status, paidTxid, payoutTxid, done } = swap
  const isUnheard = !isPaying && !paidTxid && status === 'waiting'
  const paidOut = status === 'completed' || status === 'underpaid'
  const pageOf = (asset: ZortaAsset, id: string) => (asset === 'BSV' ? explorerTxUrl(id) : coin.tx(id))
  const isSwapped = done && to === 'BSV' && payoutTxid
  const came = useCame(isSwapped ? { txid: payoutTxid, address: swap.toAddress } : null)
  const isShort = came !== null && came < Number(wholeUnits(swap.least ?? '0', 8)) * (1 - SHORT_BY)
  const launched = done && to === 'BSV' && status !== 'failed' && status !== 'expired' ? pools : []

  return (
    <section aria-label="Your swap" className={styles.underWay}>
      <h3>
        {amount} {from} → {to}
      </h3>
      {done ? (
        <>
          {paidOut && <StepList steps={ZORTA_SWAP_STEPS} at={ZORTA_SWAP_STEPS.length} />}
          <Notice tone={status === 'completed' && !isShort ? 'good' : 'bad'}>
            {endText(swap)}
            {came !== null && ` ${formatBsv(came)} BSV arrived.`}
            {/* What came is read of BSV alone; the balance above shows the rest. */}
            {status === 'completed' && to !== 'BSV' && swap.least && ` It promised at least ${swap.least} ${to}.`}
            {isShort && ` It had promised at least ${swap.least}: ask Zorta for the rest, with the order number below.`}
          </Notice>
        </>
      ) : (
        <>
          <StepLoader
            text={isUnheard ? `Your ${amount} ${from} may have gone out.` : statusText(swap, isPaying)}
            steps={ZORTA_SWAP_STEPS}
            at={paidTxid || status === 'seen' || status === 'held' ? 2 : 1}
            sub={subText(isPaying, isUnheard)}
          />
          <ErrorLine text={error} />
        </>
      )}
      <div className={styles.pages}>
        {paidTxid && (
          <Button kind="quiet" onClick={() => openExternalUrl(pageOf(from, paidTxid))}>
            Your payment ↗
          </Button>
        )}
        {payoutTxid && (
          <Button kind="quiet" onClick={() => openExternalUrl(pageOf(to, payoutTxid))}>
            Zorta's payment ↗
          </Button>
        )}
        {paidTxid && (status !== 'completed' || isShort) && (
          <CopyButton kind="quiet" text={id}>
            Copy Zorta's order number
          </CopyButton>
        )}
      </div>
      {launched.length > 0 && (
        <div className={styles.launched}>
          <p>Into a Quenrix coin with it</p>
          {launched.map((pool) => (
            <Button
              key={pool.token}
              icon={pool.icon && <CoinMark src={pool.icon} letter={pool.symbol} size={20} />}
              onClick={() => onLaunched(pool)}
            >
              ${pool.symbol}
            </Button>
          ))}
        </div>
      )}
      {/* Zorta may take minutes or days: that keeps nobody from swapping more. */}
      {!isPaying && (
        <Button kind={done ? 'main' : 'plain'} wide onClick={onAnother}>
          Another swap
        </Button>
      )}
    </section>
  )
}

/** The satoshis that a payout brought, by the chain and not by the partner's word; null until it is read. */
function useCame(payout: { txid: string; address: string } | null): number | null {
  const { data = null } = useRead(payout, async ({ txid, address }, signal) => {
    for (;;) {
      const paid = await paidTo(txid, address)
      if (paid !== null) return paid
      await pause(LOOK_MS, signal)
    }
  })
  return data
}

function endText(swap: KeptZortaSwap): string {
  const { amount, from, status, paidTxid } = swap
  return status === 'expired' && paidTxid
    ? `Your ${amount} ${from} went out, but Zorta says that the order ended before it saw them. Ask Zorta for them, with the order number below.`
    : zortaStatusText(status, swap)
}

function subText(isPaying: boolean, isUnheard: boolean): string | undefined {
  if (isPaying) return undefined
  return isUnheard
    ? 'If so, Zorta swaps it, and you see it here. If it is still in your wallet, nothing was paid, and you can swap again.'
    : 'You can close this: Zorta carries on, and this shows where it stands when you come back.'
}

function statusText(swap: KeptZortaSwap, isPaying: boolean): string {
  const { amount, from, paidTxid, status } = swap
  if (isPaying && !paidTxid) return `Sending your ${amount} ${from} to Zorta…`
  if (paidTxid && status === 'waiting') return `Paid. Zorta is waiting to see your ${from} arrive.`
  return zortaStatusText(status, swap)
}
