// Texts about the money of the house, the wallet that pays for putting people's records on chain.

import type { Read } from '#common/shape.ts'
import { counted } from '#common/texts/numbers.ts'
import type { Collected, HouseAnswer } from './answers.ts'
import { dollarsText, groupedCount, megabytes } from './formats.ts'

const SATS_PER_KB = 100

/** How many megabytes of records an amount pays for, rounded down. */
export const writingFor = (sats: number, { rate }: Pick<HouseAnswer, 'rate'>): string =>
  megabytes(Math.floor((sats / (rate?.satsPerKb || SATS_PER_KB) / 1000) * 10) / 10)

export const worthOf = ({ usd }: { usd?: number }): string => (usd === undefined ? '' : dollarsText(usd))

/**
 * Says how much was collected from payments and gifts, and what failed. The tone is bad only if something failed and no
 * coins were moved.
 */
export function collectedText({ payments, gifts }: Read<typeof Collected>): { tone: 'good' | 'bad'; text: string } {
  const parts = [
    { label: 'Ombrick payments', part: payments },
    { label: 'Gifts', part: gifts },
  ]
  const said = parts.flatMap(({ label, part }) => {
    if (part?.error) return `${label}: ${part.error.replace(/\.$/, '')}`
    return part?.swept ? `${label}: ${groupedCount(part.satoshis)} sats from ${counted(part.swept, 'coin')}` : []
  })
  if (said.length === 0) return { tone: 'good', text: 'Nothing was waiting to be collected.' }
  const isMoved = parts.some(({ part }) => part && !part.error && part.swept > 0)
  return { tone: isMoved ? 'good' : 'bad', text: `${isMoved ? 'Collected. ' : ''}${said.join('. ')}.` }
}

/** Why a payment to the house failed, in words that help the user. */
export function topUpFailure(text: string): string {
  if (text.includes("Only the wallet you're on pays")) return text
  return /not enough spendable|too small to cover|no spendable coins|insufficient/i.test(text)
    ? 'There is not that much in the wallet you are on. Put a smaller number in, or switch to the wallet that holds it.'
    : text
}
