import type { LookSettings } from '#common/types/look.ts'

/** What each part of the Personalize screen gets, to show and change the look. */
export interface LookEdit {
  look: LookSettings
  /** Stores the change at once. */
  change: (part: Partial<LookSettings>) => void
}
