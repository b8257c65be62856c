import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { PENDING_CHANGE_MS } from '../limits.ts'

/** Own change that the chain need not list yet. */
export const isFreshChange = ({ pendingChange, createdAt = 0 }: Coin): boolean =>
  pendingChange === true && now() - createdAt <= PENDING_CHANGE_MS
