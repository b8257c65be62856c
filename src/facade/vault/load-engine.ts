import { notBegun } from '../lazily.ts'

let loading: Promise<typeof import('./engine.ts')> | null = null

/**
 * Loads the code behind an open wallet, once for all who ask. In Safari, a second import can get the code before it is
 * ready. So until this resolves, don't load anything else that shares code with the engine.
 */
export function loadEngine(): Promise<typeof import('./engine.ts')> {
  loading ??= import('./engine.ts').catch((cause: unknown) => {
    loading = null
    return notBegun(cause)
  })
  return loading
}
