/*
 * Renders one swap: as steps with a line on what is happening while it is under way, and as a
 * notice with the result once it is done. The swap belongs to the caller, who passes in newer
 * copies and hears about button presses through callbacks. For a finished swap into BSV, the
 * amount that arrived is read from the chain, and until it is known the result is judged by the
 * status alone. The texts depend on whether this wallet is still paying and whether a payment id
 * is known.
 */
import type { ChainCoin } from '#chains/catalogue/coins.ts'
import type { KeptZortaSwap } from '#chains/swap/kept-swaps.ts'
import { keepCame } from '#chains/swap/look.ts'
import type { LaunchPool } from '#chains/swap/offers.ts'
import { isShort, paidTo } from '#chains/swap/payout.ts'
import { zortaStatusText } from '#chains/swap/status.ts'
import type { ZortaAsset } from '#chains/swap/zorta.ts'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { pause } from '#common/clock.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { openExternalUrl } from '#ui/open-external.ts'
import { useRead } from '#ui/use-read.ts'
import { StepList, StepLoader } from '#ui/vyk/step-loader.tsx'
import { endText } from './end-text.ts'
import styles from './swap.module.css'

/**
 * The component refers to these by position: 1 while paying, 2 once a payment is known or seen,
 * and the full length when paid out. Adding or moving a step means changing those numbers, too.
 */
export const ZORTA_SWAP_STEPS = ['Starting', 'Paying Zorta', 'Swapping', 'Done'] as const

/**
 * The pause between two tries to read a payout that cannot be read yet.
 */
const LOOK_MS = 10_000

interface SwapUnderWayProps {
  swap: KeptZortaSwap
  coin: ChainCoin
  /** Whether this wallet is paying for the swap right now. */
  isPaying: boolean
  /**
   * Shown only while the swap is not done; after that the notice takes its place.
   */
  error: string | null
  pools: readonly LaunchPool[]
  onLaunched: (pool: LaunchPool) => void
  onAnother: () => void
}

/** Shows the progress of a swap, and then its result. */
export function SwapUnderWay({ swap, coin, isPaying, error, pools, onLaunched, onAnother }: SwapUnderWayProps) {
  const { id, from, to, amount, status, paidTxid, payoutTxid, done } = swap
  // No payment is running and no payment id is known, yet Zorta has seen nothing: the money may or
  // may not have left. A status such as 'seen' ends this doubt.
  const isUnheard = !isPaying && !paidTxid && status === 'waiting'
  // An underpaid order counts as paid out, so its steps show as complete, but `isBad` still gives
  // it the bad tone.
  const paidOut = status === 'completed' || status === 'underpaid'
  const pageOf = (asset: ZortaAsset, id: string) => (asset === 'BSV' ? explorerTxUrl(id) : coin.tx(id))
  // A fresh reading wins over the amount kept with the swap. Payouts in another coin are not read
  // here.
  const came = useCame(done && to === 'BSV' ? swap : null) ?? swap.came ?? null
  // An unknown amount is not held against the swap. If 5.83 BSV was promised and 5 arrived, the
  // notice turns bad once the 5 is known.
  const isBad = done && (status !== 'completed' || (came !== null && isShort(swap, came)))
  const launched = done && to === 'BSV' && paidOut ? pools : []

  return (
    <section aria-label="Your swap" className={styles.underWay}>
      <h3>
        {amount} {from} → {to}
      </h3>
      {done ? (
        <>
          {paidOut && <StepList steps={ZORTA_SWAP_STEPS} at={ZORTA_SWAP_STEPS.length} />}
          <Notice tone={isBad ? 'bad' : 'good'}>{endText(swap, came)}</Notice>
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
        {(isBad || (paidTxid && !done)) && (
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
      {/* The user can start another swap now: this one may take minutes or days. */}
      {!isPaying && (
        <Button kind={done ? 'main' : 'plain'} wide onClick={onAnother}>
          Another swap
        </Button>
      )}
    </section>
  )
}

/** Reads from the chain how many satoshis a swap has paid out; null until that is known. */
function useCame(swap: KeptZortaSwap | null): number | null {
  // Accepts null because a hook must run on every render, even while there is nothing to read.
  // Without both ids the key is null as well.
  const { id, payoutTxid = null, toAddress } = swap ?? {}
  const { data = null } = useRead(id && payoutTxid ? { id, payoutTxid, toAddress } : null, async (payout, signal) => {
    for (;;) {
      const came = await paidTo(payout.payoutTxid, payout.toAddress ?? '')
      // `paidTo` gives null while the amount is unknown, so 0 would be a real answer and ends the
      // loop. The amount is kept with the swap before it is returned.
      if (came !== null) return keepCame(payout.id, came)
      await pause(LOOK_MS, signal)
    }
  })
  return data
}

function subText(isPaying: boolean, isUnheard: boolean): string | undefined {
  if (isPaying) return undefined
  return isUnheard
    ? 'If so, Zorta swaps it, and you see it here. If it is still in your wallet, nothing was paid, and you can swap again.'
    : 'You can close this: Zorta carries on, and this shows where it stands when you come back.'
}

/**
 * The order of the checks matters: `isPaying` may still be true after the payment id is known, and
 * the text must then say "Paid", not "Sending". The caller handles the case where nobody knows
 * whether the money left.
 */
function statusText(swap: KeptZortaSwap, isPaying: boolean): string {
  const { amount, from, paidTxid, status } = swap
  if (isPaying && !paidTxid) return `Sending your ${amount} ${from} to Zorta…`
  if (paidTxid && status === 'waiting') return `Paid. Zorta is waiting to see your ${from} arrive.`
  return zortaStatusText(status, swap)
}
