import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { PENDING_CHANGE_MS } from '../limits.ts'

/** Whether a coin is the wallet's own change, and so recent that the chain may not list it yet. */
export const isFreshChange = ({ pendingChange, createdAt = 0 }: Coin): boolean =>
  pendingChange === true && now() - createdAt <= PENDING_CHANGE_MS
