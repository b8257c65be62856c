import { pick, printed } from '#common/json.ts'
import { anything, count, listOf, orNull, type Read, record, text } from '#common/shape.ts'
import { bodyOf, readerAnswer } from '#reader/answer.ts'

const Row = record({ id: count, tag: text, height: orNull(count), txid: text, record: anything })
export type IndexedRow = Read<typeof Row>
const Status = record({ records: count, latestBlock: count })

const LONGEST = 8000

/** Asks only the reader's first host, because this page shows the state of that host's index. */
const ask = (path: string) => readerAnswer(`/api/quelvistor/${path}`, { first: true })

export async function readIndexer() {
  const { records, latestBlock } = bodyOf(await ask('status'), Status)
  const { records: rows } = bodyOf(await ask('records?limit=40'), record({ records: listOf(Row) }))
  return { records, latestBlock, rows }
}

const SAYS = ['b', 'q', 'name', 'title', 'type', 'p'] as const

/** Returns a line of text for a record: the first of the fields above that is not empty. */
export const summaryOf = ({ record: said }: Pick<IndexedRow, 'record'>): string =>
  SAYS.map((field) => printed(pick(said, field)).slice(0, 160)).find(Boolean) ?? ''

/** Whether a record has words that somebody wrote. Other records are named by their kind. */
export const hasWords = (row: IndexedRow): boolean => !['', row.tag].includes(summaryOf(row))

/**
 * Puts neighbouring records into one group if they are of the same kind and none has words that somebody wrote. Every
 * other record is a group of its own.
 */
export function runsOf(rows: readonly IndexedRow[]): IndexedRow[][] {
  const runs: IndexedRow[][] = []
  for (const row of rows) {
    const [before] = runs.at(-1) ?? []
    if (before && before.tag === row.tag && !hasWords(before) && !hasWords(row)) runs.at(-1)?.push(row)
    else runs.push([row])
  }
  return runs
}

export const shortOf = (id: string): string => (id.length > 20 ? `${id.slice(0, 10)}…${id.slice(-6)}` : id)

export interface Found {
  title: string
  body: string
}

/**
 * Returns the page that a search leads to; null if it leads to none. For example, "/quelvistor/tx/<txid>" leads to a
 * transaction.
 */
export function placeOf(go: unknown): { path: string; title: string } | null {
  const [, txid] = /^\/quelvistor\/tx\/([0-9a-f]{64})/.exec(String(go)) ?? []
  if (txid) return { path: `txinfo/${txid}`, title: `Transaction ${shortOf(txid)}` }
  const [, kind, value] = /^\/quelvistor\/(address|block)\/([^/?#]+)/.exec(String(go)) ?? []
  if (!kind || !value || /^\.+$/.test(value)) return null
  return { path: `${kind}/${value}`, title: `${kind === 'block' ? 'Block' : 'Address'} ${decodeURIComponent(value)}` }
}

/** A record as it was written, a line for each field. If it is very long, its end is cut off. */
export const indented = (value: unknown): string => (JSON.stringify(value, null, 2) ?? '').slice(0, LONGEST)

export async function find(query: string): Promise<Found> {
  const { body } = await ask(`search?q=${encodeURIComponent(query)}`)
  const place = placeOf(body.go)
  if (!place) throw new Error(String(body.error || 'Nothing by that name, address, transaction or block.'))
  const answer = await ask(place.path)
  return { title: place.title, body: indented(answer.body) }
}
