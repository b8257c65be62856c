// Finds out which of the user's listings are over, because no service tells this device when something is sold.
import { useEffect, useState } from 'react'
import { timeSince } from '#common/clock.ts'
import type { SaleOver } from '#common/types/facade-assets.ts'
import { useRead } from '#ui/use-read.ts'
import { outpointKey } from '../facts/keys.ts'
import { findOwnListings } from './find-own.ts'

export const END_TEXTS: Readonly<Record<SaleOver['end'], string>> = {
  sold: 'Sold',
  back: 'Taken back',
  repriced: 'Has another price now',
  unsent: 'Never went up for sale',
}

const ASKED_EVERY_MS = 60_000

interface SalesOver {
  /** How a sale ended; undefined if the thing is still for sale, as far as anybody knows. */
  overAt: (lock: string) => SaleOver | undefined
  again: () => void
}

interface Listing {
  lock: string
  /** When it was listed, in milliseconds. */
  ts?: number
}

/** For this long after a listing, its payment may still be on its way if the chain doesn't know it. */
const ON_ITS_WAY_MS = 600_000

/** Asks the chain how these listings have ended. */
export function useSalesOver(listings: readonly Listing[]): SalesOver {
  const locks = listings.map(({ lock }) => outpointKey(lock))
  const [refreshed, setRefreshed] = useState(0)
  // If the search for listings of other devices fails, the list stays as it is.
  useEffect(() => void findOwnListings().catch(() => {}), [])
  useEffect(() => window.quenrix.onChanged(({ lastRefresh }) => setRefreshed(lastRefresh)), [])
  const read = useRead(locks.length > 0 ? 'sales' : null, () => window.quenrix.wallet.salesOver(locks), {
    // Ask again after each reading of the wallet, because the money for something sold arrives with it.
    version: `${refreshed} ${locks}`,
    every: ASKED_EVERY_MS,
  })
  const young = new Set(
    listings.filter(({ ts = 0 }) => timeSince(ts) < ON_ITS_WAY_MS).map(({ lock }) => outpointKey(lock)),
  )
  const sure = read.data?.filter(({ lock, end }) => end !== 'unsent' || !young.has(lock))
  const over = new Map(sure?.map((sale) => [sale.lock, sale]))
  return { overAt: (lock) => over.get(outpointKey(lock)), again: read.again }
}
