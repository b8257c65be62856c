import { useState } from 'react'
import { isUnpaid } from '#common/errors.ts'
import { useAction } from '#ui/use-action.ts'

/** A dialog's one payment. What may have been paid is not offered again: `isPaid` takes its button away. */
export function usePayment<Args extends unknown[]>(pay: (...args: Args) => Promise<void>) {
  const [isPaid, setPaid] = useState(false)
  const { run, busy, error } = useAction(async (...args: Args) => {
    if (isPaid) return
    try {
      await pay(...args)
    } catch (failure) {
      setPaid(!isUnpaid(failure))
      throw failure
    }
  })
  return { run, busy, error, isPaid }
}
