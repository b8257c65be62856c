// Waits until the network shows what was just written: a listing that was added, or one that was taken down.
import { useEffect, useEffectEvent, useState } from 'react'
import { later } from '#common/clock.ts'
import type { News } from '#ui/use-work.ts'
import type { Listings } from './use-listings.ts'

const AGAIN_MS = 4000

interface Awaited {
  txid: string
  /** True if the listing should appear, and false if it should disappear. */
  comes: boolean
  /** How many more times the list is read. */
  tries: number
  done: string
  /** The message if the listing has not appeared or disappeared after the last try. */
  late?: string
}

type Tell = (next: News | ((last: News | null) => News | null)) => void

export function useArrival({ read }: Listings, tell: Tell): (awaited: Awaited) => void {
  const [awaited, wait] = useState<Awaited | null>(null)
  const { reading, data } = read
  const look = useEffectEvent((): (() => void) | undefined => {
    if (!awaited || reading) return undefined
    const { txid, comes, tries, done, late } = awaited
    const isThere = data?.listings.some((listing) => listing.txid === txid) ?? !comes
    if (isThere === comes || tries === 0) {
      wait(null)
      // Don't replace an error message that came in the meantime: it is about something else, and the user has to see
      // it.
      if (isThere === comes) tell((last) => (last?.tone === 'bad' ? last : { tone: 'good', text: done }))
      else if (late) tell({ tone: 'bad', text: late })
      return undefined
    }
    return later(AGAIN_MS, () => {
      wait({ ...awaited, tries: tries - 1 })
      read.again()
    })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: each end of a reading is looked at.
  useEffect(() => look(), [awaited, reading])
  return wait
}
