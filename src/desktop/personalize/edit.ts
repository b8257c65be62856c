import type { LookSettings } from '#common/types/look.ts'

/** The current look, and a function that changes it. */
export interface LookEdit {
  look: LookSettings
  /** Stores the change at once. */
  change: (part: Partial<LookSettings>) => void
}
