// The network's own sites on chain: those that somebody published. Without one of the chat, the app's own box does its work.
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'

export const siteRoutes = ({ reader }: World): Routes => ({
  'GET /api/onchain/sites': () => ({ sites: [...reader.sites].map(([name, address]) => ({ name, address })) }),
})
