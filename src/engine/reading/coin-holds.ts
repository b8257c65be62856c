// What a coin carries besides money.
import { ORDINAL_DUST_CEILING } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'

export type Holding = NonNullable<Coin['holds']>

const WORDS: Record<Holding, string> = {
  ordinal: 'an ordinal',
  token: 'a token',
  unidentified: 'an unidentified asset',
}

/**
 * The coin, marked with the asset it carries. If nobody could name the asset, a coin of more than a few satoshis counts
 * as money.
 */
export function markHolds(coin: Coin, kind?: Holding): Coin {
  if (!kind || (kind === 'unidentified' && coin.satoshis > ORDINAL_DUST_CEILING)) return { ...coin }
  return { ...coin, holds: kind, protected: true, protectedReason: `Holds ${WORDS[kind]}` }
}

/** A coin that was read again, with the marks it had before. */
export function keepHolds(coin: Coin, known?: Coin): Coin {
  if (!known?.holds) return coin
  const { holds, protected: kept, protectedReason } = known
  return { ...coin, holds, ...(kept && { protected: kept }), ...(protectedReason && { protectedReason }) }
}

let stamp = 0

/** Numbers the reads (1, 2, 3 …), so that an older read never replaces the coins of a newer one. */
export const nextReadStamp = (): number => ++stamp
