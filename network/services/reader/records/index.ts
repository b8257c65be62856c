// The index of records: read off the ledger at every call, so it can say nothing that the chain does not.

import { readOutputScript } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Tx } from '../../../ledger/records.ts'

export type Fields = Readonly<Record<string, unknown>>

export interface IndexedRecord {
  /** Rises with every record. */
  id: number
  txid: string
  vout: number
  /** The record's kind; "map:…" for the labels of an inscription. */
  tag: string
  record: Fields | null
  /** The address that the record names as its author, or that holds the inscription. */
  author: string | null
}

const OUTPUTS_MAX = 10_000

function readTx({ txid, serial, outputs }: Tx): IndexedRecord[] {
  return outputs.flatMap(({ script, vout }) => {
    const { record, inscription } = readOutputScript(script)
    const place = { id: serial * OUTPUTS_MAX + vout + 1, txid, vout }
    if (record) return [{ ...place, ...record }]
    if (!inscription?.map) return []
    const { map, owner } = inscription
    return [{ ...place, tag: `map:${map.p ?? map.type ?? ''}`, record: map, author: owner }]
  })
}

const known = new WeakMap<Tx, IndexedRecord[]>()

export function recordsOf(tx: Tx): IndexedRecord[] {
  const records = known.get(tx) ?? readTx(tx)
  known.set(tx, records)
  return records
}

/** All records, oldest first. */
export const allRecords = (ledger: Ledger): IndexedRecord[] => [...ledger.transactions()].flatMap(recordsOf)

const checked = new WeakMap<Fields, boolean>()

/** Whether its author signed it. */
export function isGenuine({ record }: IndexedRecord): boolean {
  if (!record || typeof record.p !== 'string') return false
  const genuine = checked.get(record) ?? isSigned(record as Fields & { p: string })
  checked.set(record, genuine)
  return genuine
}

export type GenuineRecord = IndexedRecord & { record: Fields; author: string }

/** The records of a kind that their authors signed, oldest first. */
export const genuineRecords = (ledger: Ledger, kind: string): GenuineRecord[] =>
  allRecords(ledger).filter(
    (entry): entry is GenuineRecord => entry.record?.p === kind && entry.author !== null && isGenuine(entry),
  )

/** When a record was seen and, once it is in a block, the block's height and time. */
export function whenOf({ block, takenAt }: Tx): { height?: number; time?: number; seen: number } {
  const seen = Math.floor(takenAt / 1000)
  return block ? { height: block.height, time: block.time, seen } : { seen }
}
