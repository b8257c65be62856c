// The shared canvas: paint records in the order of the chain. Each one only counts if its pixels were paid for.
import { hashOfAddress } from '#chain/keys/address.ts'
import { toHex } from '#common/bytes.ts'
import type { Tx } from '../../../ledger/records.ts'
import type { World } from '../../../world.ts'
import { housePayees } from '../names/names.ts'
import { isGenuine, recordsOf } from '../records/index.ts'
import type { AppService } from './apps.ts'

interface PaintDesk {
  isOpen: boolean
  bounds: { minX: number; maxX: number; minY: number; maxY: number }
}

type Cell = [x: number, y: number, colour: string, count: number]

const RECORD_PIXELS = 2000

/** How many satoshis a transaction pays to the network. */
function paidIn(tx: Tx, world: World): number {
  const { payTo, network } = housePayees(world)
  const hashes = [payTo, network.one, network.two].flatMap((address) => {
    const hash = address ? hashOfAddress(address) : null
    return hash ? [toHex(hash)] : []
  })
  return tx.outputs
    .filter(({ script }) => hashes.some((hash) => toHex(script) === `76a914${hash}88ac`))
    .reduce((sum, { satoshis }) => sum + satoshis, 0)
}

function pixelsOf(payload: unknown): [number, number, string][] {
  const { px } = (payload ?? {}) as { px?: unknown }
  if (!Array.isArray(px) || px.length > RECORD_PIXELS) return []
  return px.filter(
    ([x, y, colour]) => Number.isInteger(x) && Number.isInteger(y) && /^#[0-9a-f]{6}$/.test(String(colour)),
  )
}

function paintedCells(world: World, { bounds }: PaintDesk): Cell[] {
  const cells = new Map<string, Cell>()
  for (const tx of world.main.transactions())
    for (const entry of recordsOf(tx)) {
      if (entry.record?.p !== 'morvik-assert' || entry.record.type !== 'paint' || !isGenuine(entry)) continue
      const pixels = pixelsOf(entry.record.payload).filter(
        ([x, y]) => x >= bounds.minX && x <= bounds.maxX && y >= bounds.minY && y <= bounds.maxY,
      )
      const price = pixels.reduce((sum, [x, y]) => sum + (cells.get(`${x},${y}`)?.[3] ?? 0) + 1, 0)
      if (paidIn(tx, world) < price) continue
      for (const [x, y, colour] of pixels)
        cells.set(`${x},${y}`, [x, y, colour, (cells.get(`${x},${y}`)?.[3] ?? 0) + 1])
    }
  return [...cells.values()]
}

export const paint: AppService<PaintDesk> = {
  desk: () => ({ isOpen: true, bounds: { minX: 0, maxX: 255, minY: 0, maxY: 159 } }),
  routes: (world, desk) => ({
    'GET /api/paint': () => ({
      bounds: desk.bounds,
      pixels: paintedCells(world, desk),
      ...(desk.isOpen && housePayees(world)),
    }),
  }),
}
