import { useEffect, useState } from 'react'
import { cleanErrorText } from '#common/errors.ts'

interface Source<State, Change> {
  get: () => Promise<State>
  set: (change: Change) => Promise<State>
}

/**
 * The state of a node on this computer, kept up to date; null until it has been read. If a change or `again` fails,
 * `error` says why.
 */
export function useHostState<State, Change extends { payTo?: string }>(
  source: Source<State, Change>,
  listen: (listener: (state: State) => void) => () => void,
  payTo: string,
) {
  const [state, setState] = useState<State | null>(null)
  const [error, setError] = useState('')
  const take = (answer: Promise<State>) =>
    answer.then(setState, (failure: unknown) => setError(cleanErrorText(failure)))
  // biome-ignore lint/correctness/useExhaustiveDependencies: the host's members stay the same.
  useEffect(() => {
    const stop = listen(setState)
    void source.get().then(setState, () => {})
    return stop
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: the node is told again when the address changes.
  useEffect(() => {
    if (payTo) void take(source.set({ payTo } as Change))
  }, [payTo])
  const change = (wanted: Change) => {
    setError('')
    return take(source.set(payTo ? { ...wanted, payTo } : wanted))
  }
  return { state, error, setError, change, again: () => take(source.get()) }
}
