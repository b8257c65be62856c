// Collections and collectibles at Twetch's market. A list such as `pictureUrls` has the addresses of one file: try them
// in order.

export interface MarketCollection {
  id: string
  /** The hash of the collection's id. The locking scripts of its version-1 Sigils contain this hash. */
  lock: string
  name: string
  description: string | null
  picture: string | null
  pictureFallback: string | null
  banner: string | null
  pictureUrls: string[]
  fallbackUrls: string[]
  bannerUrls: string[]
  circulating: number
  total: number
  owners: number
  floorSats: number | null
  listings: number
  sales: number
  volumeSats: number
  hidden: boolean
}

export interface MarketToken {
  number: number
  name: string
  picture: string | null
  pictureUrls: string[]
  model: string | null
  modelUrls: string[]
  outpoint: string | null
  rank: number | null
  rarity: string | null
  attributes: { name: string; value: string; count: number | null }[]
}

export interface MarketTokenDetail {
  owner: { id: number; name: string | null } | null
  ownerAddress: string | null
  outpoint: string | null
  /** null if the collectible is not for sale. */
  priceSats: number | null
}
