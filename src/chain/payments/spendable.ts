import type { Coin } from '#common/types/wallet.ts'

/** An output of so few satoshis is where ordinals and tokens live: never spent as money. */
export const ORDINAL_DUST_CEILING = 10

export const outpointOf = ({ txid, vout }: { readonly txid: string; readonly vout: number }): string =>
  `${txid}_${vout}`

/** The coins that may pay; `excluded` are outpoints to leave alone. */
export const spendable = (coins: readonly Coin[], excluded: ReadonlySet<string> = new Set()): Coin[] =>
  coins.filter(
    (coin) =>
      !coin.holds &&
      coin.satoshis > ORDINAL_DUST_CEILING &&
      (coin.standard || (!coin.protected && !excluded.has(outpointOf(coin)))),
  )
