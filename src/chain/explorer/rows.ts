// The parts of the explorer's answers that the wallet reads. Malformed rows are left out here, so that nobody else has
// to check them.
import { Failure } from '#common/errors.ts'
import { listIn, pick } from '#common/json.ts'
import { isTxid } from '../tx/read.ts'

export interface BalanceRow {
  readonly address: string
  readonly balance?: { readonly confirmed?: number; readonly unconfirmed?: number }
  readonly error?: string
  /** Whether other people may hold a key to some of the balance, too. */
  readonly sharesLocks?: true
}

export interface UnspentRow {
  readonly tx_hash: string
  readonly tx_pos: number
  readonly value: number
  /** 0 or absent while unconfirmed. */
  readonly height?: number
  readonly isSpentInMempoolTx?: boolean
  readonly status?: 'confirmed' | 'unconfirmed'
}

export interface HistoryRow {
  readonly tx_hash: string
  readonly height?: number
}

const isAmount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0

const hasAddress = (row: unknown): row is { address: string } => typeof pick(row, 'address') === 'string'

const isHistoryRow = (row: unknown): row is HistoryRow => isTxid(pick(row, 'tx_hash'))

const isUnspentRow = (row: unknown): row is UnspentRow =>
  isHistoryRow(row) && isAmount(pick(row, 'tx_pos')) && isAmount(pick(row, 'value'))

export const unspentRows = (value: unknown): UnspentRow[] => listIn(value).filter(isUnspentRow)
export const historyRows = (value: unknown): HistoryRow[] => listIn(value).filter(isHistoryRow)

/** The rows of an answer about many addresses. */
export function addressRows(answer: unknown): { address: string }[] {
  if (!Array.isArray(answer)) throw told(answer) ?? new Failure('damaged', 'WhatsOnChain: an answer without rows')
  return answer.filter(hasAddress)
}

export const UNTOLD = 'nothing was said of this address'

/** Adds a row with an error for each address that the answer left out, since there may be money at it. */
export function withUntold<Row extends { address: string }>(
  addresses: readonly string[],
  rows: readonly Row[],
): (Row | { address: string; error: string })[] {
  const answered = new Set(rows.map(({ address }) => address))
  const unanswered = addresses.filter((address) => !answered.has(address))
  return [...rows, ...unanswered.map((address) => ({ address, error: UNTOLD }))]
}

export const numberOr0 = (value: unknown): number => (typeof value === 'number' && Number.isFinite(value) ? value : 0)

/** The error that an answer carries instead of what was asked, or null. */
export function told(answer: unknown): Failure | null {
  const error = pick(answer, 'error')
  return error ? new Failure('refused', `WhatsOnChain: ${String(error).slice(0, 120)}`) : null
}
