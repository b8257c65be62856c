// Sends the wallet's questions to the block explorer: no faster than it allows, with the user's key, and without
// showing that wallets kept apart belong together.
import { Failure, type FailureCode } from '#common/errors.ts'
import { uploadSignal } from '#common/files/upload.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import { ApartGroups, type ApartLookup } from './apart.ts'
import { type Lane, Scheduler } from './scheduler.ts'
import { TxCache } from './tx-cache.ts'

const TIME_LIMIT_MS = 30_000
const RETRIES_MAX = 5

interface ExplorerOptions {
  readonly network?: 'main' | 'test'
  /** The user's own key for the explorer. */
  readonly apiKey?: string
  /** Requests per second, instead of the explorer's usual limit. */
  readonly rps?: number
}

interface Answer {
  readonly status: number
  readonly ok: boolean
  readonly retryAfter: string | null
  readonly text: string
}

function codeOfStatus(status: number): FailureCode {
  if (status === 404) return 'not-found'
  // The server may have done the work before it failed.
  return status >= 500 ? 'outcome-unknown' : 'refused'
}

export class Connection {
  readonly network: 'main' | 'test'
  readonly apiKey: string | undefined
  /** Set by the engine; tells which addresses and txids belong to a wallet kept apart. */
  apart: ApartLookup | null = null
  readonly cache = new TxCache()
  /** The sizes of transactions in bytes, as far as somebody has asked for them. */
  readonly sizes = new Map<string, number>()
  readonly groups = new ApartGroups(() => this.apart?.())
  /** Raw transactions that are being fetched, and how urgently they were asked for. */
  readonly fetching = new Map<string, { lane: Lane; hex: Promise<string> }>()
  private readonly scheduler: Scheduler

  constructor({ network = 'main', apiKey, rps }: ExplorerOptions = {}) {
    this.network = network
    this.apiKey = apiKey || undefined
    this.scheduler = new Scheduler(() => rps ?? (this.apiKey ? hosts.explorerRateWithKey : hosts.explorerRate))
  }

  /** The current pace, in requests per second. */
  paceNow = (): number => this.scheduler.rate()

  /** The longest wait of a "soon" request for its turn since the previous call, in milliseconds. */
  takeSoonWait = (): number => this.scheduler.takeSoonWait()

  /** Refuses all new and waiting requests, except those in the lane "now". */
  close = (): void => this.scheduler.close()

  /** Runs any work when its turn comes. */
  slot = <T>(work: () => Promise<T>, lane: Lane = 'now'): Promise<T> => this.scheduler.run(work, lane)

  /**
   * The parsed JSON of an answer; null for an empty one. If the explorer answers 404, this throws with the code
   * "not-found".
   */
  get = async (path: string, lane?: Lane): Promise<unknown> => parsed(await this.body(path, {}, lane))

  post = async (path: string, body: unknown, lane?: Lane): Promise<unknown> =>
    parsed(await this.postText(path, body, lane))

  postText = (path: string, body: unknown, lane?: Lane): Promise<string> =>
    this.body(path, { method: 'POST', body: JSON.stringify(body) }, lane)

  /** The text of an answer, without the quotes around it. */
  async getText(path: string, lane?: Lane): Promise<string> {
    const { ok, status, text } = await this.ask(path, { headers: this.key() }, lane)
    if (!ok) throw new Failure(codeOfStatus(status), `WhatsOnChain ${status} on ${path}`)
    return unquoted(text)
  }

  private async body(path: string, init: RequestInit, lane?: Lane): Promise<string> {
    // Send no content type without a body: a browser would first have to ask the explorer for permission.
    const headers = { ...(init.body && { 'Content-Type': 'application/json' }), ...this.key() }
    const { ok, status, text } = await this.ask(path, { ...init, headers }, lane)
    if (!ok) throw new Failure(codeOfStatus(status), `WhatsOnChain ${status} on ${path}: ${text.slice(0, 200)}`)
    return text
  }

  private key(): Record<string, string> {
    return this.apiKey ? { Authorization: this.apiKey } : {}
  }

  /** If the explorer refuses the request for coming too fast, queues it again, up to `RETRIES_MAX` times. */
  private async ask(path: string, init: RequestInit, lane: Lane = 'now'): Promise<Answer> {
    for (let retry = 0; ; retry++) {
      const answer = await this.slot(() => this.once(path, init), lane)
      if (answer.status !== 429) return answer
      if (retry >= RETRIES_MAX)
        throw new Failure('busy', `WhatsOnChain rate limit exceeded after ${RETRIES_MAX} retries.`)
      this.scheduler.backOff(answer.retryAfter, retry)
    }
  }

  private async once(path: string, init: RequestInit): Promise<Answer> {
    const url = `${hosts.explorer}/v1/bsv/${this.network}${path}`
    const response = await request(url, { ...init, signal: uploadSignal(TIME_LIMIT_MS, init.body) })
    const { ok, status } = response
    // A refusal counts even if its text can't be read. Any other answer needs its text.
    const text = ok ? await response.text() : await response.text().catch(() => '')
    return { ok, status, text, retryAfter: response.headers.get('retry-after') }
  }
}

const parsed = (text: string): unknown => (text === '' ? null : JSON.parse(text))

export const unquoted = (text: string): string => text.trim().replace(/^"|"$/g, '')
