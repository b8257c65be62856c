import { useContext, useEffect, useEffectEvent, useRef, useState } from 'react'
import { codeOf, messageOf } from '#common/errors.ts'
import { laterInSight } from '#common/later-in-sight.ts'
import { InSight } from './page/in-sight.ts'
import { useWhenBack } from './page/use-when-back.ts'

/**
 * What `useRead` returns. If there are both data and an error, the newest reading failed, and the data is from an
 * earlier one.
 */
export type Read<T> = { again: () => void; reading: boolean } & (
  | { state: 'loading'; data: undefined; error: null }
  | { state: 'failed'; data: undefined; error: string }
  | { state: 'empty' | 'there'; data: T; error: string | null }
)

interface ReadOptions<T> {
  /** Says what counts as "empty"; by default, null, undefined and an empty list. */
  isEmpty?: (data: T) => boolean
  /** Reads again when this changes. The old data stays until the new data has come. */
  version?: string | number
  /** Reads again this many milliseconds after each reading has ended, but waits while nobody sees the page or app. */
  every?: number
}

interface Known<T> {
  key: string
  answer?: { data: T }
  error: string | null
  /**
   * Whether the network may have caused the error, so that trying again can help. If the service refused, it would
   * refuse again.
   */
  mayPass?: boolean
  reading: boolean
}

/**
 * Reads the answer to a question (any plain data; null asks nothing yet) and keeps it up to date:
 * `const coins = useRead(address, (address, signal) => readCoins(address, signal))`.
 * A new question clears the old answer at once, and an answer that comes too late is dropped. If the network may have
 * caused a failure, the question is asked again as soon as the network is back, and every 30 seconds while the page is
 * in sight. In an app that is behind others, it is only asked again once the user sees the app.
 */
export function useRead<Q, T>(
  question: Q,
  read: (question: NonNullable<Q>, signal: AbortSignal) => Promise<T>,
  { isEmpty = isNothing, version = 0, every }: ReadOptions<T> = {},
): Read<T> {
  const key = JSON.stringify(question ?? null)
  const [round, setRound] = useState(0)
  const [known, setKnown] = useState<Known<T>>({ key, error: null, reading: true })
  const again = () => setRound((last) => last + 1)
  const isInSight = useContext(InSight)
  /** Whether a reading was due while nobody saw the app. */
  const isDue = useRef(false)
  const readIfSeen = useEffectEvent(() => {
    if (isInSight) again()
    else isDue.current = true
  })
  useEffect(() => {
    if (isInSight && isDue.current) readIfSeen()
  }, [isInSight])

  const ask = useEffectEvent(async (signal: AbortSignal) => {
    if (question === null || question === undefined) return
    const keepOld = (change: Partial<Known<T>>) =>
      setKnown((old) => ({ ...(old.key === key ? old : { key, error: null, reading: true }), ...change }))
    keepOld({ reading: true })
    try {
      const data = await read(question, signal)
      if (!signal.aborted) setKnown({ key, answer: { data }, error: null, reading: false })
    } catch (error) {
      const mayPass = [null, 'busy'].includes(codeOf(error))
      if (!signal.aborted) keepOld({ error: messageOf(error), mayPass, reading: false })
    }
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these asks for a new reading.
  useEffect(() => {
    const run = new AbortController()
    let stopWaiting = () => {}
    isDue.current = false
    ask(run.signal).then(() => {
      if (every && !run.signal.aborted) stopWaiting = laterInSight(every, () => readIfSeen())
    })
    return () => {
      run.abort()
      stopWaiting()
    }
  }, [key, round, version, every])

  const hasFailed = known.key === key && known.error !== null && known.mayPass === true && !known.reading
  useWhenBack(hasFailed, () => readIfSeen())

  const { answer, error, reading }: Known<T> = known.key === key ? known : { key, error: null, reading: true }
  if (answer) return { state: isEmpty(answer.data) ? 'empty' : 'there', data: answer.data, error, reading, again }
  if (error !== null) return { state: 'failed', data: undefined, error, reading, again }
  return { state: 'loading', data: undefined, error: null, reading, again }
}

const isNothing = (data: unknown): boolean =>
  data === null || data === undefined || (Array.isArray(data) && data.length === 0)
