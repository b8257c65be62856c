import { onPhone } from './platform.ts'

/**
 * Whether the browser may delete the wallet on its own: Safari does after a week without a visit, private windows when
 * they close.
 */
export async function mayBeCleared(): Promise<boolean> {
  if (onPhone) return false
  return !(await globalThis.navigator?.storage?.persisted?.())
}
