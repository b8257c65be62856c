// The public price service.
import { CHAIN_COINS } from '#chains/catalogue/coins.ts'
import type { Service } from '../service.ts'

export const prices: Service = {
  names: ['prices'],
  hosts: (at) => ({ prices: at('prices') }),
  routes: ({ price }) => ({
    'GET /api/v3/simple/price': ({ query }) => {
      // Without `ids` nothing is listed and the answer is an empty object.
      const asked = query.get('ids')?.split(',') ?? []
      const listed = CHAIN_COINS.filter(({ gecko }) => asked.includes(gecko))
      // The answer is keyed by the `gecko` name that was asked for, while the network keeps its
      // prices under the coin's own `id`.
      return Object.fromEntries(listed.map(({ id, gecko }) => [gecko, { usd: price.coins[id] }]))
    },
  }),
}
