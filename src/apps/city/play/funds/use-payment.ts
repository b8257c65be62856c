import { useState } from 'react'
import { isUnpaid } from '#common/errors.ts'
import { useAction } from '#ui/use-action.ts'

/**
 * The one payment that a dialog makes. If it failed but may have been paid, `isPaid` is true, and the dialog must not
 * offer it again.
 */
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
