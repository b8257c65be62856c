// Use these functions for everything that waits or needs the time. Tests move this clock with vi.useFakeTimers().

/** Milliseconds since the epoch. */
export const now = (): number => Date.now()

/** A clock that differs from the network's by no more than this counts as right: an answer takes time to arrive. */
const CLOCK_SLACK_MS = 60_000
let ahead = 0

/**
 * Notes how far off this device's clock is. Some phones are set by hand, an hour or a day wrong, and the network
 * refuses what was signed at the wrong time.
 */
export function heardNetworkTime(time: number): void {
  const off = now() - time
  ahead = Math.abs(off) > CLOCK_SLACK_MS ? off : 0
}

/**
 * The present time in milliseconds, for everything that others will read. It is the network's time if this device's
 * clock is known to be wrong.
 */
export const networkNow = (): number => now() - ahead

/** `networkNow` in whole seconds, for example for the field `t` of records. */
export const unixNow = (): number => Math.floor(networkNow() / 1000)

/**
 * The present time in whole seconds, by this device's own clock. Use it to note when a payment was made: the wallet
 * measures the payment's age with the same clock.
 */
export const unixHere = (): number => Math.floor(now() / 1000)

/**
 * Returns how many milliseconds have passed since `at`. The result is never negative, even if the clock was set back in
 * between. To decide whether a payment may be made again, use `isPastWish` or `mayBeYounger`.
 */
export const timeSince = (at: number): number => Math.abs(now() - at)

let isStopped = false

/** Stops every task of `later` and `every`, for tests that end the app in the middle of its work. */
export function stopClock(): void {
  isStopped = true
}

const unlessStopped = (task: () => void) => () => {
  if (!isStopped) task()
}

/** Runs the task once after `ms`; the returned function cancels it. */
export function later(ms: number, task: () => void): () => void {
  const timer = setTimeout(unlessStopped(task), ms)
  return () => clearTimeout(timer)
}

/** Runs the task every `ms` until the returned function is called. */
export function every(ms: number, task: () => void): () => void {
  const timer = setInterval(unlessStopped(task), ms)
  return () => clearInterval(timer)
}

/** The app's pauses are multiplied by this number. It is 1, except in tests. */
let pauseLength = 1

/** Lets tests skip the pauses that the app makes on purpose. Time limits (`deadline`, `within`) keep their length. */
export function shortenPauses(part: number): void {
  pauseLength = part
}

/** Resolves after `ms`; rejects with the signal's reason if it is aborted first. For a time limit, use `within`. */
export function pause(ms: number, signal?: AbortSignal): Promise<void> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted()
    const aborted = () => {
      cancel()
      reject(signal?.reason)
    }
    const cancel = later(ms * pauseLength, () => {
      signal?.removeEventListener('abort', aborted)
      resolve()
    })
    signal?.addEventListener('abort', aborted, { once: true })
  })
}

/**
 * Returns a signal that aborts after `ms`, as the time limit of a request. Unlike `AbortSignal.timeout`, it follows a
 * test's clock.
 */
export function deadline(ms: number): AbortSignal {
  const limit = new AbortController()
  later(ms, () => limit.abort(new DOMException('The request timed out.', 'TimeoutError')))
  return limit.signal
}

/**
 * What `ask` promises; rejects with the signal's reason as soon as the signal is aborted. Safari's `fetch` never gives
 * that reason, and the phone's may not stop at all.
 */
export async function unlessAborted<Result>(
  ask: () => Promise<Result>,
  signal: AbortSignal | null | undefined,
): Promise<Result> {
  signal?.throwIfAborted()
  const asked = ask()
  if (!signal) return asked
  let stop = () => {}
  const aborted = new Promise<never>((_, reject) => {
    stop = () => reject(signal.reason)
    signal.addEventListener('abort', stop, { once: true })
  })
  try {
    return await Promise.race([asked, aborted])
  } catch (error) {
    throw signal.aborted ? signal.reason : error
  } finally {
    signal.removeEventListener('abort', stop)
  }
}

/** The promised value, or `otherwise` if it takes longer than `ms`. */
export async function within<Value, Other>(
  ms: number,
  promised: Promise<Value>,
  otherwise: Other,
): Promise<Value | Other> {
  let cancel = () => {}
  const late = new Promise<Other>((resolve) => {
    cancel = later(ms, () => resolve(otherwise))
  })
  try {
    return await Promise.race([promised, late])
  } finally {
    cancel()
  }
}

/** Lets the page draw and answer taps before long work goes on. */
export const yieldToPage = (): Promise<void> => pause(0)

/** Called between the steps of long work. */
export type Breathe = () => Promise<void> | void

/**
 * Returns a function for long loops. Call `await breathe()` at each step: it yields to the page once every `ms` of
 * work, and costs nothing in between.
 */
export function breather(ms = 12): Breathe {
  let since = performance.now()
  return () => {
    if (performance.now() - since < ms) return
    return yieldToPage().then(() => {
      since = performance.now()
    })
  }
}
