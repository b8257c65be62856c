import { useRef, useState } from 'react'
import { messageOf } from '#common/errors.ts'

/**
 * Runs what a press starts: `const send = useAction(async () => { await pay(); onClose() })`, then
 * `<Button busy={send.busy} onClick={send.run}>` and `<ErrorLine text={send.error} />`.
 * While the task runs, a second press does nothing. `run` returns what the task returned, or undefined if the task
 * failed or was already running.
 */
export function useAction<Args extends unknown[], T>(task: (...args: Args) => Promise<T>) {
  const running = useRef(false)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)

  const run = async (...args: Args): Promise<T | undefined> => {
    if (running.current) return undefined
    running.current = true
    setBusy(true)
    setError(null)
    try {
      return await task(...args)
    } catch (caught) {
      setError(messageOf(caught))
      return undefined
    } finally {
      running.current = false
      setBusy(false)
    }
  }

  return { run, busy, error, clearError: () => setError(null) }
}
