// What the walkable city asks for, besides the index: how busy the apps are, the towns, and the ads of the house.
import type { World } from '../../../world.ts'
import { genuineRecords } from '../records/index.ts'
import type { AppService } from './apps.ts'

interface HouseAd {
  id: string
  /** A web address, a path of the reader, an inscription, or the picture itself. */
  image: string
  url?: string
  alt: string
}

/** A town of the town game; `plan` names what stands in it. */
interface Town {
  name: string
  slug: string
  plan: readonly string[]
  people: number
}

const BUILT = { home: '🏡', tree: '🌳', shop: '🏪', well: '⛲', school: '🏫', church: '⛪', train: '🚂', folk: '🧑‍🌾' }

interface RavidDesk {
  readonly towns: Town[]
  readonly houseAds: HouseAd[]
  /** What the network counts for apps that others made, by app. */
  readonly outside: Map<string, number>
  readonly outsideApps: Map<string, number>
}

const counted = (counts: ReadonlyMap<string, number>) => Array.from(counts, ([app, n]) => ({ app, n }))

/** How many posts were written in each app, and what the network counts for apps that others made. */
export function appCounts({ main, apps: { ravid } }: Pick<World, 'main' | 'apps'>) {
  const posts = new Map<string, number>()
  for (const { record } of genuineRecords(main, 'morvik-post')) {
    const app = String(record.app ?? 'morvik')
    posts.set(app, (posts.get(app) ?? 0) + 1)
  }
  return { apps: counted(posts), outside: counted(ravid.outside), outsideApps: counted(ravid.outsideApps) }
}

export const ravid: AppService<RavidDesk> = {
  desk: () => ({
    towns: [
      { name: 'Millbrook', slug: 'millbrook', plan: ['home', 'tree', 'shop', 'well', 'school', 'folk'], people: 3 },
      { name: 'Upper Ferry', slug: 'upper-ferry', plan: ['home', 'church', 'tree', 'train'], people: 0 },
      { name: 'Saltwick', slug: 'saltwick', plan: [], people: 0 },
    ],
    houseAds: [],
    outside: new Map(),
    outsideApps: new Map(),
  }),
  routes: (_, { houseAds, towns }) => ({
    'GET /api/house-ads': () => ({ ads: houseAds }),
    'GET /api/towns': () => ({ towns, plan: Object.entries(BUILT).map(([key, icon]) => ({ key, icon })) }),
  }),
}
