// After how many minutes without a touch the screensaver comes; 0 is never.
import { readStored, writeStored } from './storage/storage.ts'

const KEY = 'screensaver.minutes'

export function restsAfter(): number {
  const minutes = Number(readStored(KEY))
  return Number.isSafeInteger(minutes) && minutes > 0 ? minutes : 0
}

/** Answers whether the device kept it. It holds from the next start on. */
export const setRestsAfter = (minutes: number): boolean => writeStored(KEY, `${minutes}`)
