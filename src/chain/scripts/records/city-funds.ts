// The note in a payment for a city's treasury. It names the plot, so that everybody can tell for which city the payment
// was.
import type { Bytes } from '#common/bytes.ts'
import { OP } from '../opcodes.ts'
import { writeScript } from '../write.ts'

export const CITY_FUNDS_KIND = 'vivevizu-funds'

const NOTE = new RegExp(`^${CITY_FUNDS_KIND} (\\d+\\.\\d+)$`)

export const cityFundsScript = (parcel: string): Bytes =>
  writeScript(OP.FALSE, OP.RETURN, `${CITY_FUNDS_KIND} ${parcel}`)

/** The plot that a note names; null for any other text. */
export const fundedParcelIn = (note: string): string | null => NOTE.exec(note)?.[1] ?? null
