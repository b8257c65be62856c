// Reports runs to the reader, which ranks them and keeps the board. A finished run also goes on chain, unless it never
// left Genesis, the wallet can't sign, or the reader answers that the run is not ranked.
import { pause, unixNow } from '#common/clock.ts'
import { as, count, flag, MISFIT, maybe, or, type Read, record, type Shape, text } from '#common/shape.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import type { Skier } from '#games/ski/skier.ts'
import { SkiBoard } from '#games/trail/ski-board.ts'
import { postGameRecord } from '#people/reader/assertions.ts'
import { bodyOf, jsonPost, readerAnswer } from '#reader/answer.ts'

type Place = 1 | 2 | 3
const PlaceShape: Shape<Place> = as(count, (place) => (place === 1 || place === 2 || place === 3 ? place : MISFIT))

const MedalShape = record({ place: PlaceShape, district: count, txid: maybe(text) })
export type Medal = Read<typeof MedalShape>

const RunAnswer = record({ ok: or(flag, false), best: maybe(count), ranked: maybe(flag), medal: maybe(MedalShape) })
type RunAnswer = Read<typeof RunAnswer>

/** A run that has ended, and what the reader has answered about it. */
export interface RunResult extends Pick<Skier, 'furthest' | 'crashes' | 'gates' | 'tricks'> {
  readonly seconds: number
  readonly best?: number
  readonly ranked?: boolean
  readonly medal?: Medal
  /** The txid of the run's record on chain. */
  readonly chain?: string
  /** Set if no report of the run's end got a valid answer. */
  readonly isUnheard?: true
}

export interface Runs {
  readonly board: SkiBoard | null
  /** The result of the last run; null once the next one has begun. */
  readonly result: RunResult | null
  /** Whether the last report could not be signed, and so was not sent. */
  readonly noWallet: boolean
}

const RETRIES_MS = [2_500, 5_000]

export class RunBook {
  #runs: Runs = { board: null, result: null, noWallet: false }
  /** The run whose result is shown. */
  #shown: Skier | null = null
  #boardsAsked = 0

  constructor(private readonly tell: (runs: Runs) => void) {}

  get board(): SkiBoard | null {
    return this.#runs.board
  }

  /** Call this when a new run begins, so that late answers about the last run are not shown. */
  begin(): void {
    this.#shown = null
    this.#change({ result: null })
  }

  /** Tells the reader how far a run has got. Returns null if the report could not be signed, or got no valid answer. */
  async report(skier: Skier, ended: boolean): Promise<RunAnswer | null> {
    const { started: startedAt, furthest, crashes } = skier
    const run = { p: 'ski-run', startedAt, furthest, seconds: Math.floor(skier.t), crashes, t: unixNow() }
    const wallet: Partial<WalletGroup> | undefined = window.quenrix?.wallet
    const signed = await wallet?.signRecord?.({ ...run, ...(ended && { ended }) }).catch(() => null)
    if (!signed) {
      this.#change({ noWallet: true })
      return null
    }
    if (this.#runs.noWallet) this.#change({ noWallet: false })
    return ask('/api/ski/run', RunAnswer, jsonPost(signed))
  }

  /** Reports the end of a run. This continues even if the next run begins or the window is closed. */
  async finish(skier: Skier): Promise<void> {
    const { furthest, crashes, gates, tricks } = skier
    const run = { furthest, seconds: Math.floor(skier.t), crashes, gates, tricks }
    this.#shown = skier
    this.#change({ result: run })

    let answer = await this.report(skier, true)
    for (const wait of RETRIES_MS) {
      if (answer || this.#runs.noWallet) break
      await pause(wait)
      answer = await this.report(skier, true)
    }
    if (answer?.ok) this.#add(skier, { best: answer.best, ranked: answer.ranked === true, medal: answer.medal })
    else if (!answer && !this.#runs.noWallet) this.#add(skier, { isUnheard: true })
    await this.loadBoard()
    if (this.#runs.noWallet || furthest === 0 || (answer?.ok && answer.ranked === false)) return
    const chain = await postGameRecord('ski-run', { startedAt: skier.started, ...run })
    if (chain) this.#add(skier, { chain })
  }

  async loadBoard(): Promise<void> {
    const asked = ++this.#boardsAsked
    const board = await ask('/api/ski/board', SkiBoard)
    if (board && asked === this.#boardsAsked) this.#change({ board })
  }

  #add(skier: Skier, heard: Partial<RunResult>): void {
    const { result } = this.#runs
    if (result && this.#shown === skier) this.#change({ result: { ...result, ...heard } })
  }

  #change(change: Partial<Runs>): void {
    this.#runs = { ...this.#runs, ...change }
    this.tell(this.#runs)
  }
}

/** Asks the reader once. Returns null if it gave no valid answer. */
async function ask<Value>(path: string, shape: Shape<Value>, init?: RequestInit): Promise<Value | null> {
  try {
    return bodyOf(await readerAnswer(path, { ...init, first: true }), shape)
  } catch {
    return null
  }
}
