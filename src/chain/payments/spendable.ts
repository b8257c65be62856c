import type { Coin } from '#common/types/wallet.ts'

/** Outputs of this many satoshis or fewer usually hold ordinals and tokens, so they are never spent as money. */
export const ORDINAL_DUST_CEILING = 10

interface Place {
  readonly txid: string
  readonly vout: number
}

/**
 * Remembers the text of each coin's outpoint. A wallet may hold tens of thousands of coins, and needs each text many
 * times while it reads the chain.
 */
const outpoints = new WeakMap<Place, string>()

export function outpointOf(place: Place): string {
  const known = outpoints.get(place)
  if (known !== undefined) return known
  const outpoint = `${place.txid}_${place.vout}`
  outpoints.set(place, outpoint)
  return outpoint
}

/** The sum of some coins or outputs. */
export const satoshisIn = (items: readonly { readonly satoshis: number }[]): number =>
  items.reduce((sum, { satoshis }) => sum + satoshis, 0)

/**
 * The coins that may pay: those of more than 10 satoshis that hold no asset. A protected coin, or one at an `excluded`
 * outpoint, may only pay if it is marked `standard`: then its script is a plain lock and nothing else.
 */
export const spendable = (coins: readonly Coin[], excluded: ReadonlySet<string> = new Set()): Coin[] =>
  coins.filter(
    (coin) =>
      !coin.holds &&
      coin.satoshis > ORDINAL_DUST_CEILING &&
      (coin.standard || (!coin.protected && !excluded.has(outpointOf(coin)))),
  )
