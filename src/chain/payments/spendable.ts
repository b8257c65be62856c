import type { Coin } from '#common/types/wallet.ts'

/** An output of so few satoshis is where ordinals and tokens live: never spent as money. */
export const ORDINAL_DUST_CEILING = 10

interface Place {
  readonly txid: string
  readonly vout: number
}

/** A read of the chain asks each coin a dozen times, and a shop holds tens of thousands: a text that is kept is found faster, too. */
const outpoints = new WeakMap<Place, string>()

export function outpointOf(place: Place): string {
  const known = outpoints.get(place)
  if (known !== undefined) return known
  const outpoint = `${place.txid}_${place.vout}`
  outpoints.set(place, outpoint)
  return outpoint
}

/** The coins that may pay; `excluded` are outpoints to leave alone. */
export const spendable = (coins: readonly Coin[], excluded: ReadonlySet<string> = new Set()): Coin[] =>
  coins.filter(
    (coin) =>
      !coin.holds &&
      coin.satoshis > ORDINAL_DUST_CEILING &&
      (coin.standard || (!coin.protected && !excluded.has(outpointOf(coin)))),
  )
