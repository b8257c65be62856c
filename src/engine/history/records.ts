// The records that the reader indexed for the wallet's identities.

import { isTxid } from '#chain/tx/read.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { fetchReaderJson } from '#reader/reader.ts'
import { UNMINED_HEIGHT } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { RecordHistory, RecordRow, TxDescription } from '../records.ts'

const IDENTITIES_MAX = 40
const PAGE = 200
const DESCRIPTIONS_MAX = 60_000
const DESCRIPTIONS_DROPPED = 20_000

const heightOf = ({ height }: RecordRow): number => height ?? UNMINED_HEIGHT
const lowestOf = (rows: readonly RecordRow[], none: number): number =>
  rows.reduce((lowest, row) => Math.min(lowest, heightOf(row)), rows.length > 0 ? UNMINED_HEIGHT : none)

/** The key under which the records of these identities are kept. */
export const recordKey = (identityAddresses: Iterable<string>): string => [...identityAddresses].sort().join(',')

/**
 * Reads the newest records of these identities if `fresh` is set, otherwise the next older ones. Returns false if there
 * are no older ones.
 */
export async function actReadRecords(
  wallet: MasterWallet,
  key: string,
  identityAddresses: readonly string[],
  fresh: boolean,
): Promise<boolean> {
  const known: RecordHistory = wallet.actRecs.get(key) ?? { rows: [], next: null, deeper: false, oldest: -1 }
  if (!fresh && known.next === null) return false
  const addresses = identityAddresses.slice(0, IDENTITIES_MAX).join(',')
  const before = fresh ? '' : `&before=${encodeURIComponent(known.next ?? '')}`
  const answer = await fetchReaderJson(
    `/api/quelvistor/by?addrs=${addresses}&limit=${PAGE}${before}`,
    {},
    wallet.readerFetch,
  )
  const rows = rowsOf(pick(answer, 'records'))
  const more = pick(answer, 'next')
  const next = more ? String(more) : null
  const read = new Set(rows.map(({ id }) => id))

  if (fresh) {
    // Only keep the records that were read earlier if the newest ones overlap with them. Otherwise, some in between may
    // be missing.
    const goesOn = known.deeper && next !== null && known.rows.some(({ id, height }) => height != null && read.has(id))
    const lowest = lowestOf(rows, UNMINED_HEIGHT)
    // Also keep the known records of the lowest block, because the new page may end in the middle of it.
    const older = goesOn ? known.rows.filter((row) => !read.has(row.id) && heightOf(row) <= lowest) : []
    known.rows = [...rows, ...older]
    known.deeper = goesOn
    if (!goesOn) known.next = next
  } else {
    const held = new Set(known.rows.map(({ id }) => id))
    known.rows = [...known.rows, ...rows.filter(({ id }) => !held.has(id))]
    known.next = rows.length > 0 ? next : null
    known.deeper = true
  }
  known.oldest = lowestOf(known.rows, -1)
  wallet.actRecs.set(key, known)
  return true
}

const numberOf = (value: unknown): number | undefined =>
  typeof value === 'number' && Number.isFinite(value) ? value : undefined

function fieldsOf(row: unknown): Pick<RecordRow, 'tag' | 'record' | 'author'> {
  const record = pick(row, 'record')
  const author = pick(row, 'author')
  return {
    tag: String(pick(row, 'tag') ?? ''),
    record: typeof record === 'object' && record !== null ? (record as Record<string, unknown>) : {},
    ...(typeof author === 'string' && { author }),
  }
}

function timesOf(row: unknown): Pick<RecordRow, 'seen' | 'time'> {
  const seen = numberOf(pick(row, 'seen'))
  const time = numberOf(pick(row, 'time'))
  return { ...(seen !== undefined && { seen }), ...(time !== undefined && { time }) }
}

function rowsOf(records: unknown): RecordRow[] {
  if (!Array.isArray(records)) throw new Failure('damaged', 'The records came without a list.')
  return records.flatMap((row: unknown) => {
    const txid = pick(row, 'txid')
    if (!isTxid(txid)) return []
    const id = String(pick(row, 'id') ?? txid)
    return [
      {
        id,
        txid: txid.toLowerCase(),
        height: numberOf(pick(row, 'height')) ?? null,
        ...fieldsOf(row),
        ...timesOf(row),
      },
    ]
  })
}

/**
 * Asks the reader about transactions and remembers what it says, even if it knows nothing. A failure changes nothing.
 */
export async function readDescriptions(wallet: MasterWallet, txids: readonly string[]): Promise<void> {
  const unknown = txids.filter((txid) => !wallet.actDesc.has(txid))
  if (unknown.length === 0) return
  const answer = await fetchReaderJson(
    '/api/quelvistor/txs',
    { method: 'POST', headers: { 'Content-Type': 'application/json' }, body: JSON.stringify({ txids: unknown }) },
    wallet.readerFetch,
  ).catch(() => null)
  const told = pick(answer, 'txs')
  if (typeof told !== 'object' || told === null) return
  for (const txid of unknown) wallet.actDesc.set(txid, descriptionOf(pick(told, txid)))
  if (wallet.actDesc.size > DESCRIPTIONS_MAX)
    for (const txid of [...wallet.actDesc.keys()].slice(0, DESCRIPTIONS_DROPPED)) wallet.actDesc.delete(txid)
}

function descriptionOf(told: unknown): TxDescription | null {
  const records = pick(told, 'records')
  if (!Array.isArray(records)) return null
  const outputs = pick(told, 'outputs')
  return { records: records.map(fieldsOf), ...(outputs !== undefined && { outputs }), ...timesOf(told) }
}
