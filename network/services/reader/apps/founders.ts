import type { AppService } from './apps.ts'

interface FoundersDesk {
  /** What the house writes for in a day, in sats. */
  budget: number
  /** Why gifts can't be collected; null when they can. */
  giftTrouble: string | null
  /** Parts of the books that are not there yet: "series", "people". */
  readonly left: Set<string>
}

/** The founders' books; what they ask is answered in ../admin.ts. */
export const founders: AppService<FoundersDesk> = {
  desk: () => ({ budget: 2_000_000, giftTrouble: null, left: new Set() }),
  routes: () => ({}),
}
