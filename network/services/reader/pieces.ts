// Files on chain as the apps show them, and the pieces that an address holds.
import type { Output } from '../../ledger/records.ts'
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'
import { fileAt } from '../content.ts'
import { carried } from '../ordinals/carried.ts'
import { originOf } from '../ordinals/origins.ts'
import { outpointOf, unspentAt } from '../ordinals/rows.ts'
import { served } from './files.ts'

/**
 * Serves files on chain and lists the pieces at an address. Each unspent output is followed back
 * to its origin, which supplies the picture and the labels, while `outpoint` stays that of the
 * output itself. An output without an origin gives an empty list, which `flatMap` drops from the
 * wallet.
 */
function pieceIn(output: Output) {
  const origin = originOf(output)
  if (!origin) return []
  const meta = carried(origin).map ?? {}
  const { name = null, collectionId = null } = meta
  return [{ image: outpointOf(origin), outpoint: outpointOf(output), name, collectionId, meta }]
}

export const pieceRoutes = ({ main }: World): Routes => ({
  'GET /api/content/:outpoint': ({ part }) => served(fileAt(main, part('outpoint'))),
  'GET /api/b/:txid': ({ part }) => served(fileAt(main, part('txid'))),
  'GET /api/wallet/:address': ({ part }) => ({
    others: unspentAt(part('address'), { ledger: main, until: Number.POSITIVE_INFINITY }).flatMap(pieceIn),
  }),
})
