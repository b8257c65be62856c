// Keeps the user from opening a second pool for the same coin, because the money in it would be lost. The reader shows
// a new pool only after a while, so this device notes the pools that it opened.
import { now } from '#common/clock.ts'
import { Failure, isUnpaid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { writeNote } from '#common/storage/storage.ts'
import { storedList } from '#common/storage/stored-list.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { wentOut } from '../tx/raw-transaction.ts'

const KEPT_MS = 24 * 3_600_000

interface Opened {
  token: string
  txid: string
  /** Milliseconds since 1970. */
  at: number
}

const isOpened = (value: unknown): value is Opened =>
  typeof pick(value, 'token') === 'string' &&
  typeof pick(value, 'txid') === 'string' &&
  typeof pick(value, 'at') === 'number'

const opened = storedList('quenrix.pools.opened.v1', isOpened, writeNote)

/** Opens a coin's pool with `pay`. Throws if this device has opened one in the past 24 hours, or may have. */
export async function openOnce<Answer>(token: string, pay: (onSigned: OnSigned) => Promise<Answer>): Promise<Answer> {
  let signed = ''
  const forget = (gone: string) => opened.drop(({ txid, at }) => txid === gone || at < now() - KEPT_MS)
  const before = opened.all().find((pool) => pool.token === token)
  if (before && (await wentOut(before.txid, before.at)) === false) forget(before.txid)
  try {
    return await pay(({ txid }) => {
      // If the wallet signed twice, the first payment never went out, so forget it. Forget this payment, too, if an
      // earlier press noted it: sending the same payment again opens no second pool.
      forget(signed)
      forget(txid)
      if (opened.all().some((pool) => pool.token === token))
        throw new Failure(
          'refused',
          "You opened this coin's pool already, so nothing was sent this time. If it does not show in ten minutes, try again.",
        )
      signed = txid
      opened.add({ token, txid, at: now() })
    })
  } catch (error) {
    if (signed && isUnpaid(error)) forget(signed)
    throw error
  }
}
