// How the founders' list of featured apps is edited: which apps can still be added, and how two of them change places.
import type { AppEntry } from '#apps/app.ts'
import { type AppListing, isListed } from '#people/sites/app-listings.ts'
import type { FeaturedApp } from '#ui/icons/featured-apps.ts'
import { listingPicture } from '../catalogue/entries.ts'

/** The longest list that the network takes. */
export const FEATURED_MAX = 12

export type Offer = Pick<AppEntry, 'id' | 'name' | 'glyph' | 'note'>

/** The apps that people listed and that can be featured. */
export const listingOffers = (listings: readonly AppListing[]): Offer[] =>
  listings.filter(isListed).map((listing) => ({
    id: `app:${listing.txid}`,
    name: listing.name,
    glyph: listingPicture(listing) || listing.icon || '▣',
    note: listing.about || listing.host,
  }))

const MOST_SHOWN = 60

/** At most `MOST_SHOWN` offers that are not picked yet and that have every word of the search in their name or note. */
export function findOffers(offers: readonly Offer[], picked: readonly FeaturedApp[], search: string): Offer[] {
  const taken = new Set(picked.map(({ id }) => id))
  const words = search.toLowerCase().split(/\s+/)
  return offers
    .filter(({ id, name, note }) => {
      const text = `${name} ${note}`.toLowerCase()
      return !taken.has(id) && words.every((word) => text.includes(word))
    })
    .slice(0, MOST_SHOWN)
}

/** Returns the list with the app at `at` and the next one swapped. */
export const swapped = (apps: readonly FeaturedApp[], at: number): FeaturedApp[] => [
  ...apps.slice(0, at),
  ...apps.slice(at, at + 2).reverse(),
  ...apps.slice(at + 2),
]
