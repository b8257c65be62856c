// Everything that waits or asks for the time does it here. Tests move this clock with vi.useFakeTimers().

/** Milliseconds since the epoch. */
export const now = (): number => Date.now()

/** Smaller differences are the time that an answer takes. */
const CLOCK_SLACK_MS = 60_000
let ahead = 0

/** Phones are set by hand, an hour or a day wrong, and nobody takes what was signed at another time than now. */
export function heardNetworkTime(time: number): void {
  const off = now() - time
  ahead = Math.abs(off) > CLOCK_SLACK_MS ? off : 0
}

/** `now()` for others: the network's time, however this device's clock is set. */
export const networkNow = (): number => now() - ahead

/** Whole seconds since the epoch, as the network counts them: the `t` of records. */
export const unixNow = (): number => Math.floor(networkNow() / 1000)

/** The same by this device's clock: the wallet counts by it how long it knows a payment again, and so must who sends one again. */
export const unixHere = (): number => Math.floor(now() / 1000)

/**
 * Milliseconds since a time that was noted. The clock may have been set back since then: that keeps nothing young for long. Whether a
 * payment is still meant says `isPastWish`.
 */
export const timeSince = (at: number): number => Math.abs(now() - at)

let isStopped = false

/** For a test that ends the app in the middle of its work: what the app waits for never comes. */
export function stopClock(): void {
  isStopped = true
}

const unlessStopped = (task: () => void) => () => {
  if (!isStopped) task()
}

/** Runs the task once after `ms`; the returned function calls it off. */
export function later(ms: number, task: () => void): () => void {
  const timer = setTimeout(unlessStopped(task), ms)
  return () => clearTimeout(timer)
}

/** Runs the task every `ms` until the returned function is called. */
export function every(ms: number, task: () => void): () => void {
  const timer = setInterval(unlessStopped(task), ms)
  return () => clearInterval(timer)
}

/** How long pauses last, as a part of what was asked for: 1 but in tests. */
let pauseLength = 1

/** Tests don't sit out what the product waits on purpose. Time limits (`deadline`, `within`) keep their length. */
export function shortenPauses(part: number): void {
  pauseLength = part
}

/** Resolves after `ms`; rejects with the signal's reason when it is aborted before. For a time limit take `within`. */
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

/** Aborted after `ms`: the time limit of a request. Unlike `AbortSignal.timeout`, it follows a test's clock. */
export function deadline(ms: number): AbortSignal {
  const limit = new AbortController()
  later(ms, () => limit.abort(new DOMException('The request timed out.', 'TimeoutError')))
  return limit.signal
}

/** What was promised, or `otherwise` when it takes longer than `ms`. */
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

/** Called between two pieces of a long work. */
export type Breathe = () => Promise<void> | void

/** Call `await breathe()` inside a long loop: it yields to the page once every `ms` of work, and costs nothing between. */
export function breather(ms = 12): Breathe {
  let since = performance.now()
  return () => {
    if (performance.now() - since < ms) return
    return yieldToPage().then(() => {
      since = performance.now()
    })
  }
}
