// Starts requests as fast as the explorer allows, slows down when it refuses one, and lets urgent ones overtake.
import { now, pause, timeSince } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'

/**
 * How urgent a request is: a person is waiting for it ("now"), a refresh reads coins with it ("soon"), or it belongs to
 * the background ("later").
 */
export type Lane = 'now' | 'soon' | 'later'

const LANES: readonly Lane[] = ['now', 'soon', 'later']

/** A lower number is more urgent. */
export const laneOrder = (lane: Lane): number => LANES.indexOf(lane)

const IN_FLIGHT_MAX = 6
/** How many requests may run while no person is waiting for one. If a person is waiting, one more may run. */
const IN_FLIGHT_OTHERS = 5
const SHARE_MIN = 0.2
const CALM_MS = 10_000
const HALVING_GAP_MS = 2_000
const TOKEN_WAIT_MIN_MS = 20
const FIRST_RETRY_MS = 500
const JITTER_MS = 300
/** The longest pause after a refusal, even if the explorer asks for more. Payments have to wait during it, too. */
const WAIT_MAX_MS = 60_000

const locked = () => new Failure('locked', 'The wallet is locked.')

interface Turn {
  start: () => void
  refuse: (why: Failure) => void
}

export class Scheduler {
  /** The fraction of the full rate that is in use. */
  share = 1
  pausedUntil = 0
  private refusedAt = 0
  private halvedAt = 0
  private raisedAt = 0

  private tokens: number
  private refilledAt = now()
  private inFlight = 0
  private pumping = false
  /** Wakes the loop while it waits for a request to end. */
  private freed: (() => void) | null = null
  private readonly waiting: Record<Lane, Turn[]> = { now: [], soon: [], later: [] }
  private closed = false
  private soonWaitMax = 0

  private readonly fullRate: () => number

  /** `fullRate` returns how many requests per second the explorer allows. */
  constructor(fullRate: () => number) {
    this.fullRate = fullRate
    this.tokens = fullRate()
  }

  /** The current pace, in requests per second. */
  rate(): number {
    return this.fullRate() * this.share
  }

  /** The longest wait of a "soon" request for its turn since the previous call, in milliseconds. */
  takeSoonWait(): number {
    const longest = this.soonWaitMax
    this.soonWaitMax = 0
    return longest
  }

  /** Runs the work when its turn comes. */
  async run<T>(work: () => Promise<T>, lane: Lane): Promise<T> {
    const asked = now()
    if (this.closed && lane !== 'now') throw locked()
    await new Promise<void>((start, refuse) => {
      this.waiting[lane].push({ start, refuse })
      // The loop may be waiting for another request to end, but an urgent one may start earlier.
      if (lane === 'now') this.wake()
      void this.pump()
    })
    if (lane === 'soon') this.soonWaitMax = Math.max(this.soonWaitMax, now() - asked)
    try {
      return await work()
    } finally {
      this.inFlight--
      this.wake()
    }
  }

  /** Refuses all new and waiting requests, except those in the lane "now": a payment under way can still finish. */
  close(): void {
    this.closed = true
    for (const { refuse } of [...this.waiting.soon.splice(0), ...this.waiting.later.splice(0)]) refuse(locked())
    this.wake()
  }

  /**
   * Call this when the explorer has refused a request for coming too fast. All requests then pause, and go out more
   * slowly after that. `retry` is how many times the same request was already refused before.
   */
  backOff(retryAfter: string | null, retry: number): void {
    const asked = Number(retryAfter) * 1000
    const jitter = ((randomBytes(1)[0] ?? 0) / 255) * JITTER_MS
    // Timers know whole milliseconds only.
    const wait = Math.ceil(asked > 0 ? Math.min(asked, WAIT_MAX_MS) : 2 ** retry * FIRST_RETRY_MS + jitter)
    this.pausedUntil = Math.max(this.pausedUntil, now() + wait)
    // Halve the rate only once for a burst of refusals.
    if (timeSince(this.halvedAt) > HALVING_GAP_MS) {
      this.share = Math.max(SHARE_MIN, this.share / 2)
      this.halvedAt = now()
    }
    this.tokens = 0
    this.refusedAt = now()
  }

  private wake(): void {
    const wake = this.freed
    this.freed = null
    wake?.()
  }

  private next(): Turn[] | undefined {
    return LANES.map((lane) => this.waiting[lane]).find((queue) => queue.length > 0)
  }

  private async pump(): Promise<void> {
    if (this.pumping) return
    this.pumping = true
    while (this.next()) {
      if (this.inFlight >= (this.waiting.now.length > 0 ? IN_FLIGHT_MAX : IN_FLIGHT_OTHERS)) {
        await new Promise<void>((wake) => {
          this.freed = wake
        })
        continue
      }
      await this.takeToken()
      // Choose only now, so that an urgent request that came during the wait goes first.
      const turn = this.next()?.shift()
      if (!turn) break
      this.inFlight++
      turn.start()
    }
    this.pumping = false
  }

  private async takeToken(): Promise<void> {
    for (;;) {
      const wait = this.pausedUntil - now()
      // A longer wait only means that the clock was set back, so it is ignored.
      if (wait > 0 && wait <= WAIT_MAX_MS) {
        await pause(wait)
        continue
      }
      if (this.share < 1 && timeSince(this.refusedAt) >= CALM_MS && timeSince(this.raisedAt) >= CALM_MS) {
        this.share = Math.min(1, this.share * 1.25)
        this.raisedAt = now()
      }
      const rate = this.rate()
      this.tokens = Math.min(Math.max(1, rate), this.tokens + (timeSince(this.refilledAt) / 1000) * rate)
      this.refilledAt = now()
      if (this.tokens >= 1) {
        this.tokens--
        return
      }
      await pause(Math.max(TOKEN_WAIT_MIN_MS, ((1 - this.tokens) / rate) * 1000))
    }
  }
}
