import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'
import { appCounts } from './apps/ravid.ts'
import { GIFT_ADDRESS, HOUSE_ADDRESS } from './house.ts'

/** How a record of the apps begins: OP_FALSE OP_RETURN and a push of the name. */
const RECORD = `006a07${toHex(utf8('Quenrix'))}`

const isRecord = (script: Uint8Array) => toHex(script.subarray(0, RECORD.length / 2)) === RECORD

const GIFT_SCRIPT = toHex(p2pkhScript(GIFT_ADDRESS))

/** How many people and records there are, which user numbers an address holds, and gifts to the house. */
export const networkRoutes = ({ main, numbers, apps }: World): Routes => ({
  'GET /api/network': () => {
    let posts = 0
    for (const { outputs } of main.transactions()) for (const { script } of outputs) if (isRecord(script)) posts++
    return { members: numbers.size, posts, readers: [{ publisher: HOUSE_ADDRESS }], ...appCounts({ main, apps }) }
  },
  'GET /api/donate': () => {
    let gifts = 0
    for (const { outputs } of main.transactions())
      if (outputs.some(({ script }) => toHex(script) === GIFT_SCRIPT)) gifts++
    return { enabled: true, address: GIFT_ADDRESS, gifts }
  },
  'GET /api/owned/:address': ({ part }) => ({ owned: numbers.get(part('address')) ?? [] }),
})
