// Notes a listing before its payment leaves, so that it can be taken back even if the app is closed before the answer.
import { isUnpaid } from '#common/errors.ts'
import { noRoomFor } from '#common/storage/storage.ts'
import type { StoredList } from '#common/storage/stored-list.ts'
import type { Listed } from '#common/types/facade-assets.ts'
import type { OnSigned } from '#common/types/payments.ts'

/**
 * Puts something up for sale with `pay`. Its entry is in `list` from the signature on, and is removed only if the
 * payment certainly did not go out.
 */
export async function keepFromSigning<Entry extends { lock: string }>(
  list: StoredList<Entry>,
  entryAt: (lock: string) => Entry,
  pay: (onSigned: OnSigned) => Promise<Listed>,
): Promise<Listed> {
  const forget = (lock: string) => list.drop((entry) => entry.lock === lock)
  const keep = (lock: string) => {
    forget(lock)
    return list.add(entryAt(lock))
  }
  let signed = ''
  try {
    const listed = await pay(({ txid }) => {
      // The payment was signed again with other coins, so the first one never left.
      if (signed) forget(signed)
      signed = `${txid}_0`
      if (!keep(signed)) throw noRoomFor('your listing')
    })
    if (listed.lock !== signed) keep(listed.lock)
    return listed
  } catch (error) {
    if (signed && isUnpaid(error)) forget(signed)
    throw error
  }
}
