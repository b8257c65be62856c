import { onPhone } from './platform.ts'

/**
 * Whether the browser may delete the wallet on its own. Safari does so after a week without a visit, and a private
 * window does when it is closed.
 */
export async function mayBeCleared(): Promise<boolean> {
  if (onPhone) return false
  return !(await globalThis.navigator?.storage?.persisted?.())
}
