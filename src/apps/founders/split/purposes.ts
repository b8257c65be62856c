// What the founders can pay each other for, and which amounts are due.
import type { Typed } from '../amounts.ts'
import type { SplitRecord, Viewer } from './record.ts'

export const PURPOSES: Readonly<Record<Viewer, readonly (readonly [kind: string, label: string])[]>> = {
  1: [['other', 'Something else']],
  2: [
    ['zorta', "#1's half of Zorta"],
    ['return', 'Paying #1 back'],
    ['other', 'Something else'],
  ],
}

/** The amount that the form starts with; null if no amount is known to be due. */
export function suggestedPay({ zorta, chain }: SplitRecord, viewer: Viewer, purpose: string): Typed | null {
  if (viewer !== 2) return null
  if (purpose === 'zorta' && zorta) {
    const still = Math.max(0, zorta.due1 - zorta.paid1)
    const cents = still - Math.min(zorta.waiting1, still)
    return cents > 0 ? { unit: 'usd', text: (cents / 100).toFixed(2) } : null
  }
  const sats = purpose === 'return' ? chain.advance - chain.returning : 0
  return sats > 0 ? { unit: 'sats', text: String(sats) } : null
}
