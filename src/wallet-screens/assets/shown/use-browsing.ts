import { useState } from 'react'
import { type Filters, NO_FILTERS } from './filters.ts'

/** What the user asked to see, and what they chose for burning. It stays when the tab changes. */
export function useBrowsing() {
  const [filters, setFilters] = useState<Filters>(NO_FILTERS)
  /** What was opened and closed, by label. */
  const [open, setOpen] = useState<Readonly<Record<string, boolean>>>({})
  /** What is chosen for burning, by key; null while the user is not burning anything. */
  const [burning, setBurning] = useState<ReadonlySet<string> | null>(null)
  /** What the last burning came to. */
  const [burned, setBurned] = useState<string | null>(null)
  return { filters, setFilters, open, setOpen, burning, setBurning, burned, setBurned }
}

export type Browsing = ReturnType<typeof useBrowsing>
