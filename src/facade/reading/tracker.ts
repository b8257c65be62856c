// Turns the readings that are under way into one short status for the screens, and tells it only when it changes.
import { every, now } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import type { ReadingStatus } from '#common/types/reading.ts'
import { roughStep, spokenDuration } from './words.ts'

/** How long a reading must have lasted before it is shown. Kinds that are not listed here use the time of "auto". */
const SHOWN_AFTER_MS: Record<string, number> = { new: 0, rescan: 0, resync: 0, refresh: 1_500, auto: 4_000 }
const SLOW_MS = 180_000
/** The ticker runs every second. If it did not run for half a minute, the app was in the background. */
const TICK_MS = 1_000
const PAUSE_GAP_MS = 30_000
const FINISHED_MS = 8_000
const FAILED_MS = 30_000

interface ReadingUpdate {
  message?: string
  done?: number
  total?: number
  phase?: string
}

/** A reading that takes more than three minutes, not counting the time in the background. */
export interface SlowReading {
  kind: string
  at: 'still' | 'done'
  step: string
  seconds: number
  /** Seconds in the background. */
  paused?: number
}

interface ReadingHandle {
  progress(update?: ReadingUpdate): void
  /** Ends the reading. If it failed, `failure` is the error. */
  end(failure?: unknown): void
}

interface Job {
  kind: string
  label: string
  asked: number
  /** When the job made its first progress; 0 before. */
  began: number
  message: string
  done: number
  total: number
  paused: number
  slow: boolean
}

const startOf = (job: Job): number => job.began || job.asked
const inSeconds = (ms: number): number => Math.round(ms / 1000)
const amount = (value: unknown): number => (typeof value === 'number' && value > 0 ? value : 0)

export class ReadingTracker {
  private readonly say: (status: ReadingStatus | null) => void
  private readonly tellSlow: ((reading: SlowReading) => void) | undefined
  private jobs: Job[] = []
  /** How the reading of the last new wallet ended. Shown for a moment. */
  private note: { reading: ReadingStatus; until: number } | null = null
  private stopTicker: (() => void) | null = null
  private lastLook = 0
  private said = 'null'

  constructor(say: (status: ReadingStatus | null) => void, tellSlow?: (reading: SlowReading) => void) {
    this.say = say
    this.tellSlow = tellSlow
  }

  /** Adds a reading to those under way. */
  track(kind: string, label = ''): ReadingHandle {
    const message = kind === 'new' ? 'Starting' : ''
    const job: Job = { kind, label, asked: now(), began: 0, message, done: 0, total: 0, paused: 0, slow: false }
    this.jobs.push(job)
    this.tick()
    let ended = false
    return {
      progress: (update) => this.progress(job, update),
      end: (failure) => {
        if (!ended) this.end(job, failure)
        ended = true
      },
    }
  }

  current(): ReadingStatus | null {
    const job = this.jobs.find((each) => each.began > 0) ?? this.jobs[0]
    if (job) {
      const lasted = now() - startOf(job)
      if (lasted >= (SHOWN_AFTER_MS[job.kind] ?? SHOWN_AFTER_MS.auto ?? 0)) {
        const { kind, label, message, done, total } = job
        const waiting = this.jobs.length - 1
        return { kind, label, message, done, total, seconds: Math.floor(lasted / 1000), waiting }
      }
    }
    if (this.note && this.note.until <= now()) this.note = null
    return this.note?.reading ?? null
  }

  /** Forgets every reading, as when the wallet is locked. */
  clear(): void {
    this.jobs = []
    this.note = null
    this.tick()
  }

  private progress(job: Job, update?: ReadingUpdate): void {
    if (!update || update.phase === 'done' || !this.jobs.includes(job)) return
    job.began ||= now()
    job.message = update.message || job.message
    job.done = amount(update.done)
    job.total = amount(update.total)
    this.tick()
  }

  private end(job: Job, failure?: unknown): void {
    this.notePause()
    const lasted = inSeconds(now() - startOf(job))
    if (job.slow) {
      const paused = inSeconds(job.paused)
      this.reportSlow(job, { at: 'done', seconds: Math.max(0, lasted - paused), ...(paused > 0 && { paused }) })
    }
    if (!this.jobs.includes(job)) return
    this.jobs = this.jobs.filter((each) => each !== job)
    if (['new', 'rescan'].includes(job.kind)) this.note = noteOf(job, lasted, failure)
    this.tick()
  }

  private tick(): void {
    this.notePause()
    for (const job of this.jobs) {
      const ran = now() - job.began - job.paused
      if (job.began === 0 || job.slow || ran < SLOW_MS) continue
      job.slow = true
      this.reportSlow(job, { at: 'still', seconds: inSeconds(ran) })
    }
    this.tellChange()
    const busy = this.jobs.length > 0 || this.note !== null
    if (busy && !this.stopTicker) {
      this.stopTicker = every(TICK_MS, () => this.tick())
      this.lastLook = now()
    }
    if (!busy) {
      this.stopTicker?.()
      this.stopTicker = null
    }
  }

  private tellChange(): void {
    const status = this.current()
    const text = JSON.stringify(status)
    if (text === this.said) return
    this.said = text
    quietly(() => this.say(status))
  }

  /** Notes the time in which the ticker could not run: it does not count as reading time. */
  private notePause(): void {
    const gap = now() - this.lastLook
    this.lastLook = now()
    if (!this.stopTicker || gap <= PAUSE_GAP_MS) return
    for (const job of this.jobs) if (job.began > 0) job.paused += gap - TICK_MS
  }

  private reportSlow({ kind, message }: Job, rest: Pick<SlowReading, 'at' | 'seconds' | 'paused'>): void {
    quietly(() => this.tellSlow?.({ kind, step: roughStep(message), ...rest }))
  }
}

function noteOf(job: Job, seconds: number, failure: unknown): { reading: ReadingStatus; until: number } {
  const { label, message, done, total } = job
  const reading = { kind: 'new', label, seconds, waiting: 0 }
  if (failure !== undefined)
    return {
      reading: { ...reading, message, done, total, failed: messageOf(failure).slice(0, 240) },
      until: now() + FAILED_MS,
    }
  return {
    reading: { ...reading, message: `Read in ${spokenDuration(seconds)}`, done: 1, total: 1, finished: true },
    until: now() + FINISHED_MS,
  }
}

/** Calls a listener. If it throws, the reading goes on all the same. */
function quietly(tell: () => void): void {
  try {
    tell()
  } catch (error) {
    console.error('[quenrix] while telling of a reading:', error)
  }
}
