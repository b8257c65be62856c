// Payments that ended while their user was locking the wallet. Nobody heard how, and whoever does not know pays again: so the wallet
// says it when it is opened next.
import { timeSince } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { EndedPayment } from '#common/types/wallet.ts'
import { OUR_PAYS_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'

interface Ended extends EndedPayment {
  /** Of a coin that it spent: it tells whose payment it was. */
  address: string
}

const isEnded = (row: unknown): row is Ended =>
  ['txid', 'address'].every((name) => typeof pick(row, name) === 'string') &&
  ['at', 'sent'].every((name) => typeof pick(row, name) === 'number') &&
  typeof pick(row, 'isOut') === 'boolean'

const ended = storedList('quenrix.wallet.behind-lock.v1', isEnded)

const isOld = ({ at }: Ended): boolean => timeSince(at) > OUR_PAYS_MS

export function noteBehindLock(payment: Ended): void {
  ended.drop((one) => one.txid === payment.txid || isOld(one))
  ended.add(payment)
}

/** Those of this wallet, of the last day. */
export const endedBehindLock = (wallet: MasterWallet): EndedPayment[] =>
  ended
    .all()
    .filter((one) => !isOld(one) && wallet.lookupKey(one.address))
    .map(({ txid, at, sent, isOut }) => ({ txid, at, sent, isOut }))
