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
  /** How a sale ended; undefined while no end is known. */
  overAt: (lock: string) => SaleOver | undefined
  again: () => void
}

interface Listing {
  lock: string
  /** When it was listed, in milliseconds. */
  ts?: number
}

/** A listing that is younger than this may still be on its way to the chain, so it does not count as never sent. */
const ON_ITS_WAY_MS = 600_000

/** Finds out how these listings have ended. Also looks for listings that the user made on another device. */
export function useSalesOver(listings: readonly Listing[]): SalesOver {
  const locks = listings.map(({ lock }) => outpointKey(lock))
  const [refreshed, setRefreshed] = useState(0)
  // If the search for listings of other devices fails, the list stays as it is.
  useEffect(() => void findOwnListings().catch(() => {}), [])
  useEffect(() => window.quenrix.onChanged(({ lastRefresh }) => setRefreshed(lastRefresh)), [])
  const read = useRead(locks.length > 0 ? 'sales' : null, () => window.quenrix.wallet.salesOver(locks), {
    // Ask again after each pass: the wallet may just have found the money for something that was sold.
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
