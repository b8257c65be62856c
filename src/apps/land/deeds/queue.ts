// Plots that earlier versions put into a queue. Nothing is added to it any more: the user can only buy or clear them.
import { pick } from '#common/json.ts'
import { storedList } from '#common/storage/stored-list.ts'

interface Queued {
  parcel: string
}

const isQueued = (value: unknown): value is Queued => typeof pick(value, 'parcel') === 'string'

export const queuedParcels = storedList('velmora.queue', isQueued)
