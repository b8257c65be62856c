// The 1Sat ordinals index: its API and its content server. It only knows the main network.
import { fromBase64, fromUtf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { parseJson } from '#common/json.ts'
import type { Ledger } from '../ledger/ledger.ts'
import type { Output } from '../ledger/records.ts'
import { type Call, Refused, type Routes, type Service } from '../service.ts'
import { contentRoutes } from './content.ts'
import { carried } from './ordinals/carried.ts'
import { originOf } from './ordinals/origins.ts'
import { isSeen, type Row, readBy, rowOf, type Sight, spendOf, unspentAt } from './ordinals/rows.ts'
import { tokenRoutes } from './ordinals/token-routes.ts'

const PAGE_MAX = 1000
const OUTPOINTS_MAX = 50

/** The tags that a list can be limited to. */
const TAGS: Record<string, (output: Output) => boolean> = {
  insc: (output) => originOf(output) !== null,
  sigil: (output) => carried(output).sigil !== null,
}

/** The rows that a query asks for: `limit` of them after `offset`. */
function page<Item>({ query }: Call, items: readonly Item[]): Item[] {
  // A missing limit counts as 100. The negated check also refuses text that is no number, because
  // comparisons with NaN are false.
  const limit = Number(query.get('limit') ?? 100)
  if (!(limit >= 1 && limit <= PAGE_MAX)) throw new Refused(400, { message: 'limit is out of range' })
  // Offset 200 with limit 100 gives items 200 to 299. Past the end of the list the page is empty.
  const offset = Number(query.get('offset') ?? 0)
  return items.slice(offset, offset + limit)
}

/** Whether a record has every member that is asked for, with the same values. */
const holds = (record: unknown, asked: unknown): boolean =>
  typeof asked === 'object' && asked !== null
    ? Object.entries(asked).every(([name, value]) => holds(Object(record)[name], value))
    : record === asked

/**
 * Takes both `txid_vout` and `txid.vout`. With no separator the index becomes NaN, which matches
 * no output, so the result is null.
 */
function outputAt(ledger: Ledger, outpoint: unknown): Output | null {
  const [txid = '', vout] = String(outpoint).split(/[_.]/)
  return ledger.tx(txid)?.outputs[Number(vout)] ?? null
}

function txoRoutes(sightOf: (call: Call) => Sight): Routes {
  return {
    'GET /txos/address/:address/unspent': (call) => {
      const sight = sightOf(call)
      // A tag that is not in TAGS gives undefined, and the filter below then skips the tag test.
      const tag = TAGS[call.query.get('tag') ?? '']
      // A list has either tokens or everything else.
      const tokens = call.query.get('bsv20') === 'true'
      const outputs = unspentAt(call.part('address'), sight).filter(
        (output) => (!tag || tag(output)) && tokens === (carried(output).token !== null),
      )
      return page(call, outputs).map((output) => rowOf(output, sight))
    },
    'POST /txos/outpoints': async (call) => {
      const sight = sightOf(call)
      // A body that is not JSON becomes null, fails the array check and gets the same 400 as a
      // list that is too long.
      const asked: unknown = await call.request.json().catch(() => null)
      if (!Array.isArray(asked) || asked.length > OUTPOINTS_MAX)
        throw new Refused(400, { message: `a list of up to ${OUTPOINTS_MAX} outpoints is wanted` })
      // Outpoints that are unknown or not yet seen drop out, so rows have to be matched by their
      // outpoint, not by position.
      return asked.flatMap((outpoint) => {
        const output = outputAt(sight.ledger, outpoint)
        return output && isSeen(output, sight) ? [rowOf(output, sight)] : []
      })
    },
    'GET /txos/:outpoint': (call) => {
      const sight = sightOf(call)
      const output = outputAt(sight.ledger, call.part('outpoint'))
      return output && isSeen(output, sight) ? rowOf(output, sight) : undefined
    },
    /**
     * Pieces for sale, cheapest first. `q` is a record, as JSON in Base64, whose fields their origin's data must have.
     */
    'GET /market': (call) => {
      const sight = sightOf(call)
      // If parsing yields null or undefined, the empty record takes its place, and every piece for
      // sale matches it.
      const asked = parseJson(fromUtf8(fromBase64(call.query.get('q') ?? ''))) ?? {}
      const listed: Row[] = []
      for (const { outputs } of sight.ledger.transactions())
        for (const output of outputs)
          if (output.satoshis === 1 && !spendOf(output, sight) && readBy(sight, output).price !== null)
            if (isSeen(output, sight) && !carried(output).token) listed.push(rowOf(output, sight))
      // The match is partial and goes into nested records: {"map":{"a":"1"}} accepts an origin
      // whose map also has other members. A piece without an origin passes only if nothing is
      // asked.
      const wanted = listed.filter(({ origin }) => holds(origin?.data, asked))
      wanted.sort((a, b) => (a.data?.list?.price ?? 0) - (b.data?.list?.price ?? 0))
      // Sorting and reversing change `wanted` in place, which is harmless because filter made it
      // anew. Both must come before paging, or each page would be ordered on its own.
      return page(call, call.query.get('dir') === 'desc' ? wanted.reverse() : wanted)
    },
  }
}

export const ordinals: Service = {
  names: ['ordinals'],
  hosts: (at) => ({ ordinals: `${at('ordinals')}/api` }),
  routes: ({ main, pieces }) => {
    // Made anew for each call, so `until` follows the clock. At time 100000 a lag of 4000 hides
    // whatever was taken after 96000.
    const sightOf = ({ faults }: Call): Sight => ({ ledger: main, until: now() - (faults.lag ?? 0), ...pieces })
    const api = { ...txoRoutes(sightOf), ...tokenRoutes(sightOf) }
    // Only the first space is replaced, so `GET /market` becomes `GET /api/market`. The content
    // routes keep their own paths.
    const underApi = Object.entries(api).map(([name, answer]) => [name.replace(' ', ' /api'), answer] as const)
    return { ...Object.fromEntries(underApi), ...contentRoutes(main) }
  },
}
