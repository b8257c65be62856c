// What is for sale under a filter: the first page is kept up to date, and more pages can be added.
import { useEffect, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import type { MarketListing } from '#people/market/listing.ts'
import { ORDINALS_CATEGORY } from '#people/market/ordinals.ts'
import { type Filter, fits, readListings } from '#people/market/reading.ts'
import { type Read, useRead } from '#ui/use-read.ts'

export const LISTED_AGAIN_MS = 30_000
/** How long to wait after a typed letter before searching. */
const TYPING_MS = 350

/** The search text, updated once the user stops typing, or right away if it is empty. */
function useTyped(text: string): string {
  const [typed, setTyped] = useState(text)
  useEffect(() => (text ? later(TYPING_MS, () => setTyped(text)) : setTyped('')), [text])
  return text && typed
}

export interface Listings {
  read: Read<{ listings: MarketListing[]; total?: number }>
  /** The listings that fit the filter, from all pages read so far. */
  rows: readonly MarketListing[]
  /** How many more listings the reader has; 0 if that is unknown. */
  left: number
  showMore: () => Promise<void>
}

/**
 * Reads the listings that fit a filter. Reads them again every half a minute, and when the user goes to another page of
 * the market (`at`), because others sell and buy, too.
 */
export function useListings({ category, search }: Filter, at: string): Listings {
  const filter = { category, search: useTyped(search) }
  const key = JSON.stringify(filter)
  // Ordinals have a list of their own.
  const question = category === ORDINALS_CATEGORY ? null : filter
  const read = useRead(question, (asked) => readListings(asked), {
    isEmpty: ({ listings }) => listings.length === 0,
    version: at,
    every: LISTED_AGAIN_MS,
  })
  const [more, setMore] = useState<{ key: string; rows: readonly MarketListing[] }>({ key, rows: [] })
  const asked = useRef(key)
  useEffect(() => {
    asked.current = key
  })
  const first = read.data?.listings ?? []
  const all = [...new Map([...first, ...(more.key === key ? more.rows : [])].map((row) => [row.txid, row])).values()]
  const { total } = read.data ?? {}
  return {
    read,
    rows: all.filter((row) => fits(row, { category, search })),
    left: total === undefined ? 0 : Math.max(0, total - all.length),
    showMore: async () => {
      const page = await readListings(filter, all.length)
      if (asked.current !== key) return
      setMore((before) => ({ key, rows: [...(before.key === key ? before.rows : []), ...page.listings] }))
    },
  }
}
