// Parcels that earlier versions queued: they are only read, bought at once, or cleared.
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'

interface Queued {
  parcel: string
}

const isQueued = (value: unknown): value is Queued => typeof pick(value, 'parcel') === 'string'

export const queuedParcels = storedList('velmora.queue', isQueued)
