// The price of land rises in steps. This finds out whether the user has seen the latest one.
import { count, listOf, number, type Read, record, text } from '#common/shape.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { askLand } from '../data/ask.ts'

const SEEN = 'velmora.priceStepSeen'

const PriceStepShape = record({
  /** The price now, in dollars. */
  tier: record({ name: text, usd: number }),
  /** The oldest first; the last is the price now. */
  tiers: listOf(record({ usd: number, from: count })),
})
export type PriceStep = Read<typeof PriceStepShape>

/**
 * Returns the latest step; null if the user has seen it already, if land is free, or if the reader did not answer.
 */
export async function newPriceStep(): Promise<PriceStep | null> {
  const step = await askLand('/api/velmora/price', PriceStepShape).catch(() => null)
  return step && step.tier.usd > 0 && step.tier.name !== readStored(SEEN) ? step : null
}

export const priceStepSeen = ({ tier }: PriceStep): boolean => writeStored(SEEN, tier.name)

const dollars = (usd: number): string => `$${usd.toFixed(Number.isInteger(usd) ? 0 : 2)}`
const cents = (usd: number): number => Math.round(usd * 100)

/** 2 → "$2", 2.5 → "$2.50", 0.05 → "5¢". */
export const priceWords = (usd: number): string => (usd >= 1 ? dollars(usd) : `${cents(usd)}¢`)

function forPrice(usd: number): string {
  if (usd <= 0) return 'free'
  if (usd < 1 && cents(usd) === 1) return 'for a cent'
  return `for ${priceWords(usd)}`
}

const day = new Intl.DateTimeFormat('en-US', { month: 'long', day: 'numeric', timeZone: 'UTC' })

export function priceStepText({ tier, tiers }: PriceStep, isFounder: boolean): string {
  const steps = tiers.slice(0, -1).map(({ usd, from }) => `${forPrice(usd)} from ${day.format(from * 1_000)}`)
  const last = steps.pop()
  const early = [steps.join(', '), last].filter(Boolean).join(' and ')
  return [
    early && `Early birds got their land ${early}.`,
    `From now on a plot costs ${priceWords(tier.usd)}.`,
    isFounder && "The founders' seats still found free.",
  ]
    .filter(Boolean)
    .join(' ')
}
