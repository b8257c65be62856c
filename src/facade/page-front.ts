// Whether a web page is open. A page that is hidden behind the app counts, too. `saveSoon` and the regular looks at the
// chain wait until the page is closed, or has kept its address for 15 minutes.
import { now } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { newListeners } from '#common/listeners.ts'

/** How long a page counts as in front after it was opened or last changed its address. */
const PAGE_FRONT_MS = 900_000

let frontUntil = 0
const closing = newListeners()

export function pageOpened(at = now()): void {
  frontUntil = at + PAGE_FRONT_MS
  announce('quenrix:front', false)
}

/** Starts the page's 15 minutes again. Call this at every change of address. */
export function pageNavigated(at = now()): void {
  if (frontUntil > 0) frontUntil = at + PAGE_FRONT_MS
}

export function pageClosed(): void {
  const wasInFront = frontUntil > 0
  frontUntil = 0
  announce('quenrix:front', true)
  if (wasInFront) closing.tell()
}

export const pageInFront = (at = now()): boolean => at < frontUntil

export const onPageClosed = closing.subscribe
