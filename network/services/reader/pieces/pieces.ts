// Files on chain as the apps show them, and the pieces that an address holds.
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output } from '../../../ledger/records.ts'
import { Refused, type Routes, recordIn } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { fileAt } from '../../content.ts'
import { carried } from '../../ordinals/carried.ts'
import { originOf } from '../../ordinals/origins.ts'
import { outpointOf, unspentAt } from '../../ordinals/rows.ts'
import { served } from './files.ts'
import { numberVerdict } from './verdicts.ts'

/**
 * Serves files on chain, describes inscriptions in bulk and splits what an address holds into user
 * numbers and pieces. The wallet reads the unspent outputs twice: `movableAt` keeps those that
 * `numberVerdict` calls real, and `pieceIn` lists those that have an origin. Both return lists of
 * one or none, so that `flatMap` drops what does not fit. A number can therefore stand under
 * `movable` and `others` at once.
 */
function pieceIn(output: Output) {
  const origin = originOf(output)
  if (!origin) return []
  const meta = carried(origin).map ?? {}
  const { name = null, collectionId = null } = meta
  return [{ image: outpointOf(origin), outpoint: outpointOf(output), name, collectionId, meta }]
}

/** What the index knows of an inscription, by its origin. */
function metaOf(ledger: Ledger, outpoint: string) {
  // "ab_1" means output 1 of transaction "ab". Without an underscore the index is NaN, no output
  // is found and the piece is left out of the answer.
  const [txid = '', vout] = outpoint.split('_')
  const output = ledger.tx(txid)?.outputs[Number(vout)]
  const { insc = null, map = null } = output ? carried(output) : {}
  if (!insc) return []
  // Labels whose values are not texts are dropped.
  const texts = Object.entries(map ?? {}).filter(([, value]) => typeof value === 'string')
  return [[outpoint, { map: Object.fromEntries(texts), type: insc.file.type, size: insc.file.size }] as const]
}

const MOST_ORIGINS = 300

/** The user numbers that lie at an address. */
const movableAt = (world: World, address: string) =>
  world.numbers.has(address)
    ? unspentAt(address, { ledger: world.main, until: Number.POSITIVE_INFINITY }).flatMap((output) => {
        const found = numberVerdict(world, output)
        return found.verdict === 'real' ? [{ outpoint: outpointOf(output), number: found.number }] : []
      })
    : []

export const pieceRoutes = (world: World): Routes => ({
  'POST /api/pieces/meta': async (call) => {
    const { origins } = await recordIn(call)
    const asked = Array.isArray(origins) ? origins.map(String) : []
    // Has to come before the next step, which changes `unreadPieces`: a refused request must not
    // use up its entries.
    if (asked.length > MOST_ORIGINS) throw new Refused(400, { error: `Ask for ${MOST_ORIGINS} pieces at most.` })
    // `delete` returns true only if the entry was there, so a piece is pending the first time it
    // is asked for and is read the next time. Within one request it stays pending even if it is
    // named twice, since `read` leaves out what is in `pending`.
    const pending = asked.filter((outpoint) => world.reader.unreadPieces.delete(outpoint))
    const read = asked.filter((outpoint) => !pending.includes(outpoint))
    return { meta: Object.fromEntries(read.flatMap((outpoint) => metaOf(world.main, outpoint))), pending }
  },
  'GET /api/content/:outpoint': ({ part }) => served(fileAt(world.main, part('outpoint'))),
  'GET /api/b/:txid': ({ part }) => served(fileAt(world.main, part('txid'))),
  'GET /api/wallet/:address': ({ part }) => ({
    movable: movableAt(world, part('address')),
    others: unspentAt(part('address'), { ledger: world.main, until: Number.POSITIVE_INFINITY }).flatMap(pieceIn),
  }),
})
