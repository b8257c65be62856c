import { useRef, useState } from 'react'
import { unixNow } from '#common/clock.ts'
import { cleanErrorText } from '#common/errors.ts'
import { readAs } from '#common/shape.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { postAdminRecord } from '#people/reader/admin.ts'
import { useTellWhoLeft } from '#ui/use-work.ts'
import { timeZoneFields } from '../formats.ts'
import { Split, type SplitRecord } from './record.ts'

type Fields = Readonly<Record<string, unknown>>

export interface Books {
  /** The key of the action under way; null if there is none. Only one action runs at a time. */
  readonly busy: string | null
  /** Why the last action failed, and the key of that action. */
  readonly error: { readonly key: string; readonly text: string } | null
  fail(key: string, text: string): void
  clear(): void
  /**
   * Runs a task as the action `key`, and returns whether it succeeded. If another action is under way, returns false
   * and runs nothing.
   */
  run(key: string, task: () => Promise<unknown>): Promise<boolean>
  /** Asks the reader to change the books, and shows the new record. Returns whether that worked. */
  ask(key: string, path: string, fields: Fields): Promise<boolean>
  /**
   * Tells the reader about a payment between the founders, and throws if that fails. If the reader asks for proof, the
   * wallet proves that it made the payment.
   */
  prove(path: string, fields: Fields): Promise<void>
}

interface Kept {
  onSplit: (split: SplitRecord) => void
  reload: () => void
}

/** Prevents double entries: a second press while an entry is under way doesn't send it again. */
const order = onePurchase((path: string, fields: Fields) => postAdminRecord(path, { ...fields, ...timeZoneFields }))

/** Runs the actions of the split's forms, one at a time, and keeps the last error for them. */
export function useBooks({ onSplit, reload }: Kept): Books {
  const [busy, setBusy] = useState<string | null>(null)
  const [error, setError] = useState<Books['error']>(null)
  const isBusy = useRef(false)
  const tellWhoLeft = useTellWhoLeft()

  const post = async (path: string, fields: Fields): Promise<Record<string, unknown>> => {
    const answer = await order(path, fields)
    const split = readAs(Split, answer.split)
    if (split) onSplit(split)
    return answer
  }
  const prove = async (path: string, fields: Fields) => {
    const { prove: wanted } = await post(path, { ...fields, canProve: true })
    if (!Array.isArray(wanted)) return
    const proofT = unixNow()
    // If the wallet can't make the proofs, the reader goes by what it sees on chain.
    const proofs = await window.quenrix.wallet.proveAddresses(wanted.map(String), proofT).catch(() => ({}))
    await post(path, { ...fields, canProve: true, proofs, proofT })
  }
  const run = async (key: string, task: () => Promise<unknown>) => {
    if (isBusy.current) return false
    isBusy.current = true
    setBusy(key)
    setError(null)
    try {
      await task()
      return true
    } catch (thrown) {
      const text = cleanErrorText(thrown)
      setError({ key, text })
      tellWhoLeft({ tone: 'bad', text })
      return false
    } finally {
      isBusy.current = false
      setBusy(null)
    }
  }
  return {
    busy,
    error,
    run,
    prove,
    fail: (key, text) => setError({ key, text }),
    clear: () => setError(null),
    ask: async (key, path, fields) => {
      const isDone = await run(key, () => post(path, fields))
      // Starting fresh also changes how much #2 is owed, so read that again.
      if (key === 'fresh' || (isDone && key.startsWith('fresh'))) reload()
      return isDone
    },
  }
}
