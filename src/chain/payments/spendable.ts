import type { Coin } from '#common/types/wallet.ts'

/** Outputs of this many satoshis or fewer are where ordinals and tokens live, so they are never spent as money. */
export const ORDINAL_DUST_CEILING = 10

interface Place {
  readonly txid: string
  readonly vout: number
}

/**
 * Coin → its outpoint as text. Reading the chain needs these texts a dozen times, and a shop may hold tens of thousands
 * of coins. Sets and maps also find a text faster if it is the very same one.
 */
const outpoints = new WeakMap<Place, string>()

export function outpointOf(place: Place): string {
  const known = outpoints.get(place)
  if (known !== undefined) return known
  const outpoint = `${place.txid}_${place.vout}`
  outpoints.set(place, outpoint)
  return outpoint
}

/**
 * The coins that may pay. `excluded` are outpoints to leave alone, but a coin that is marked `standard` may pay all the
 * same.
 */
export const spendable = (coins: readonly Coin[], excluded: ReadonlySet<string> = new Set()): Coin[] =>
  coins.filter(
    (coin) =>
      !coin.holds &&
      coin.satoshis > ORDINAL_DUST_CEILING &&
      (coin.standard || (!coin.protected && !excluded.has(outpointOf(coin)))),
  )
