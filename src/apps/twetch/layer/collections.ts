import type { MarketCollection } from '#common/types/twetch-market.ts'

let asked: Promise<MarketCollection[]> | null = null

/** The market's collections, asked for once for every layer; after a failure the next one asks again. */
export function sharedTwetchCollections(): Promise<MarketCollection[]> {
  asked ??= window.quenrix.wallet.twetchMarket('collections').then(
    (answer) => (Array.isArray(answer) ? answer : []),
    () => {
      asked = null
      return []
    },
  )
  return asked
}
