// Asks the reader for balances of MNEE, by address, and for MNEE's own fees.

import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { readerFetch } from '#reader/reader.ts'
import { type FeeBand, mneeFromAtomic, mneeMost, mneeToAtomic } from './mnee-amounts.ts'

const ADDRESSES_A_REQUEST = 20
const PATIENCE_MS = 20_000
/** If a fee is valid up to this amount or more, it has no upper limit. */
const OPEN_END = 9e15

export interface MneeHeld {
  dollars: number
  by: { address: string; dollars: number }[]
}

async function ask(path: string, init: RequestInit = {}): Promise<unknown> {
  const answer = await readerFetch(`/api/mnee${path}`, { ...init, signal: deadline(PATIENCE_MS), first: true })
  const json: unknown = await answer.json().catch(() => null)
  if (answer.ok) return json
  throw new Failure('busy', String(pick(json, 'error') || `the reader said ${answer.status}`))
}

/** The dollars that a row names, either directly or in MNEE's smallest unit. */
function dollarsIn(row: unknown): number {
  const told = pick(row, 'precised')
  return (told === undefined ? mneeFromAtomic(Number(pick(row, 'amt'))) : Number(told)) || 0
}

/** The dollars at some addresses, together and by address. */
export async function readMneeBalances(addresses: readonly string[]): Promise<MneeHeld> {
  const by: MneeHeld['by'] = []
  for (let at = 0; at < addresses.length; at += ADDRESSES_A_REQUEST) {
    const answer = await ask('/balance', {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ addresses: addresses.slice(at, at + ADDRESSES_A_REQUEST) }),
      cache: 'no-store',
    })
    const rows = Array.isArray(answer) ? answer : pick(answer, 'balances')
    if (!Array.isArray(rows)) throw new Failure('busy', 'the reader did not name the balances')
    by.push(...rows.map((row) => ({ address: String(pick(row, 'address')), dollars: dollarsIn(row) })))
  }
  return { dollars: by.reduce((sum, { dollars }) => sum + dollars, 0), by }
}

const isBand = (band: unknown): band is FeeBand =>
  ['min', 'max', 'fee'].every((name) => typeof pick(band, name) === 'number')

export async function readMneeFees(): Promise<FeeBand[]> {
  const fees = pick(await ask('/config'), 'fees')
  return Array.isArray(fees) ? fees.filter(isBand) : []
}

const money = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 5 })

/** Dollars with all their decimals, and at least two: 3.499 → "$3.499", 5 → "$5.00". */
export const mneeMoney = (dollars: number): string => `$${money.format(dollars)}`

/** For users who want to send too much: " At most $4.99 can go." Empty if they can't send anything. */
export function mneeMostText(held: number, fees: readonly FeeBand[]): string {
  const most = mneeMost(mneeToAtomic(held), fees)
  return most > 0 ? ` At most ${mneeMoney(mneeFromAtomic(most))} can go.` : ''
}

/** "$0.001 up to $10.00, $0.01 above $10.00". */
export const mneeFeesText = (fees: readonly FeeBand[]): string =>
  fees
    .map(({ min, max, fee }) => {
      const end =
        max >= OPEN_END ? `above ${mneeMoney(mneeFromAtomic(min - 1))}` : `up to ${mneeMoney(mneeFromAtomic(max))}`
      return `${mneeMoney(mneeFromAtomic(fee))} ${end}`
    })
    .join(', ')
