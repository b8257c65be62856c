// Twetch: accounts, the market of its collectibles, and its media host.
import type { Routes, Service } from '../service.ts'
import type { World } from '../world.ts'
import { fileAt } from './content.ts'
import { served } from './reader/pieces/files.ts'
import { accountRoutes, addTwetchUser } from './twetch/accounts.ts'
import { marketRoutes } from './twetch/market.ts'

/** The account of the phrase "zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo zoo wrong", which everybody knows. */
const ANN = {
  id: 7,
  name: 'Ann',
  publicKey: '02df61d0e0ca2d1f02670cd94941d1f3299e10a01f0cc008b695e73006e4b28bfc',
  nftAddress: '1JHhHboY3vsEjqyf8QuCXbCBRXpJebU8Q9',
}

const mediaRoutes = ({ main }: World): Routes => ({
  'GET /v1/media/:file': ({ part }) => served(fileAt(main, part('file'))),
  'GET /:file': ({ part }) => served(fileAt(main, part('file'))),
})

export const twetch: Service = {
  names: ['twetch', 'twetch-media'],
  hosts: (at) => ({ twetch: at('twetch'), twetchMedia: at('twetch-media') }),
  routes: (world) => {
    addTwetchUser(world, ANN)
    return { ...accountRoutes(world), ...marketRoutes(world), ...mediaRoutes(world) }
  },
}
