import type { MoveOptions, MoveProgress } from '#common/types/payments.ts'

export type Tell = (progress: Pick<MoveProgress, 'done' | 'batch' | 'said' | 'txid'>) => void

/** Returns a function that reports the progress of bulk work. */
export const teller =
  ({ onProgress }: MoveOptions, total: number, batches: number): Tell =>
  (progress) => {
    try {
      onProgress?.({ ...progress, total, batches })
    } catch {
      // If a screen can't show the progress, the work goes on.
    }
  }
