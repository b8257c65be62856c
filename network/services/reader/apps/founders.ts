import type { Fresh, Income, Move, Seat } from '../founders/kept.ts'
import type { AppService } from './apps.ts'

interface FoundersDesk {
  /** How much the house may spend on writing records in a day, in satoshis. */
  budget: number
  /** Why gifts can't be collected; null when they can. */
  giftTrouble: string | null
  /** Parts that are left out of the books, such as "series" and "people". */
  readonly left: Set<string>
  /** What #2 was owed before payments were split, in sats. */
  owedBefore: number
  /** Payments to #2 that the reader was told of, by txid. */
  readonly told: Set<string>
  readonly income: Income[]
  readonly moves: Move[]
  /** Who has pressed to start the count fresh. */
  readonly pressed: Set<Seat>
  fresh: Fresh | null
}

/** The founders' books. Their orders are answered in ../admin.ts. */
export const founders: AppService<FoundersDesk> = {
  desk: () => ({
    budget: 2_000_000,
    giftTrouble: null,
    left: new Set(),
    owedBefore: 0,
    told: new Set(),
    income: [],
    moves: [],
    pressed: new Set(),
    fresh: null,
  }),
  routes: () => ({}),
}
