// JSON-RPC over a list of public endpoints. If one is busy or silent, the next one is asked. A refusal counts as an
// answer.
import { now, timeSince, within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { askJson } from './ask.ts'

export interface RpcNetwork {
  name: string
  /**
   * Returns the addresses of the endpoints. Call this each time: in a local test network, they are replaced when the
   * app starts.
   */
  endpoints(): readonly string[]
  /** Error codes of nodes that only mean that another endpoint should be asked. */
  busy: readonly number[]
}

/**
 * With these codes, an endpoint turns a call away unread. After any other failure, it may have taken the payment that
 * it was given.
 */
const TURNED_AWAY: readonly number[] = [403, 429, -32005]

/**
 * Whether an error comes from a node. Nodes use negative codes, and 3 for a contract that failed. A gateway in front of
 * them uses other codes, or none.
 */
const isFromNode = (code: number): boolean => code < 0 || code === 3

/** The words of a node or a gateway whose time ran out. It may have passed the payment on by then. */
const TIMED_OUT = /timeout|timed out|deadline exceeded/i

interface Outcome {
  result?: unknown
  /** Set if an endpoint refused the call: its own words, if it gave any. */
  refusal?: string
  /** Why there is neither a result nor a refusal. */
  silence?: string
  /** Whether an endpoint may have taken the call without saying so. */
  lost: boolean
}

/** Asks one endpoint after the other until one answers, and gives each its full time. */
async function callInTurn(network: RpcNetwork, method: string, params: readonly unknown[]): Promise<Outcome> {
  const { name, busy } = network
  let silence = `${name} could not be reached. Try again in a minute.`
  let lost = false
  for (const url of network.endpoints()) {
    const answer = await askJson(url, { jsonrpc: '2.0', id: 1, method, params })
    if (!answer) {
      lost = true
      continue
    }
    const { ok, status, json } = answer
    const error = pick(json, 'error')
    const code = Number(pick(error, 'code'))
    const message = pick(error, 'message')
    const words = typeof message === 'string' ? message : ''
    if (ok && isFromNode(code) && !busy.includes(code) && !TIMED_OUT.test(words))
      return { refusal: words || `${name} refused it.`, lost }
    const result = pick(json, 'result')
    if (!error && ok && result !== undefined) return { result, lost }
    silence = error
      ? `${name}'s endpoints are busy. Try again in a minute.`
      : `${name} answered ${status}. Try again in a minute.`
    lost ||= !TURNED_AWAY.includes(status) && !TURNED_AWAY.includes(code)
  }
  return { silence, lost }
}

/**
 * How long to wait for one endpoint before the next is asked as well: somebody may be waiting for a balance or a fee.
 */
const PROMPT_MS = 3_000
/** How long an endpoint that was too slow comes last in the order. */
const SLOW_FOR_MS = 60_000

/** When an endpoint was last too slow. */
const slowAt = new Map<string, number>()
const isSlow = (url: string): boolean => timeSince(slowAt.get(url) ?? 0) < SLOW_FOR_MS

/** If an endpoint is slow, asks the next one as well. Whichever answers first counts. */
async function callPromptly(network: RpcNetwork, method: string, params: readonly unknown[]): Promise<Outcome> {
  const askAt = async (url: string): Promise<Outcome> => {
    const outcome = await callInTurn({ ...network, endpoints: () => [url] }, method, params)
    if (outcome.silence !== undefined) throw new Failure('busy', outcome.silence)
    return outcome
  }
  const asked: Promise<Outcome>[] = []
  for (const url of network.endpoints().toSorted((a, b) => Number(isSlow(a)) - Number(isSlow(b)))) {
    const last = askAt(url)
    asked.push(last)
    const first = Promise.race([last, Promise.any(asked)]).catch(() => null)
    const outcome = await within(PROMPT_MS, first, 'slow' as const)
    if (outcome === 'slow') slowAt.set(url, now())
    else if (outcome) return outcome
  }
  return Promise.any(asked).catch(({ errors }: AggregateError) => {
    throw errors.at(-1)
  })
}

/**
 * For questions about payments, each endpoint gets its full time. The quickest answer could come from an endpoint that
 * has not heard of the payment yet, and the payment could then be made twice.
 */
const ABOUT_PAYMENTS = ['eth_getTransactionByHash', 'getSignatureStatuses']

/**
 * Returns the result of a call. Fails with the code "refused" if an endpoint said no, and with "busy" if none answered.
 */
export async function call(network: RpcNetwork, method: string, params: readonly unknown[]): Promise<unknown> {
  const ask = ABOUT_PAYMENTS.includes(method) ? callInTurn : callPromptly
  const { result, refusal, silence } = await ask(network, method, params)
  if (refusal !== undefined) throw new Failure('refused', refusal)
  if (silence !== undefined) throw new Failure('busy', silence)
  return result
}

/**
 * Asks every endpoint; undefined for each one that gave no result. Use this where one endpoint is not enough: an
 * endpoint may keep no payments, forget them, or be behind.
 */
export const callEach = (network: RpcNetwork, method: string, params: readonly unknown[]): Promise<unknown[]> =>
  Promise.all(
    network
      .endpoints()
      .map((url) => call({ ...network, endpoints: () => [url] }, method, params).catch(() => undefined)),
  )

/** How an endpoint says that it already has this transaction. That does not count as a refusal. */
const HAS_IT = /already ?(known|imported|been processed)|known transaction/i

/**
 * Hands over a signed transaction. If an earlier endpoint may have taken it, a refusal proves nothing, and the outcome
 * is unknown: "nonce too low" from the second endpoint can mean that the first one has the transaction. Fails with the
 * code "busy" if all endpoints turned it away unread.
 */
export async function submit(network: RpcNetwork, method: string, params: readonly unknown[]): Promise<void> {
  const { refusal, silence, lost } = await callInTurn(network, method, params)
  if (refusal !== undefined) throw new Failure(lost || HAS_IT.test(refusal) ? 'outcome-unknown' : 'refused', refusal)
  if (silence !== undefined) throw lost ? new Failure('outcome-unknown', silence) : turnedAway(network)
}

export const turnedAway = ({ name }: RpcNetwork): Failure =>
  new Failure('busy', `${name} takes no payments just now, so nothing was sent. Try again in a minute.`)
