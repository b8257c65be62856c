import type { MarketCollection } from '#common/types/twetch-market.ts'

let asked: Promise<MarketCollection[]> | null = null

/** The collections of Twetch's market. They are read once and then kept. After a failure, the next call tries again. */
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
