// The public servers of files on the chain: two for inscriptions, besides the indexer's own, and two for files of the B
// protocol. Each can be taken down alone.
import type { Ledger } from '../ledger/ledger.ts'
import type { Routes, Service } from '../service.ts'
import { originOf } from './ordinals/origins.ts'
import { fileIn, served } from './reader/pieces/files.ts'

/**
 * The first file in a transaction, or the file of one of its outputs. If that output holds a piece that was moved, this
 * is the file that the piece was made with.
 */
export function fileAt(ledger: Ledger, reference: string) {
  const [txid = '', vout] = reference.replace(/\.[a-z0-9]+$/i, '').split('_')
  const outputs = ledger.tx(txid)?.outputs ?? []
  if (vout === undefined) return outputs.map(({ script }) => fileIn(script)).find((file) => file !== null)
  const output = outputs[Number(vout)]
  return output && fileIn((originOf(output) ?? output).script)
}

export const contentRoutes = (ledger: Ledger): Routes => ({
  'GET /content/:reference': ({ part }) => served(fileAt(ledger, part('reference'))),
})

export const content: Service = {
  names: ['content', 'ordfs'],
  hosts: (at) => ({ content: [at('content'), at('ordinals'), at('ordfs')] }),
  routes: ({ main }) => contentRoutes(main),
}

export const files: Service = {
  names: ['files', 'old-files'],
  hosts: (at) => ({ files: [at('files'), at('old-files')] }),
  routes: ({ main }) => ({ 'GET /:reference': ({ part }) => served(fileAt(main, part('reference'))) }),
}
