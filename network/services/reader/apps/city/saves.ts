// Which saves of a city count: only those that the plot's holder signed, and that go on from the save before.
import { count, listOf, or, type Read, readAs, record, text } from '#common/shape.ts'
import type { World } from '../../../../world.ts'
import { deedsOf } from '../../land.ts'
import { genuineRecords } from '../../records/index.ts'

const LOG_MAX = 80_000

const Payload = record({
  parcel: text,
  rules: text,
  from: count,
  to: count,
  log: listOf((entry: unknown) => entry),
  hash: text,
  pop: count,
  year: count,
  name: text,
  funds: (value: unknown) => Number(value) || 0,
  army: or(count, 0),
  approval: or(count, 0),
})

export interface CitySave {
  txid: string
  /** Unix seconds. */
  ts: number
  payload: Read<typeof Payload>
}

interface Written {
  author: string
  record: Readonly<Record<string, unknown>>
}

const isSave = ({ record: { p, type } }: Written) => p === 'morvik-assert' && type === 'vivevizu-save'

/** Why a save does not count; null if it does. */
function whyNot({ author, record: { parent, payload } }: Written, holder?: string, last?: CitySave): string | null {
  const save = readAs(Payload, payload)
  if (!save || save.to < save.from || JSON.stringify(save.log).length > LOG_MAX) return 'That is no save of a city.'
  if (author !== holder) return 'Only who holds the deed may save its city.'
  const goesOn = (parent ?? null) === (last?.txid ?? null) && save.from === (last?.payload.to ?? 0)
  return goesOn ? null : 'The city was saved from somewhere else since: open it again.'
}

/** The saves of each plot, oldest first. */
export function citySaves(world: World, only?: string): Map<string, CitySave[]> {
  const deeds = deedsOf(world)
  const saves = new Map<string, CitySave[]>()
  for (const written of genuineRecords(world.main, 'morvik-assert')) {
    const payload = isSave(written) ? readAs(Payload, written.record.payload) : null
    if (!payload || (only !== undefined && payload.parcel !== only)) continue
    const before = saves.get(payload.parcel) ?? []
    if (whyNot(written, deeds.get(payload.parcel)?.founder, before.at(-1)) !== null) continue
    saves.set(payload.parcel, [...before, { txid: written.txid, ts: Number(written.record.t), payload }])
  }
  return saves
}

/** Why the house refuses a save that would not count; null for everything else. */
export function refuseSave(world: World, written: Written): string | null {
  if (!isSave(written)) return null
  const parcel = readAs(record({ parcel: text }), written.record.payload)?.parcel ?? ''
  return whyNot(written, deedsOf(world).get(parcel)?.founder, citySaves(world, parcel).get(parcel)?.at(-1))
}
