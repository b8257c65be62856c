import type { AppCall } from '#common/types/facade-services.ts'

const listeners = new Set<{ hear: (call: AppCall) => void }>()

/**
 * Calls `hear` after every BRC-100 call that the open wallet has answered or refused, until the returned function is
 * called.
 */
export function onCall(hear: (call: AppCall) => void): () => void {
  const listener = { hear }
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

export function tellCall(call: AppCall): void {
  for (const { hear } of listeners)
    try {
      hear(call)
    } catch (error) {
      // The other listeners must still hear of the call.
      console.error('[quenrix] while telling a call:', error)
    }
}
