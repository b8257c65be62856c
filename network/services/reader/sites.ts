// The network's own sites on chain, if somebody has published them. While there is none for the chat, the app's own
// small chat does its work.
import type { Routes } from '../../service.ts'
import type { World } from '../../world.ts'

export const siteRoutes = ({ reader }: World): Routes => ({
  'GET /api/onchain/sites': () => ({ sites: [...reader.sites].map(([name, address]) => ({ name, address })) }),
})
