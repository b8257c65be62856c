import { toHex, utf8 } from '#common/bytes.ts'
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'

/** How a record of the apps begins: OP_FALSE OP_RETURN and a push of the name. */
const RECORD = `006a07${toHex(utf8('Quenrix'))}`

const isRecord = (script: Uint8Array) => toHex(script.subarray(0, RECORD.length / 2)) === RECORD

/** How many people and records there are, and which user numbers an address holds. */
export const networkRoutes = ({ main, numbers }: World): Routes => ({
  'GET /api/network': () => {
    let posts = 0
    for (const { outputs } of main.transactions()) for (const { script } of outputs) if (isRecord(script)) posts++
    return { members: numbers.size, posts }
  },
  'GET /api/owned/:address': ({ part }) => ({ owned: numbers.get(part('address')) ?? [] }),
})
