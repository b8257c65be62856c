// Figures for reports, too rough to tell whose wallet it was.

const DURATIONS = [
  [1_000, '<1s'],
  [2_000, '1-2s'],
  [5_000, '2-5s'],
  [10_000, '5-10s'],
  [30_000, '10-30s'],
  [60_000, '30-60s'],
  [120_000, '1-2m'],
  [300_000, '2-5m'],
] as const

/** 1500 → "1-2s"; nothing → "-". */
export function durationBucket(ms: number | null | undefined): string {
  if (ms === null || ms === undefined) return '-'
  return DURATIONS.find(([limit]) => ms < limit)?.[1] ?? '5m+'
}

/** 12 → "11-50". */
export function countBucket(n: number): string {
  if (n <= 0) return '0'
  if (n <= 10) return '1-10'
  if (n <= 50) return '11-50'
  return n <= 200 ? '51-200' : '200+'
}

/** Like `countBucket`, for counts that may run into thousands: 1200 → "1k-5k". */
export function bigCountBucket(n: number): string {
  if (n < 1_000) return countBucket(n)
  if (n < 5_000) return '1k-5k'
  return n < 20_000 ? '5k-20k' : '20k+'
}
