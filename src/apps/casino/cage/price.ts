// Prices in other coins, as the cage and the ATM show them.
import { cutZeros } from '#common/texts/numbers.ts'
import type { CageCoin } from './orders.ts'

const PLACES: Readonly<Record<CageCoin, number>> = { SOL: 9, HYPE: 12, BELLS: 8 }

/** Cuts an exact amount to the decimals that people read: 0.000075376884422111 HYPE → "0.000075376884". */
export const placesText = (amount: string, coin: CageCoin): string =>
  cutZeros(amount.replace(new RegExp(`(\\.\\d{${PLACES[coin]}})\\d+$`), '$1'))
