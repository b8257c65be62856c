import type { AppCall } from '#common/types/facade-services.ts'

const listeners = new Set<{ hear: (call: AppCall) => void }>()

/**
 * Calls `hear` after every call of a page that the open wallet has answered or refused, until the returned function is
 * called. The names of the Yours interface's methods start with "yours.".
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
