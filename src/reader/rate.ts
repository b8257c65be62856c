// Reads the price of BSV from the reader and from the explorer. Comparing the two shows whether one is wrong.
import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { fetchReaderJson } from './reader.ts'

/** Satoshis for one US dollar, according to the reader; 0 if it does not know. */
export async function readSatsPerUsd(): Promise<number> {
  const rate = pick(await fetchReaderJson('/api/rate'), 'satsPerUsd')
  return typeof rate === 'number' && rate > 0 && Number.isFinite(rate) ? rate : 0
}

const EXPLORER_MS = 6_000

/** Dollars for 1 BSV, according to the explorer; null if it does not say. */
export async function readExplorerPrice(): Promise<number | null> {
  const answer = await request(`${hosts.explorer}/v1/bsv/main/exchangerate`, { signal: deadline(EXPLORER_MS) })
  const rate = Number(pick(await answer.json(), 'rate'))
  return rate > 0 && Number.isFinite(rate) ? rate : null
}

/** A price that changes by more than this factor within a day is probably wrong. */
const IN_A_DAY = 1.5

/** Whether two prices are too far apart for both to be right. */
export const isFarApart = (one: number, other: number, times = IN_A_DAY): boolean =>
  Math.max(one, other) > Math.min(one, other) * times
