import { useState } from 'react'
import { type Filters, NO_FILTERS } from './filters.ts'

/** The filters, the open collections and the pieces chosen for burning. They stay when the user changes the tab. */
export function useBrowsing() {
  const [filters, setFilters] = useState<Filters>(NO_FILTERS)
  /** The collections that the user opened (true) or closed (false), by label. */
  const [open, setOpen] = useState<Readonly<Record<string, boolean>>>({})
  /** The outpoints of the pieces chosen for burning; null while the user is not choosing any. */
  const [burning, setBurning] = useState<ReadonlySet<string> | null>(null)
  /** A sentence for the user about the last burning. */
  const [burned, setBurned] = useState<string | null>(null)
  return { filters, setFilters, open, setOpen, burning, setBurning, burned, setBurned }
}

export type Browsing = ReturnType<typeof useBrowsing>
