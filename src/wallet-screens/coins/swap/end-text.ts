import type { KeptZortaSwap } from '#chains/swap/kept-swaps.ts'
import { isShort } from '#chains/swap/payout.ts'
import { FORGOTTEN, zortaStatusText } from '#chains/swap/status.ts'
import { formatBsv } from '#common/texts/money.ts'

/**
 * Tells the user how a swap ended, and what they can do. `came` is how many satoshis arrived; null if that is unknown,
 * or if the swap was not for BSV.
 */
export function endText(swap: KeptZortaSwap, came = swap.came ?? null): string {
  const { amount, from, to, status, paidTxid, least } = swap
  const gave = `${amount} ${from}`
  if (status === FORGOTTEN)
    return `Your ${gave} ${paidTxid ? 'went' : 'may have gone'} out, but Zorta no longer knows the order. If your ${to} never arrived, ask Zorta, and give them the order number below.`
  if (status === 'expired')
    return paidTxid
      ? `Your ${gave} went out, but Zorta says that the order ended before it arrived. Ask Zorta for it, and give the order number below.`
      : `${zortaStatusText(status, swap)} If your ${gave} left your wallet all the same, ask Zorta for it, and give the order number below.`
  const parts = [
    zortaStatusText(status, swap),
    came !== null && `${formatBsv(came)} BSV arrived.`,
    // The wallet doesn't check how much of another coin arrived. Name the promised amount, so that the user can
    // compare.
    status === 'completed' && to !== 'BSV' && least && `It promised at least ${least} ${to}.`,
    came !== null &&
      isShort(swap, came) &&
      `It had promised at least ${least}: ask Zorta for the rest, and give the order number below.`,
  ]
  return parts.filter(Boolean).join(' ')
}
