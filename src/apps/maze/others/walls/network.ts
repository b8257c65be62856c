// Reads what hangs on the walls of the maze. A request that fails counts as one that found nothing.
import { bookOf, listOf, maybe, orNull, record, type Shape, TXID, text, words } from '#common/shape.ts'
import { Listing } from '#people/market/listing.ts'
import { askReader, jsonPost } from '#reader/answer.ts'

const Parcel = record({ owner_addr: maybe(words), founder: maybe(words), txid: maybe(TXID) })
const Parcels = record({ parcels: listOf(Parcel) })
const Memes = record({ memes: listOf(record({ image: words })) })
const Listings = record({ listings: listOf(Listing) })
const Showing = record({ showing: orNull(record({ image: words })) })
const Messages = record({ messages: bookOf(record({ text })) })

const ask = <Value>(path: string, shape: Shape<Value>, init = {}): Promise<Value | null> =>
  askReader(path, shape, { ...init, first: true }).catch(() => null)

export const parcelsOf = async (height: number) => (await ask(`/api/velmora/parcels/${height}`, Parcels))?.parcels ?? []

/** The messages by txid; parcels without one are left out. */
export async function messagesOf(txids: readonly string[]): Promise<ReadonlyMap<string, { readonly text: string }>> {
  const answer = txids.length > 0 && (await ask('/api/velmora/messages', Messages, jsonPost({ txids })))
  return answer ? answer.messages : new Map()
}

const imagesAt = async (path: string) => (await ask(path, Memes))?.memes.map(({ image }) => image) ?? []

export const memesHeldBy = (address: string) => imagesAt(`/api/memes/held/${encodeURIComponent(address)}`)
export const newestMemes = () => imagesAt('/api/memes?limit=40')
export const newestListings = async () => (await ask('/api/market?limit=40', Listings))?.listings ?? []

/** Returns the picture of the current ad; null if there is none. */
export async function adImage(): Promise<string | null> {
  for (const shape of ['billboard', 'banner']) {
    const { showing } = (await ask(`/api/ads/current/${shape}`, Showing)) ?? {}
    if (showing) return showing.image
  }
  return null
}
