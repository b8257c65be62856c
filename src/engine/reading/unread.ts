// Notes what could not be read, so that it is only asked for again after a while.
import { now } from '#common/clock.ts'
import { UNREAD_RETRY_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** Whether something could not be read a short time ago. `name` is a txid, an outpoint or the id of a collection. */
export const unreadLately = ({ unread }: MasterWallet, name: string): boolean =>
  now() - (unread.get(name) ?? 0) < UNREAD_RETRY_MS

export const noteUnread = ({ unread }: MasterWallet, name: string): void => {
  unread.set(name, now())
}
