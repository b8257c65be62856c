// Buying coins by card: the reader makes the sessions, and the user pays on the maker's buy page.
import { pick } from '#common/json.ts'
import { readerGetJson } from '../reader-json.ts'
import type { BuyableChain } from './buyable.ts'

export interface OnrampInfo {
  /** For the buy page. */
  publishable: string
  /** Buying is open. */
  ready: boolean
}

export interface OnrampSession {
  id: string
  /** The buy page needs it; it is never stored. */
  clientSecret: string
}

export interface OnrampStatus {
  status: string
  /** Of the coin bought, decimal text. */
  amount: string | null
  /** The transaction that brought it. */
  transaction: string | null
}

const textIn = (answer: unknown, field: string): string => {
  const value = pick(answer, field)
  return typeof value === 'string' || typeof value === 'number' ? String(value) : ''
}

export async function onrampInfo(): Promise<OnrampInfo> {
  const answer = await readerGetJson('/onramp', { cache: 'no-store' })
  return { publishable: textIn(answer, 'publishable'), ready: pick(answer, 'ready') === true }
}

/** `usd` as typed; without it the amount is chosen on the buy page. */
export async function startOnrampSession(coin: BuyableChain, address: string, usd: string): Promise<OnrampSession> {
  const answer = await readerGetJson('/onramp/session', {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ coin, address, ...(usd && { usd }) }),
    cache: 'no-store',
  })
  return { id: textIn(answer, 'id'), clientSecret: textIn(answer, 'clientSecret') }
}

export async function onrampSession(id: string): Promise<OnrampStatus> {
  const answer = await readerGetJson(`/onramp/session/${encodeURIComponent(id)}`, { cache: 'no-store' })
  return {
    status: textIn(answer, 'status'),
    amount: textIn(answer, 'amount') || null,
    transaction: textIn(answer, 'transaction') || null,
  }
}

export type BuyStage = 'pay' | 'send' | 'done' | 'rejected'

const STAGES: Readonly<Record<string, BuyStage>> = {
  fulfillment_processing: 'send',
  fulfillment_complete: 'done',
  rejected: 'rejected',
}

export const stageOf = (status: OnrampStatus | null): BuyStage => STAGES[status?.status ?? ''] ?? 'pay'
