import { Failure } from '#common/errors.ts'

/** "1,500" → 1500. An empty field or "all" gives null, which means everything. */
export function readTestAmount(typed: string): number | null {
  if (/^(all)?$/i.test(typed.trim())) return null
  const satoshis = Math.floor(Number(typed.replace(/[,\s]/g, '')))
  if (satoshis > 0 && Number.isSafeInteger(satoshis)) return satoshis
  throw new Failure('invalid', 'Give an amount in test sats, or leave it empty to send all.')
}
