import { SATS_PER_BSV } from '#common/texts/money.ts'

const DOLLARS = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

const bsvOf = (sats: number): number => Math.max(0, sats) / SATS_PER_BSV

/** What satoshis are worth if 1 BSV costs `usd` dollars: "$1,061.73". */
export const worthOf = (sats: number, usd: number): string => `$${DOLLARS.format(bsvOf(sats) * usd)}`
