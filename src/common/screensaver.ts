// How many minutes without a touch start the screensaver; 0 means never.
import { readStored, writeStored } from './storage/storage.ts'

const KEY = 'screensaver.minutes'

export function restsAfter(): number {
  const minutes = Number(readStored(KEY))
  return Number.isSafeInteger(minutes) && minutes > 0 ? minutes : 0
}

/** Returns whether the device kept the number. It takes effect at the next start. */
export const setRestsAfter = (minutes: number): boolean => writeStored(KEY, `${minutes}`)
