import { useState } from 'react'
import { type Filters, NO_FILTERS } from './filters.ts'

/** What the user asked to see, and what they chose for burning. It stays when the tab changes. */
export function useBrowsing() {
  const [filters, setFilters] = useState<Filters>(NO_FILTERS)
  /** Whether the user opened or closed a collection, by its label. */
  const [open, setOpen] = useState<Readonly<Record<string, boolean>>>({})
  /** The keys of the pieces chosen for burning; null outside the burn mode. */
  const [burning, setBurning] = useState<ReadonlySet<string> | null>(null)
  /** How the last burning went, in a sentence for the user. */
  const [burned, setBurned] = useState<string | null>(null)
  return { filters, setFilters, open, setOpen, burning, setBurning, burned, setBurned }
}

export type Browsing = ReturnType<typeof useBrowsing>
