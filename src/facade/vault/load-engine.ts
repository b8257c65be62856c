import { notBegun } from '../lazily.ts'

let loading: Promise<typeof import('./engine.ts')> | null = null

/**
 * The code behind an open wallet, loaded once for all who ask. Safari lets whoever imports it a second time use it before it is
 * ready: until this resolves, nothing else may load that shares code with it.
 */
export function loadEngine(): Promise<typeof import('./engine.ts')> {
  loading ??= import('./engine.ts').catch((cause: unknown) => {
    loading = null
    return notBegun(cause)
  })
  return loading
}
