// Asks our partner Zorta how a kept swap stands, and notes the answer.
import { timeSince } from '#common/clock.ts'
import { changeZortaSwap, type KeptZortaSwap, keptSwaps } from './kept-swaps.ts'
import { isShort } from './payout.ts'
import { FORGOTTEN, ZORTA_FINAL_STATUSES, type ZortaPayment, zortaSwapStatus } from './status.ts'
import { UnknownToZorta } from './zorta.ts'

/**
 * How old an order must be before "unknown" means that the partner has forgotten it. After a restart, the partner may
 * not know a younger one for a while.
 */
const YOUNG_MS = 3_600_000

type Heard = Pick<ZortaPayment, 'status' | 'payoutTxid'>

/** Asks the partner about a swap. Returns null if that fails, or if the partner does not know a young order. */
export const askAboutSwap = ({ id, createdAt, payoutTxid }: KeptZortaSwap): Promise<Heard | null> =>
  zortaSwapStatus(id).catch((failure: unknown) =>
    failure instanceof UnknownToZorta && timeSince(createdAt) > YOUNG_MS ? { status: FORGOTTEN, payoutTxid } : null,
  )

export const isFinal = ({ status }: Heard): boolean => status === FORGOTTEN || ZORTA_FINAL_STATUSES.includes(status)

/** Saves what the partner said. A swap that ended badly is shown from then on until the user has read that. */
export function keepHeard(id: string, { status, payoutTxid }: Heard): KeptZortaSwap | null {
  const done = isFinal({ status, payoutTxid })
  return changeZortaSwap(id, { status, payoutTxid, done, ...(done && status !== 'completed' && { isRead: false }) })
}

/** Saves what the payout brought (satoshis) if that is clearly less than was promised. Returns the same amount. */
export function keepCame(id: string, came: number): number {
  const swap = keptSwaps().find((one) => one.id === id)
  if (swap && isShort(swap, came)) changeZortaSwap(id, { came, isRead: swap.isRead ?? false })
  return came
}
