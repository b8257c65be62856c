// The network's list of apps, and what people write to it.
import { Failure } from '#common/errors.ts'
import { flag, listOf, maybe, or, record, text } from '#common/shape.ts'
import { communityClient } from '#people/reader/community.ts'
import { AppListing, isListed } from '#people/sites/app-listings.ts'
import { jsonPost } from '#reader/answer.ts'

const network = communityClient({ unwritten: 'The network did not say it was written.' })
const Apps = record({ apps: listOf(AppListing) })
const FRESH = { cache: 'no-store' } as const

export const readListings = async (): Promise<AppListing[]> =>
  (await network.readerGet('/apps?limit=500', Apps, FRESH)).apps

/** The user's own listings, without those that were replaced or taken down. */
export const readOwnListings = async (address: string): Promise<AppListing[]> =>
  (await network.readerGet(`/apps?author=${encodeURIComponent(address)}`, Apps, FRESH)).apps.filter(
    (listing) => isListed(listing) && listing.author === address,
  )

/** Asks the network to check now whether the site names the person who listed it. */
export const checkSite = async (txid: string): Promise<boolean> =>
  (await network.readerGet('/apps/check', record({ verified: or(flag, false) }), jsonPost({ txid }))).verified

const Peek = record({ name: maybe(text), about: maybe(text), picture: maybe(text), identities: listOf(text) })

/** Asks the network what a site says about itself. */
export async function peekAt(address: string) {
  if (!/^https:\/\//i.test(address)) throw new Failure('invalid', 'Give the address, starting with https://')
  return network.readerGet(`/apps/peek?url=${encodeURIComponent(address)}`, Peek)
}

export const postListing = (fields: Readonly<Record<string, unknown>>): Promise<string> =>
  network.postSponsored('post', { p: 'morvik-app', ...fields })

export const takeDown = (replaces: string): Promise<string> => postListing({ replaces, gone: true })

/** Whether every word of a search occurs in the given texts, in any order. */
export function matches(search: string, ...said: readonly (string | undefined)[]): boolean {
  const words = search.toLowerCase().split(/\s+/).filter(Boolean)
  const all = said.join(' ').toLowerCase()
  return words.every((word) => all.includes(word))
}
