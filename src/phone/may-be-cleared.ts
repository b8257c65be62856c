import { onPhone } from './platform.ts'

/** Whether the browser may delete the wallet by itself: Safari does after a week without a visit, private windows at once. */
export async function mayBeCleared(): Promise<boolean> {
  if (onPhone) return false
  return !(await globalThis.navigator?.storage?.persisted?.())
}
