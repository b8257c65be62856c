// Zorta, the partner that turns one coin into another: what it takes, and how it is asked.
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { randomBytes } from '#common/random.ts'
import { request } from '#common/request.ts'

export type ZortaAsset = 'SOL' | 'HYPE' | 'BELLS' | 'BSV'
export type ZortaChain = 'sol' | 'hype' | 'bells'

export const ZORTA_ASSET_OF_CHAIN: Readonly<Record<ZortaChain, Exclude<ZortaAsset, 'BSV'>>> = {
  sol: 'SOL',
  hype: 'HYPE',
  bells: 'BELLS',
}

/** The most places an amount of each asset may have. */
export const ZORTA_DECIMALS: Readonly<Record<ZortaAsset, number>> = { SOL: 9, HYPE: 18, BELLS: 8, BSV: 8 }

export const isZortaAsset = (value: unknown): value is ZortaAsset =>
  typeof value === 'string' && Object.hasOwn(ZORTA_DECIMALS, value)

const PATIENCE_MS = 30_000

export interface ZortaAnswer {
  /** The parsed answer; an empty record if it is not JSON. */
  j: unknown
  /** The answer's text, for exact amounts. */
  raw: string
}

/** The partner itself says that it has no such order. */
export class UnknownToZorta extends Failure {}

const REFUSALS: Readonly<Record<number, string>> = {
  429: 'Zorta says too many at once. Try again in a minute.',
  502: 'Zorta is restarting. Try again in a minute.',
  503: 'Zorta is restarting. Try again in a minute.',
  504: 'Zorta is restarting. Try again in a minute.',
}

/** The words of a refusal, which may stand in one of several places. */
function refusalIn(answer: unknown): string {
  const detail = pick(answer, 'detail')
  const words = [detail, pick(detail, 'message'), pick(detail, 'error'), pick(detail, 'note')]
  return words.find((word): word is string => typeof word === 'string' && word !== '') ?? ''
}

/** Asks the partner; a `body` (JSON text) is posted. */
export async function zortaRequest(
  path: string,
  { method, body }: { method?: string; body?: string } = {},
): Promise<ZortaAnswer> {
  const post = body === undefined ? { method: method ?? 'GET' } : { method: method ?? 'POST', body }
  const headers: HeadersInit = body === undefined ? {} : { 'Content-Type': 'application/json' }
  const answer = await request(hosts.swapPartner + path, { ...post, headers, signal: deadline(PATIENCE_MS) }).catch(
    (cause) => {
      throw new Failure('busy', 'Zorta could not be reached. Try again in a minute.', { cause })
    },
  )
  const raw = await answer.text().catch(() => '')
  const j = parseJson(raw) ?? {}
  if (answer.ok) return { j, raw }
  const known = REFUSALS[answer.status]
  if (known) throw new Failure('busy', known)
  const words = refusalIn(j)
  // Only a 404 with words is the partner's own answer. Without words, it may come from a server in front of the
  // partner.
  if (answer.status === 404 && words) throw new UnknownToZorta('refused', words)
  throw new Failure('refused', words || `Zorta answered ${answer.status}.`)
}

export const queryOf = (fields: Readonly<Record<string, string>>): string =>
  Object.entries(fields)
    .map(([name, value]) => `${name}=${encodeURIComponent(value)}`)
    .join('&')

/** Six random characters, so that two orders of the same millisecond have different names. */
export const orderSuffix = (): string => Array.from(randomBytes(6), (byte) => (byte % 36).toString(36)).join('')

/** How far an order of this size would move the price, and whether the user has to accept that first. */
export function impactIn(answer: unknown): { impactPct: number | null; needsAcceptance: boolean } {
  const impact = pick(answer, 'price_impact_pct')
  return {
    impactPct: typeof impact === 'number' && Number.isFinite(impact) ? impact : null,
    needsAcceptance: pick(answer, 'needs_acceptance') === true,
  }
}
