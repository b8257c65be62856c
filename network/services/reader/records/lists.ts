// The lists of the index: the newest records, those of some people, and what single transactions hold.
import { readOutputScript } from '#chain/scripts/records/read.ts'
import type { Tx } from '../../../ledger/records.ts'
import { type Call, type Routes, recordIn, textsIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { allRecords, type IndexedRecord, recordsOf, whenOf } from './index.ts'

const PAGE_MAX = 300

const limitIn = ({ query }: Call): number => Math.min(PAGE_MAX, Math.max(1, Number(query.get('limit')) || 100))

function describe(tx: Tx) {
  const records = recordsOf(tx).map(({ tag, record, author }) => ({ tag, record, author }))
  // Plain money next to the records is not worth a mention; a piece or a listing is.
  const more = tx.outputs.filter(({ script }) => {
    const { inscription, listing } = readOutputScript(script)
    return inscription || listing
  })
  return { records, ...whenOf(tx), ...(more.length > 0 && { outputs: more.length }) }
}

export function recordListRoutes({ main }: World): Routes {
  const row = (entry: IndexedRecord) => {
    const tx = main.tx(entry.txid)
    return tx ? { ...entry, ...whenOf(tx) } : entry
  }
  const newestFirst = () => allRecords(main).reverse()

  return {
    'GET /api/quelvistor/records': (call) => {
      const after = Number(call.query.get('after'))
      const limit = limitIn(call)
      const records = after ? allRecords(main).filter(({ id }) => id > after) : newestFirst()
      return { records: records.slice(0, limit).map(row) }
    },
    'GET /api/quelvistor/status': () => {
      const byTag: Record<string, number> = {}
      const records = allRecords(main)
      for (const { tag } of records) byTag[tag] = (byTag[tag] ?? 0) + 1
      return { records: records.length, latestBlock: main.tip.height, byTag }
    },
    /** `addrs`: addresses with commas between them; `before`: the `next` that came with the newer page. */
    'GET /api/quelvistor/by': (call) => {
      const authors = new Set((call.query.get('addrs') ?? '').split(','))
      const before = Number(call.query.get('before')) || Number.POSITIVE_INFINITY
      const limit = limitIn(call)
      const found = newestFirst().filter(({ id, author }) => id < before && author !== null && authors.has(author))
      const page = found.slice(0, limit)
      return { records: page.map(row), next: found.length > limit ? String(page.at(-1)?.id) : null }
    },
    'POST /api/quelvistor/txs': async (call) => {
      const known = textsIn(await recordIn(call), 'txids').flatMap((txid) => main.tx(txid) ?? [])
      return { txs: Object.fromEntries(known.map((tx) => [tx.txid, describe(tx)])) }
    },
  }
}
