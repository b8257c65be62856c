import type { MoveOptions, MoveProgress } from '#common/types/payments.ts'

export type Tell = (progress: Pick<MoveProgress, 'done' | 'batch' | 'said' | 'txid'>) => void

/** Tells whoever listens how far bulk work is. A screen that cannot show it must not stop the work. */
export const teller =
  ({ onProgress }: MoveOptions, total: number, batches: number): Tell =>
  (progress) => {
    try {
      onProgress?.({ ...progress, total, batches })
    } catch {
      // The work goes on.
    }
  }
