import type { LookSettings } from '#common/types/look.ts'

/** What each part of the screen edits. */
export interface LookEdit {
  look: LookSettings
  /** Stores the change at once. */
  change: (part: Partial<LookSettings>) => void
}
