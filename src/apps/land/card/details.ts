// Who holds a plot, what is built on it, and who leases it.
import { anything, count, listOf, maybe, orNull, type Read, record, text } from '#common/shape.ts'
import { calledAt } from '#people/called-at.ts'
import { askLand } from '../data/ask.ts'

const Details = record({
  founder: orNull(text),
  standing: listOf(record({ kind: maybe(text) })),
  history: listOf(anything),
  lease: orNull(record({ grantee: text, until: count })),
})
type ParcelDetails = Read<typeof Details>

export const readDetails = (parcel: string): Promise<ParcelDetails> =>
  askLand(`/api/velmora/parcel/${encodeURIComponent(parcel)}`, Details)

const called = (address: string): string => calledAt(address) ?? `${address.slice(0, 6)}…${address.slice(-4)}`

export function detailLines({ founder, standing, history, lease }: ParcelDetails, own: string | null): string[] {
  const kinds = new Map<string, number>()
  for (const { kind = 'something' } of standing) kinds.set(kind, (kinds.get(kind) ?? 0) + 1)
  const built = [...kinds].map(([kind, many]) => (many > 1 ? `${many} ${kind}` : kind)).join(', ')
  const holder = founder ? (founder === own ? 'you' : called(founder)) : 'nobody yet'
  return [
    `Holder: ${holder}`,
    `Built here: ${built || 'nothing yet'}`,
    ...(lease
      ? [`Leased to ${called(lease.grantee)} until ${new Date(lease.until * 1_000).toLocaleDateString()}`]
      : []),
    ...(history.length > 1 ? [`Built on ${history.length} times`] : []),
  ]
}
