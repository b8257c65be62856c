import { useEffect, useReducer } from 'react'
import {
  changeZortaSwap,
  type KeptZortaSwap,
  keptSwaps,
  owedSwapsFor,
  unfinishedSwapsFor,
} from '#chains/swap/kept-swaps.ts'
import { askAboutSwap, isFinal, keepCame, keepHeard } from '#chains/swap/look.ts'
import { isShort, paidTo } from '#chains/swap/payout.ts'
import { every } from '#common/clock.ts'
import { useCoinsHub } from '#ui/coins/coins-hub.ts'
import { Button } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Notice } from '#ui/notice.tsx'
import { endText } from './end-text.ts'
import styles from './swap.module.css'
import { receive } from './use-followed-swap.ts'

const LOOK_MS = 60_000

/**
 * Shows a notice for each swap that ended badly, until the user presses OK here or "Another swap" in the swap's dialog.
 */
export function SwapNotes() {
  const { sol, evm, bells } = useCoinsHub()?.chains.accounts ?? {}
  const addresses = [sol, evm, bells].filter((address) => typeof address === 'string')
  const [, showAgain] = useReducer((last: number) => last + 1, 0)
  const places = addresses.join()
  useEffect(() => {
    if (!places) return
    const look = async () => {
      await Promise.all(places.split(',').flatMap(unfinishedSwapsFor).map(lookAt))
      showAgain()
    }
    void look()
    return every(LOOK_MS, look)
  }, [places])

  const acknowledge = ({ id }: KeptZortaSwap) => {
    changeZortaSwap(id, { isRead: true })
    showAgain()
  }
  return addresses.flatMap(owedSwapsFor).map((swap) => (
    <Notice key={swap.id} tone="warn" title={`${swap.amount} ${swap.from} → ${swap.to}:`}>
      {endText(swap)}
      <div className={styles.read}>
        <CopyButton text={swap.id}>Copy Zorta's order number</CopyButton>
        <Button onClick={() => acknowledge(swap)}>OK</Button>
      </div>
    </Notice>
  ))
}

/**
 * Asks whether a swap has ended, and stores the result. If it went well, the user is told when they open the swap's
 * dialog.
 */
async function lookAt(swap: KeptZortaSwap): Promise<void> {
  const { id, to, toAddress } = swap
  if (swap.status === 'completed') return
  const heard = await askAboutSwap(swap)
  if (!heard || !isFinal(heard)) return
  const { status, payoutTxid } = heard
  const isOnChain = status === 'completed' && to === 'BSV' && payoutTxid
  const came = isOnChain ? await paidTo(payoutTxid, toAddress) : Number.POSITIVE_INFINITY
  // Nobody can say yet how much arrived. The next look asks again.
  if (came === null) return
  // The swap's dialog may have told the user in the meantime. Don't tell them again.
  if (keptSwaps().find((one) => one.id === id)?.done) return
  if (status !== 'completed') keepHeard(id, heard)
  else {
    changeZortaSwap(id, { status, payoutTxid, done: isShort(swap, came) })
    keepCame(id, came)
  }
  receive(swap)
}
