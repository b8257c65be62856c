import type { MarketCollection } from '#common/types/twetch-market.ts'

let asked: Promise<MarketCollection[]> | null = null

/** The market's collections, read once for all layers. After a failure, the next call reads them again. */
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
